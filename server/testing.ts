import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { demoLogins } from './seed'
import { startShop, type RunningShop, type ShopOptions } from './shop'

export interface TestShop extends RunningShop {
  folder: string
  /** Keeps the data. */
  stop(): Promise<void>
  /** Opens again with its data, on other ports; who was logged in has to log in again. */
  restart(): Promise<void>
  /** Also deletes the shop's data. */
  close(): Promise<void>
}

/** A guessed one may belong to a connection of another test. */
export async function freePort(): Promise<number> {
  const server = createServer()
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  await new Promise((resolve) => server.close(resolve))
  return port
}

/** A shop of its own on free ports: a new one, or one that holds what another held when it was stopped. */
export function openTestShop(options: Partial<ShopOptions> = {}, like?: TestShop): Promise<TestShop> {
  const folder = mkdtempSync(join(tmpdir(), 'shop-'))
  if (like) cpSync(like.folder, folder, { recursive: true })
  return open({ dataFolder: folder, port: 0, databasePort: 0, ...options })
}

async function open(options: ShopOptions): Promise<TestShop> {
  const shop = await startShop(options)
  const folder = options.dataFolder
  let isOpen = true
  const opened: TestShop = {
    ...shop,
    folder,
    async stop() {
      if (isOpen) await shop.close()
      isOpen = false
    },
    async restart() {
      await this.stop()
      Object.assign(this, await open(options))
    },
    async close() {
      await this.stop()
      rmSync(folder, { recursive: true, force: true })
    },
  }
  return opened
}

export interface Reply<T> {
  status: number
  statusText: string
  body: T
}

/** Calls the shop as a client does that keeps its cookie. */
export function visitor(shop: RunningShop) {
  let cookie = ''

  async function call<T = Record<string, unknown>>(
    method: string,
    path: string,
    record?: object,
  ): Promise<Reply<T>> {
    const query =
      method === 'GET' && record ? `?${new URLSearchParams(record as Record<string, string>)}` : ''
    const reply = await fetch(`${shop.url}/${path}${query}`, {
      method,
      headers: { cookie, 'Content-Type': 'application/json' },
      body: method === 'GET' || !record ? undefined : JSON.stringify(record),
    })
    cookie = reply.headers.get('set-cookie')?.split(';')[0] ?? cookie
    return { status: reply.status, statusText: reply.statusText, body: (await reply.json()) as T }
  }

  const logIn = (name: keyof typeof demoLogins, password = demoLogins[name]) =>
    call<{ user: { name: string; profile: string; roles: string[] } }>('POST', 'login/loginRestApi', {
      name,
      password,
    })

  return { call, logIn, token: () => cookie }
}

interface CouchAccess {
  serverConfig: { localCouch: { UserName: string; Password: string } }
}

/** What the shop's databases hold, read with the account that devices use. */
export async function storedDocument<T>(
  shop: RunningShop,
  database: 'maindb' | 'coredb' | '_users',
  id: string,
): Promise<T & { _rev: string; deleted?: string }> {
  const { body } = await visitor(shop).call<CouchAccess>('GET', 'core/kassaroRestApis')
  const { UserName, Password } = body.serverConfig.localCouch
  const appType = shop.pageUrl.split('_').at(-1)
  const name = database === '_users' ? database : `kz_collection_${appType}_${database}`
  const reply = await fetch(`${shop.dbUrl}/${name}/${encodeURIComponent(id)}`, {
    headers: { Authorization: `Basic ${btoa(`${UserName}:${Password}`)}` },
  })
  return reply.json()
}
