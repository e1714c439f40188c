/*
 * Tests the reset of the databases and the making of data against a stubbed server. The fetch
 * stub, the replaced clearing of local copies and the logout listener all write into steps, so the
 * tests can compare the order of events as well as their presence. Setting isRefused makes the
 * server answer with status 500 and an error message.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { configDataSvc } from '@/api/configDataSvc'
import { dbManagersAndTimeMachine } from './dbManagersAndTimeMachine'
import { openPopups } from '@/frame/dialogs/popups'

// Without a factory Vitest puts mocks in place of the module, so no test navigates for real.
vi.mock('@/frame/navigation/navigation')

let steps: string[]
let isRefused: boolean
let scope: ReturnType<typeof dbManagersAndTimeMachine>

beforeEach(() => {
  steps = []
  isRefused = false
  openPopups.length = 0
  rootState.isKassaroServerAvailable = true
  scope = dbManagersAndTimeMachine(createScope(rootState))
  vi.spyOn(configDataSvc, 'from').mockImplementation((key) => `http://192.0.2.20:3004/${key}`)
  vi.spyOn(kassaroPouchSvc, 'clearLocalPouchDBStorage').mockImplementation(async () => {
    steps.push('local copies cleared')
    return 'done'
  })
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
    // Notes the last part of the address, which is the key given to configDataSvc.from, followed
    // by the body.
    steps.push(`${url.split('/').at(-1)} ${body}`)
    const error = { message: 'The databases are in use' }
    return new Response(JSON.stringify(isRefused ? { error } : {}), { status: isRefused ? 500 : 200 })
  })
  listen('appLogOut', () => steps.push('appLogOut'))
})

/**
 * Answers the newest popup, then lets the pending promises finish, so that what follows the answer
 * has happened before the test goes on.
 */
const answer = async (isYes: boolean) => {
  openPopups.at(-1)!.close(isYes)
  await flushPromises()
}

describe('a reset', () => {
  it('empties the server before the local copies are filled anew', async () => {
    // Not awaited, because the reset waits for the popup that is answered on the next line.
    void scope.resetDatabase()
    await answer(true)
    expect(steps).toEqual(['resetKassaroDbs {"restart":true}', 'local copies cleared', 'appLogOut'])
    // The question itself is no longer listed: a popup leaves openPopups when it is closed.
    expect(openPopups.map(({ text }) => text)).toEqual(['Please Restart The Application NOW!!!'])
  })

  it('that the server refuses keeps the local copies', async () => {
    isRefused = true
    void scope.resetDatabase()
    await answer(true)
    // The one step is the refused request; neither the clearing nor the logout came after it.
    expect(steps).toHaveLength(1)
    expect(openPopups.map(({ text }) => text)).toEqual(['The databases are in use'])
  })

  it('starts only when it is confirmed', async () => {
    void scope.resetDatabase()
    await answer(false)
    expect(steps).toEqual([])
  })
})

it.each([
  [false, {}],
  [true, { customers: 3 }],
])('empties the form when the data was made (refused: %s)', async (refused, left) => {
  isRefused = refused
  scope.type('customers', 3)
  // Two calls at once must lead to one request. The debug flag in it is added by the method, and
  // after a refusal the typed 3 stays for another try.
  await Promise.all([1, 2].map(() => scope.createTimemachineData(scope.TMData!)))
  expect(steps).toEqual(['runDataCreator {"customers":3,"debug":false}'])
  expect(scope.TMData).toEqual(left)
})
