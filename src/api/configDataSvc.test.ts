import { beforeEach, expect, it, vi } from 'vitest'
import type { KassaroServerDetails } from './serverRecords'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { configDataSvc, startConfigDataSvc } from './configDataSvc'
import { ACCESS_TYPE } from './serverRecords'
import { request } from './http'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loggerSvc } from '@/logging/loggerSvc'

vi.mock('@/frame/navigation/navigation')

const url = 'http://192.0.2.20:3004'
const server = (kassaroServerUrl = url): KassaroServerDetails => ({
  appName: 'pharmacy',
  serverIp: '192.0.2.20',
  port: 3004,
  connectionType: ACCESS_TYPE.ONSITE,
  kassaroServerUrl,
})
const table = (marker = '') => ({
  pharmacy: {
    sales: { additemRestApi: `http://localhost:3000/sales/add${marker}?at=http://localhost:3000` },
  },
  serverConfig: { serverSerilaNumber: 'SN1' },
})

/** Answers by path; a missing path is a server that does not reply. */
function serve(replies: Record<string, () => unknown>): void {
  vi.stubGlobal(
    'fetch',
    vi.fn(async (address: string) => {
      const reply = Object.entries(replies).find(([path]) => address.includes(path))
      if (!reply) throw new TypeError('no reply')
      return new Response(JSON.stringify(await reply[1]()))
    }),
  )
}
const unreachable = 'KassaroServer Unreachable!!!, Try Reconnecting?'
const settled = () => new Promise((resolve) => setTimeout(resolve, 20))

beforeEach(() => {
  vi.spyOn(loggerSvc, 'error').mockImplementation(() => undefined)
  configDataSvc.bringOffsiteApp2Live()
  startConfigDataSvc()
})

it('knows no address before a server was selected, and says so', () => {
  expect(configDataSvc.from('sales/additemRestApi')).toBeUndefined()
  expect(rootState.message).toBe(unreachable)
})

it('gives the endpoints of the selected server once it described itself', async () => {
  serve({ kassaroRestApis: table, kassaroElements: () => ({ ItemsElements: {} }) })
  const opened = vi.fn()
  listen('initPouchSvc', opened)
  raise('kassaroServerInitDone', server())
  await settled()

  expect(configDataSvc.from('sales/additemRestApi')).toBe(`${url}/sales/add?at=http://localhost:3000`)
  expect(configDataSvc.from('unknown/key')).toBeUndefined()
  expect(opened).toHaveBeenCalledWith(
    expect.objectContaining({ serverIp: '192.0.2.20', kassaroServerUrl: url }),
  )

  configDataSvc.setConnectionType(ACCESS_TYPE.OFFSITE)
  expect(configDataSvc.from('sales/additemRestApi')).toBe('http://localhost:3000/sales/additemRestApi')
})

it.each([
  ['the server is ready', () => raise('kassaroSocktServr_Connctd', false)],
  [
    'somebody is in',
    () => {
      rootState.isLoggedIn = true
      raise('employeeLogginSuccess')
    },
  ],
])('opens no databases while the record templates are missing, and asks again when %s', async (_, happen) => {
  serve({ kassaroRestApis: table })
  const opened = vi.fn()
  listen('initPouchSvc', opened)
  raise('kassaroServerInitDone', server())
  await settled()
  expect(opened).not.toHaveBeenCalled()
  expect(rootState.message).toBe(unreachable)

  serve({ kassaroRestApis: table, kassaroElements: () => ({}) })
  happen()
  await settled()
  expect(opened).toHaveBeenCalledOnce()
  expect(rootState.message).toBeUndefined()
})

it('asks a server that was away again, since it may have another shop by then', async () => {
  serve({ kassaroRestApis: table, kassaroElements: () => ({}) })
  const opened = vi.fn()
  listen('initPouchSvc', opened)
  raise('kassaroServerInitDone', server())
  raise('kassaroSocktServr_Connctd', false)
  await settled()
  expect(opened).toHaveBeenCalledOnce()
  raise('kassaroSocktServr_Connctd', true)
  await settled()
  expect(opened).toHaveBeenCalledTimes(2)
})

it('ignores the late answer of a server that was left for another', async () => {
  const other = 'http://192.0.2.21:3004'
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => (answerLate = resolve))
  serve({
    '20:3004/core/kassaroRestApis': () => late.then(() => table('-of-the-first')),
    kassaroRestApis: table,
    kassaroElements: () => ({}),
  })
  raise('kassaroServerInitDone', server())
  raise('kassaroServerInitDone', server(other))
  await settled()
  answerLate()
  await settled()
  expect(configDataSvc.from('sales/additemRestApi')).toMatch(`${other}/sales/add?`)
})

it('lets only calls to the selected server speak of its health and show the overlay', async () => {
  serve({ '/core/': table, '/sales/': () => ({}) })
  raise('kassaroServerInitDone', server())
  await settled()
  const get = (address: string) => request({ method: 'GET', url: address }).catch(() => undefined)

  const sale = get(`${url}/sales/add`)
  expect(loadingOverlay.requestText).toBe('')
  await sale
  expect(loadingOverlay.requestText).toBeUndefined()

  const ping = get('http://192.0.2.99:3004/licence/pingtestApi')
  expect(loadingOverlay.requestText).toBeUndefined()
  await ping
  expect(rootState.isKassaroServerAvailable, 'after the ping of another address').toBe(true)

  await get(`${url}/items/none`)
  expect(rootState.isKassaroServerAvailable, 'after no reply of its own').toBe(false)
  await get(`${url}/sales/add`)
  expect(rootState.isKassaroServerAvailable).toBe(true)
})

it('keeps the overlay of a request while a question to the silent server fails beside it', async () => {
  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  serve({ '/core/': table, '/sales/': () => late.then(() => ({})) })
  raise('kassaroServerInitDone', server())
  await settled()
  const sale = request({ method: 'GET', url: `${url}/sales/add` })
  rootState.isAnswerLate = true
  await request({ method: 'GET', url: `${url}/licence/pingtestApi` }).catch(() => undefined)
  expect(loadingOverlay.requestText).toBe('')
  expect(rootState.isAnswerLate, 'of a silent server').toBe(true)
  answer()
  await sale
  expect(loadingOverlay.requestText).toBeUndefined()
  expect(rootState.isAnswerLate).toBe(false)
})

it('logs calls that run beside each other', async () => {
  serve({ '/core/': table, '/sales/': () => ({}) })
  raise('kassaroServerInitDone', server())
  await settled()
  const log = vi.spyOn(loggerSvc, 'error')
  log.mockClear()
  await Promise.all([1, 2].map((n) => request({ method: 'GET', url: `${url}/sales/${n}` })))
  expect(log).toHaveBeenLastCalledWith(`Parallel calls , request count : 2 Api: ${url}/sales/2`)
})
