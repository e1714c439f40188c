import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { supportCntlr } from './supportCntlr'

const used: string[] = []

beforeEach(() => {
  used.length = 0
  // Set before supportCntlr is called, because that copies the numbers once when it is created.
  APPCONFIG.support = {
    numbers: { technical: ['1', '2'], training: ['3'], others: ['4'] },
    email: 'help@example.com',
  }
  vi.stubGlobal('phoneShell', {
    call: async (number: string) => void used.push(`call ${number}`),
    composeSms: async (number: string) => void used.push(`sms ${number}`),
    composeEmail: async ({ to }: { to: string }) => void used.push(`mail ${to}`),
  })
})

afterEach(() => {
  delete APPCONFIG.support
  vi.unstubAllGlobals()
})

/**
 * A timer fires after the pending promise steps, so by then the numbers have moved on and a mail
 * that follows a text message is written.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

it('calls the numbers of a line in turn, and writes to the one that is next', async () => {
  const scope = supportCntlr(createScope(rootState))
  // The calls turn ['1', '2'] into ['2', '1'] and back, and the third leaves '2' in front for the
  // message. 'billing' falls to the other numbers, and an empty type calls nobody.
  for (const type of ['technical', 'technical', 'technical', 'billing', '']) {
    scope.callSupport(type)
    await settled()
  }
  scope.sendSupportMsg('help')
  expect(used).toEqual(['call 1', 'call 2', 'call 1', 'call 4', 'sms 2'])
})

it.each([
  ['Both', 'help', ['sms 1', 'mail help@example.com']],
  ['Email', 'help', ['mail help@example.com']],
  ['Letter', 'help', []],
  ['Both', '', []],
])('sends a message of the kind %s', async (kind, text, sent) => {
  const scope = supportCntlr(createScope(rootState))
  scope.setMsgType(kind)
  scope.sendSupportMsg(text)
  await settled()
  expect(used).toEqual(sent)
})
