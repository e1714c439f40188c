import { rootState } from '@/state/rootState'
import { configDataSvc } from './configDataSvc'
import { request } from './http'

/** What becomes of the line is noted with every answer, and with every one that does not come. */
async function ask(timeout?: number): Promise<void> {
  const serverUrl = configDataSvc.getKassaroServerUrl()
  if (!serverUrl || !rootState.isLoggedIn) return
  const url = `${serverUrl}/licence/pingtestApi`
  await request({ method: 'GET', url, timeout, isRepeatable: true }).catch(() => {})
}

const patience = 3000
const pause = 10_000
let isListening = false

/**
 * A line can fall silent while nobody asks for anything, and the push channel takes most of a minute to notice. Whoever
 * looks at the screen sees by the sign of the connection that this question waits for its answer.
 */
async function listenIn(): Promise<void> {
  const { isKassaroServerAvailable, isAnswerLate } = rootState
  if (!isKassaroServerAvailable || isAnswerLate || isListening || document.hidden) return
  isListening = true
  await ask()
  isListening = false
}

export function startLineWatch(): void {
  // The device has lost its network, or found one. The shop may be reached all the same, on this very machine.
  for (const news of ['online', 'offline']) window.addEventListener(news, () => void ask(patience))
  setInterval(() => void listenIn(), pause)
}
