import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { phone } from '@/platform/phone'
import { ACCESS_TYPE } from '@/api/serverRecords'
import { defaultSettings } from '@/documents/defaultSettings'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { kassaroServerDetails } from '@/api/kassaroServerDetails'
import { startKassaroServerSvc } from './kassaroServerSvc'
import { makeLiveServerOffline, pingServer, type PingReply } from './serverDiscovery'
import type { ServerConfig, ServerConnectionRecord } from '@/api/serverRecords'

vi.mock('@/frame/navigation/navigation')

const asked = new Set<string>()
let answers: Record<string, Partial<PingReply>> = {}

const pharmacy = (serverIp: string, serverId = 'SN1'): PingReply => ({
  name: 'Main shop',
  serverId,
  serverIp,
  appType: 'pharmacy',
  port: 3004,
  locationName: 'High Street',
})

const remembered = (serverId: string, address: string): ServerConnectionRecord => ({
  connectionCount: 1,
  lastConnectedTime: '',
  userInfo: {},
  coreData: {},
  serverInfo: {
    serverSerilaNumber: serverId,
    kassaroServerUrl: `http://${address}:3004`,
    serverIp: address,
    applicationSettings: defaultSettings(),
  } as ServerConfig,
})

const settled = () => new Promise((resolve) => setTimeout(resolve, 50))

async function scanFrom(address: string): Promise<void> {
  vi.spyOn(phone, 'ipAddress').mockResolvedValue(address)
  raise('deviceready')
  await settled()
}

beforeEach(() => {
  asked.clear()
  answers = {}
  vi.stubGlobal('fetch', async (url: string) => {
    const { host } = new URL(url)
    asked.add(host)
    if (!answers[host]) throw new TypeError('no reply')
    return new Response(JSON.stringify(answers[host]))
  })
  kassaroServerDetails.serverIp = 'localhost'
  startKassaroServerSvc()
})
afterEach(() => vi.unstubAllGlobals())

it('looks at every host of the network on every port of a shop, and at nothing else', async () => {
  await scanFrom('198.51.100.77')
  expect(asked.size).toBe(254 * 6)
  for (const host of ['198.51.100.1:3000', '198.51.100.254:3006']) expect(asked).toContain(host)
  for (const host of ['198.51.100.0:3004', '198.51.100.255:3004', '198.51.100.1:3005'])
    expect(asked).not.toContain(host)
})

it('leaves room for the shop among addresses that never answer, and ends when one is chosen', async () => {
  const open = new Set<string>()
  vi.stubGlobal('fetch', (url: string, { signal }: RequestInit) => {
    if (!url.includes('pingtestApi')) return Promise.reject(new TypeError('no reply'))
    open.add(url)
    return new Promise((_, reject) =>
      signal!.addEventListener('abort', () => {
        open.delete(url)
        reject(signal!.reason)
      }),
    )
  })
  await scanFrom('198.51.100.77')
  expect(open.size).toBeGreaterThan(100)
  expect(open.size).toBeLessThan(200)
  expect([...open].filter((url) => new URL(url).port !== '3004')).toEqual([])

  raise('onKassaroServerSelect', { serverIp: '192.0.2.20', appName: 'pharmacy', port: 3004 })
  await settled()
  expect(open.size).toBe(0)
  raise('appLogOut')
  await settled()
  expect(open.size).toBe(0)
})

it('gives the shop in use its card, however it was chosen', () => {
  rootState.recentlyConnectedServerInfos = { SN2: remembered('SN2', '198.51.100.9') }
  for (const serverSerilaNumber of ['SN1', 'SN2']) {
    const { serverInfo } = remembered(serverSerilaNumber, '198.51.100.5')
    raise('initPouchSvc', { ...serverInfo, appName: 'pharmacy', port: '3104' })
  }
  expect(rootState.kassaroNuvikServers4MAPP).toEqual({ SN1: expect.objectContaining({ port: 3104 }) })
  expect(rootState.recentlyConnectedServerInfos.SN2!.serverInfo).toMatchObject({
    serverIp: '198.51.100.5',
    connectionType: ACCESS_TYPE.ONSITE,
  })
})

