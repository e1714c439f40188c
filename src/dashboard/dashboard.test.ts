/*
 * Runs the remote dashboard against a test shop and its broker, over real MQTT connections. A
 * question goes out through deviceService, the shop answers on a topic, and reportService either
 * goes to the page of the report or keeps it as arrived and offers it. The tests share one shop,
 * one deviceService and one mocked go, so what a test leaves behind is still there in the next.
 */
import { WebSocket } from 'ws'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { openTestShop, type TestShop } from '../../server/testing'
import { createModal } from '@/frame/dialogs/modals'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { go } from '@/frame/navigation/navigation'
import { shownReports } from '@/reports/shownReport'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState } from '@/state/rootState'
import { eventually } from '@/testing/localDatabases'
import { deviceService } from './deviceService'
import { openMqtt } from './mqttConnection'
import { remoteReports, reportOf, stateOf, type RemoteReportKey } from './remoteReports'
import { reportService } from './reportService'
import { shopQuestion } from './shopQuestion'
import { computeUrl } from './SigV4Utils'

vi.mock('@/frame/navigation/navigation', async (original) => ({ ...(await original<object>()), go: vi.fn() }))

/** Trusts the practice broker, as a browser does that was told to. */
class TrustingSocket extends WebSocket {
  constructor(address: string, protocol: string) {
    super(address, protocol, { rejectUnauthorized: false })
  }
}

let shop: TestShop
beforeAll(async () => {
  vi.stubGlobal('WebSocket', TrustingSocket)
  shop = await openTestShop({ brokerPort: 0 })
  const endpoint = new URL(shop.brokerUrl!).host
  APPCONFIG.deviceConnectOptions = { endpoint, accessKey: 'KEY', secretKey: 'secret' }
})
afterAll(async () => {
  await shop.close()
  vi.unstubAllGlobals()
})
// A test below lets another phone take the connection, and nothing connects again by itself, so a
// lost one is opened anew here.
beforeEach(async () => {
  if (!deviceService.connected2Kassaro) await deviceService.connect()
})

/**
 * Gathered from the menus themselves, so a report that is added there is tested as well.
 */
const keys = Object.values(remoteReports).flatMap((reports) => Object.keys(reports)) as RemoteReportKey[]

it.each(keys)('shows all that the shop sends for %s', async (key) => {
  rootState.currentState = 'app.iotReports'
  const parms = reportService.initReportParams()
  reportService.chooseRange('2026-05-01T00:00:00+02:00/2026-05-31T23:59:59+02:00')
  parms.dis = '0'
  reportService.processAndShowThisReport(parms, key)
  // The mock still holds the calls for earlier reports, so only the last call tells that this one
  // has arrived.
  await eventually(() => expect(go).toHaveBeenLastCalledWith(stateOf(key)))

  const { title, subtitle, sums = {}, columns, rows, chart } = shownReports[stateOf(key)]!
  expect(title).toBeTruthy()
  if (reportOf(key).fields.includes('period')) expect(subtitle).toMatch(/01.* - .*31/)
  expect(Object.values(sums)).not.toContain('')
  if (chart) {
    // Values and labels belong together by their place. Number.isFinite converts nothing, so the
    // text '12' fails here just as NaN does.
    expect(chart.values).toHaveLength(chart.labels.length)
    expect(chart.values.every(Number.isFinite)).toBe(true)
  }
  // A low stock is a matter of chance; discounts were given in no sale of that month.
  if (!/LowInv|Discount/.test(key)) expect(rows.length || chart?.labels.length).toBeTruthy()
  // A column has to give text for each row, never undefined or a bare number.
  for (const row of rows) for (const { value } of columns) expect(value(row)).toEqual(expect.any(String))
})

