/*
 * Plays servers that push update notices and print jobs, with plain event emitters in place of
 * sockets. A test connects a channel, emits what the server would send, and reads the outcome from
 * the open popups, the overlay and rootState. The services are started before each test, but the
 * sockets they follow are module state and outlive it.
 */
import { flushPromises } from '@vue/test-utils'
import { EventEmitter } from 'events'
import type { Socket } from 'socket.io-client'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import type { UserEntitlements } from '@/documents/entitlements'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { go } from '@/frame/navigation/navigation'
import { openPopups } from '@/frame/dialogs/popups'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { raise } from '@/state/events'
import { startPushedPrintJobs } from '@/devices/pushedPrintJobs'
import { rootState } from '@/state/rootState'
import { kassaroSocktServr } from './kassaroSocktServr'
import { startKassaroUpdateSvc } from './kassaroUpdateSvc'

// Replaces the exports with mocks, so go only records where it would have led.
vi.mock('@/frame/navigation/navigation')

const shopQuestion = 'Kassaro Server Update Available!!, Do you want to Install it Now?'
const owner = {
  applicationSettings: { allowAll: true, installUpdate: { allowed: true } },
} as unknown as UserEntitlements
/**
 * The value of myself becomes the key under which kassaroUpdateInfo keeps the notice.
 */
const info = { available: true, myself: 'server', currentServerVersion: '1.2.0' }

const texts = () => openPopups.map(({ text }) => text)

function connect(channel: 'socketServer' | 'terminalSocketServer') {
  const socket = new EventEmitter()
  // The channel must be in place before the event is raised, because the listener picks the socket
  // up from kassaroSocktServr. Each call makes a new emitter, which counts as another shop's
  // connection.
  kassaroSocktServr[channel] = socket as unknown as Socket
  if (channel === 'socketServer') raise('kassaroSocktServr_Connctd', false)
  else raise('terminalKassaroSocktServr_Connctd')
  return socket
}

beforeEach(() => {
  vi.restoreAllMocks()
  // Emptied in place, as the popup module holds on to this same array.
  openPopups.length = 0
  loadingOverlay.hideNotice()
  rootState.userEntitlements = owner
  startKassaroUpdateSvc()
  startPushedPrintJobs()
})

describe('a notice of an update', () => {
  it('leads who may install it to the store settings', async () => {
    connect('socketServer').emit('updateAvailable', info)
    expect(rootState).toMatchObject({ isUpdateAvailable: true, kassaroUpdateInfo: { server: info } })
    expect(texts()).toEqual([shopQuestion])
    openPopups[0]!.close(true)
    // The screen is opened only after the popup's promise has settled.
    await flushPromises()
    expect(go).toHaveBeenCalledWith('app.storeConfig')
  })

  it.each([
    ['before the first login', undefined],
    ['to who may not', { applicationSettings: { installUpdate: { allowed: false } } }],
  ])('asks nothing %s', (_, rights) => {
    rootState.userEntitlements = rights as unknown as UserEntitlements
    connect('socketServer').emit('updateAvailable', info)
    // The flag is set for everybody; only the question depends on the rights.
    expect([rootState.isUpdateAvailable, texts()]).toEqual([true, []])
  })

  it('comes once after a reconnect, and also from the next shop', () => {
    connect('socketServer')
    // Same socket as before, so no second set of listeners is bound and the one notice gives one
    // popup. The new emitter below accounts for the second.
    raise('kassaroSocktServr_Connctd', true)
    kassaroSocktServr.socketServer!.emit('updateAvailable', info)
    connect('socketServer').emit('updateAvailable', info)
    expect(texts()).toEqual([shopQuestion, shopQuestion])
  })
})

it('covers the screen from the start of an update to its end, whatever else loads meanwhile', () => {
  const socket = connect('socketServer')
  socket.emit('updateStarted')
  // Ends ordinary loading only; the notice has to survive it.
  loadingOverlay.hideLoading()
  expect(loadingOverlay.noticeText).toBe('Update Started...')
  socket.emit('prepare2Restart')
  expect(loadingOverlay.noticeText).toBeUndefined()
  expect(texts()).toEqual(['Update is Succesful Please Retsart The Application !!!'])
})

// Stands before the terminal server test: once that source has a socket, a login would check it
// too and bring a second question.
it.each([
  [true, [shopQuestion]],
  [false, []],
])('asks the shop server after each login (available: %s)', async (available, expected) => {
  vi.spyOn(configDataSvc, 'from').mockReturnValue('http://192.0.2.20:3004/kassaroUpdate/isUpdateAvailable')
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ ...info, available })))
  connect('socketServer')
  raise('employeeLogginSuccess')
  // The login listener does not wait for its check, so the reply has to be worked off here.
  await flushPromises()
  // The version is taken over even if there is nothing to install.
  expect([APPCONFIG.currentServerVersion, rootState.updateAvailable]).toEqual(['1.2.0', available])
  expect(texts()).toEqual(expected)
})

it.each([
  [true, 1],
  [false, 0],
])('follows a terminal server that may update itself (%s)', (isEnabled, notices) => {
  // Decides whether the terminal channel is followed at all; if not, the emitted notice finds no
  // listener.
  vi.spyOn(kassaroSocktServr, 'isTerminalUpdateEnabled').mockReturnValue(isEnabled)
  connect('terminalSocketServer').emit('updateAvailable', info)
  expect(texts()).toHaveLength(notices)
})

it.each([
  ["the server's own machine", true],
  ['a phone', false],
])('hands pushed print jobs on at %s', (_, isOnHost) => {
  vi.spyOn(configDataSvc, 'isOnHostKassaroClient').mockReturnValue(isOnHost)
  const jobs = {
    printSalesReceipt: vi.spyOn(printHelperSvc, 'print'),
    printPurchaseReceipt: vi.spyOn(printHelperSvc, 'printReceiveReciept'),
    printCreditReceipt: vi.spyOn(printHelperSvc, 'printCreditReceipt'),
    printKotReceipt: vi.spyOn(printHelperSvc, 'printKot'),
  }
  const socket = connect('socketServer')
  for (const [event, print] of Object.entries(jobs)) {
    // The spies still run the real print methods, here on a record with empty lists.
    const record = { cart: [], kotInfo: { kot_items: [] } }
    socket.emit(event, record, 'acknowledged')
    // Only the record is handed on, without the second argument of the event; away from the host
    // nothing is printed.
    expect(print.mock.calls).toEqual(isOnHost ? [[record]] : [])
  }
})