it('lists shops of its own app type, a remembered one only on the card it has', async () => {
  const known = remembered('SN2', '198.51.100.9')
  rootState.recentlyConnectedServerInfos = { SN2: known }
  answers = {
    '198.51.100.3:3000': { ...pharmacy('198.51.100.3', 'SN3'), appType: 'retail' },
    '198.51.100.4:3004': pharmacy('198.51.100.4', 'SN4'),
    '198.51.100.5:3004': pharmacy('198.51.100.5', 'SN2'),
  }
  await scanFrom('198.51.100.77')
  expect(Object.keys(rootState.kassaroNuvikServers4MAPP)).toEqual(['SN4'])
  expect(rootState.recentlyConnectedServerInfos.SN2!.serverInfo).toMatchObject({
    serverIp: '198.51.100.5',
    connectionType: ACCESS_TYPE.ONSITE,
    applicationSettings: { locationName: { value: 'High Street' } },
  })
})

it('takes a remembered shop for away when another one answers at its address', async () => {
  rootState.recentlyConnectedServerInfos = { SN2: remembered('SN2', '198.51.100.9') }
  answers = { '198.51.100.9:3004': pharmacy('198.51.100.9', 'SN9') }
  raise('checkIfRecentlyConntdSrvrsAreLive')
  await settled()
  expect(rootState.recentlyConnectedServerInfos.SN2!.serverInfo.connectionType).toBe(ACCESS_TYPE.OFFSITE)
})

it('connects to the shop itself, not to its cloud copy, when it is back', async () => {
  const { serverInfo } = (rootState.recentlyConnectedServerInfos = { SN2: remembered('SN2', '198.51.100.9') })
    .SN2
  Object.assign(serverInfo, { serverIp: 'cloud.example', connectionType: ACCESS_TYPE.ONLINE })
  answers = { '198.51.100.9:3004': pharmacy('198.51.100.9', 'SN2') }
  raise('checkIfRecentlyConntdSrvrsAreLive')
  await settled()
  expect(serverInfo).toMatchObject({ serverIp: '198.51.100.9', connectionType: ACCESS_TYPE.ONSITE })
})

it('finds a remembered shop at its new address, whenever the old one fails', async () => {
  const known = remembered('SN2', '198.51.100.9')
  rootState.recentlyConnectedServerInfos = { SN2: known }
  const waiting: (() => void)[] = []
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.includes('//198.51.100.9:')) await new Promise<void>((resolve) => waiting.push(resolve))
    return fetch(url)
  })
  raise('checkIfRecentlyConntdSrvrsAreLive')
  answers = { '198.51.100.5:3004': pharmacy('198.51.100.5', 'SN2') }
  await scanFrom('198.51.100.77')
  for (const giveUp of waiting) giveUp()
  await settled()
  expect(rootState.recentlyConnectedServerInfos.SN2!.serverInfo.connectionType).toBe(ACCESS_TYPE.ONSITE)
})

it('takes only the shop of a name for away', async () => {
  const shops = ['Market', 'Station'].map((company) => {
    const shop = remembered(company, '198.51.100.9')
    shop.serverInfo.applicationSettings.ownersInfo.company = company
    shop.serverInfo.connectionType = ACCESS_TYPE.ONSITE
    return shop
  })
  rootState.recentlyConnectedServerInfos = { SN1: shops[0]!, SN2: shops[1]! }
  for (const name of ['Station', 'Harbour']) await makeLiveServerOffline(name)
  expect(shops.map(({ serverInfo }) => serverInfo.connectionType)).toEqual([
    ACCESS_TYPE.ONSITE,
    ACCESS_TYPE.OFFSITE,
  ])
})

it('finds at which of its addresses a machine answers', async () => {
  answers = { '198.51.100.5:3004': pharmacy('198.51.100.5') }
  const ipv4Addresses = ['198.51.100.4', '198.51.100.5']
  expect(await pingServer({ port: 3004, ipv4Addresses })).toBe('198.51.100.5')
  expect(await pingServer({ port: 3000, ipv4Addresses })).toBeUndefined()
})

it('connects a phone to usable addresses only, and keeps what a selection leaves out', () => {
  const connected: (string | undefined)[] = []
  listen('kassaroServerInitDone', ({ kassaroServerUrl }) => connected.push(kassaroServerUrl))
  const select = (serverIp: string, port?: number | string) =>
    raise('onKassaroServerSelect', {
      serverIp,
      port,
      appName: 'pharmacy',
      connectionType: ACCESS_TYPE.ONSITE,
    })
  kassaroServerDetails.connectionType = ACCESS_TYPE.ONLINE

  select('192.0.2.20', '3104')
  select('localhost', 3104)
  select('192.0.2', 3104)
  select('192.0.2.21')
  raise('onKassaroServerSelect', { serverIp: '192.0.2.22', appName: 'bakery' })

  expect(connected).toEqual(['http://192.0.2.20:3104', 'http://192.0.2.21:3104'])
  expect(kassaroServerDetails.connectionType).toBe(ACCESS_TYPE.ONLINE)
})