it('takes only answers to its own question, and every one of them until it stops', async () => {
  const answers: unknown[] = []
  const question = shopQuestion((answer) => answers.push(answer))
  const employees = { cmd: 'get', path: 'EmployeesRestApiCntrlr/getEmployees', prms: '' } as const
  question.ask(employees)
  await eventually(() =>
    expect(answers).toEqual([expect.arrayContaining([{ employee_info: expect.anything() }])]),
  )

  // Somebody else's phone, whose answers reach this one as well.
  const heard: string[] = []
  const address = computeUrl(APPCONFIG.deviceConnectOptions!)
  const message = (topic: string) => heard.push(topic)
  // It needs a client name of its own: with the same one, the broker would end this phone's
  // connection.
  const other = await openMqtt(address, 'other', 3, { message, lost: () => {} })
  const ask = async (command: object, topic: string) => {
    await other.subscribe(topic)
    other.publish('toKassaro', JSON.stringify(command))
    await eventually(() => expect(heard).toContain(topic))
  }
  const topic = 'fromKassaro/reports/InventorySumRestAPI'
  // From here on this phone hears the report's topic too. The report reaches it, yet the question
  // must leave it aside, and the count stays at 1.
  await deviceService.subscribe(topic)
  await ask({ cmd: 'reports', path: 'InventorySumRestAPI', prms: {} }, topic)
  expect(answers).toHaveLength(1)
  await ask(employees, `fromKassaro/get/${employees.path}`)
  // The other phone's command is answered on the very topic that the question listens to, so it
  // counts as a second answer although this phone asked only once.
  await eventually(() => expect(answers).toHaveLength(2))
  question.stop()
})

it('shows no report to an owner who is busy, and offers it', async () => {
  rootState.currentState = 'app.iotReports'
  const next = await createModal(async () => ({ default: {} }), rootState)
  next.show()
  // Earlier tests have called go, and those calls would spoil the check that it was not called.
  vi.mocked(go).mockClear()
  reportService.processAndShowThisReport(reportService.initReportParams(), 'iotInvSumRep')
  await eventually(() => expect(reportService.arrived).toBe('iotInvSumRep'))
  expect(go).not.toHaveBeenCalled()
  next.remove()

  // No dialog is in the way now, but the owner is on a screen outside the reports, and that too
  // keeps the page from changing. The notice carries the way to the report instead.
  rootState.currentState = 'app.sales'
  reportService.processAndShowThisReport(reportService.initReportParams(), 'iotLowInvRep')
  await eventually(() => expect(reportService.arrived).toBe('iotLowInvRep'))
  expect(go).not.toHaveBeenCalled()
  passingNotice.value!.offer!.does()
  expect(go).toHaveBeenCalledExactlyOnceWith('app.iotLowInvRep')
})

it('gives a question up that nobody answers', () => {
  // Only intervals are faked: the question's clock is moved by hand, while timeouts and sockets
  // run on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const question = shopQuestion(() => {})
  question.ask({ cmd: 'get', path: 'nothing', prms: '' })
  vi.advanceTimersByTime(19_000)
  expect(question).toMatchObject({ waiting: 1, isUnanswered: false })
  // After 19 seconds the question still waits; the twentieth ends it.
  vi.advanceTimersByTime(1000)
  expect(question).toMatchObject({ waiting: 0, isUnanswered: true })
  vi.useRealTimers()
  question.stop()
})

it('leaves the connection to another phone of the same name, and can ask again after that', async () => {
  const address = computeUrl(APPCONFIG.deviceConnectOptions!)
  const other = { message: () => {}, lost: vi.fn() }
  // The settings hold no client name, so deviceService uses someClientId as well. A broker keeps
  // one connection for each name, and the newcomer ends the older one.
  await openMqtt(address, 'someClientId', 3, other)
  await eventually(() => expect(deviceService.connected2Kassaro).toBe(false))

  const answers: unknown[] = []
  const question = shopQuestion((answer) => answers.push(answer))
  question.ask({ cmd: 'reports', path: 'todaysSalesummary', prms: '' })
  // Asked without a connection, the question has nothing to wait for.
  expect(question.waiting).toBe(0)
  // Asking again connects first, under the same name. This time the other phone loses its place,
  // which is why its lost is called once.
  await question.askAgain()
  await eventually(() => expect(answers).toMatchObject([[{ quantity_purchased: 0, total: 0 }]]))
  expect(other.lost).toHaveBeenCalledOnce()
  question.stop()
})

it('asks for the chosen range until a day is picked', () => {
  const parms = reportService.initReportParams()
  reportService.chooseRange(reportService.DateRange.at(-1)!.date)
  expect(parms.Range).toContain('/')
  // A range is two times with a slash between them, and the first becomes the start date.
  expect(parms.start_date.getTime()).toBe(Date.parse(parms.Range!.split('/')[0]!))
  // Without a zone this text means midnight in local time. Picking the day clears Range, so the
  // two cannot contradict each other.
  const day = new Date('2026-05-02T00:00')
  reportService.chooseDate('start_date', day)
  expect(parms).toMatchObject({ Range: undefined, start_date: day })
})
