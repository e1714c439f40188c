/*
 * Gives the support dialog its calls and messages. Each line has a list of numbers whose first
 * entry is used next; a call moves that entry to the end, and a message goes to the first
 * technical number, to the mail address, or to both.
 */
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { utilsSvc } from '@/frame/utilsSvc'

declare module '@/platform/APPCONFIG' {
  interface AppConfig {
    /** Whom the users of this build reach for help. */
    support?: { numbers: Record<SupportLine, string[]>; email: string }
  }
}

type SupportLine = 'technical' | 'training' | 'others'

/**
 * Unknown types count as 'others', so 'billing' reaches somebody as well.
 */
const lineOf = (type: string): SupportLine => (type === 'technical' || type === 'training' ? type : 'others')

/** Calls go to the numbers of a line in turn. */
export function supportCntlr<S extends RootState>(screen: S) {
  // A copy, since the lists are reordered with each call and the configuration must keep its
  // order. Without support data the lists are empty and nothing is called.
  const supportNos = utilsSvc.clone(APPCONFIG.support?.numbers ?? { technical: [], training: [], others: [] })
  let lastType = ''

  // Moves the first number to the end: ['1', '2'] becomes ['2', '1']. An empty list or a single
  // number stays as it is.
  function takeNextNumber(): void {
    const numbers = supportNos[lineOf(lastType)]
    numbers.push(...numbers.splice(0, 1))
  }

  async function sendMessage(text: string, kind: string): Promise<void> {
    const { composeSms, composeEmail } = globalThis.phoneShell ?? {}
    const [number] = supportNos.technical
    // A failed text message is passed over, so that with 'Both' the mail still goes out.
    if (kind !== 'Email' && number) await composeSms?.(number, text).catch(() => {})
    const to = APPCONFIG.support?.email
    if (kind !== 'SMS' && to) await composeEmail?.({ to, subject: 'Brontel Support Help', body: text })
  }

  const scope = install(screen, {
    /** "SMS", "Email" or "Both". */
    msgType: 'SMS',
    setMsgType(type: string) {
      scope.msgType = type
    },

    callSupport(type: string) {
      const [number] = supportNos[lineOf(type)]
      if (!type || !number) return
      lastType = type
      // The numbers move on whether the call succeeds or fails, so a number that cannot be reached
      // is not tried twice running. Without a phone shell nothing is called and the order stays.
      globalThis.phoneShell?.call?.(number).then(takeNextNumber, takeNextNumber)
    },

    sendSupportMsg(supportMsg: string) {
      // setMsgType takes any text, so the kind is checked here; an unknown one sends nothing.
      if (supportMsg && ['SMS', 'Email', 'Both'].includes(scope.msgType))
        void sendMessage(supportMsg, scope.msgType)
    },
  })
  return scope
}
