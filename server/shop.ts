import type { Server } from 'node:http'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Server as PushServer } from 'socket.io'
import type { AppType } from '@/platform/APPCONFIG'
import { appTypeOf, appTypes, type ShopKind } from './appTypes'
import { finishReplacing } from './storage/backup'
import type { Shop } from './data'
import { openData } from './storage/openData'
import { createDatabaseServer } from './databaseServer'
import { StartFailure } from './failures'
import { closeServer, listen } from './http'
import { startSendingWorker } from './crm/sendingWorker'
import { createOrderMailServer } from './orderMail'
import { PasswordChecks } from './passwordChecks'
import type { Broker } from './remote/broker'
import { answerLiveHomes, followDay, liveHomesOf, openLiveHome } from './remote/liveHome'
import { billLookups } from './reports/bills'
import { databasePrefix } from './serverConfig'
import { Sessions } from './sessions'
import { isThisMachine } from './thisMachine'
import { createWebServer } from './webServer'

export interface ShopOptions {
  appType?: AppType
  /** What a new shop is filled as, where that is more than its app type. */
  kind?: ShopKind
  /** Where the shop's data stays between runs. */
  dataFolder: string
  /** The app type's own port by default; 0 takes any free one of those on which clients look for shops. */
  port?: number
  /** 5984 by default, or any free one when that is taken; 0 takes any free one. */
  databasePort?: number
  host?: string
  /** Where orders to suppliers are mailed from; without it none are. */
  orderMailPort?: number
  /** Where a broker for practice listens, or any free one when that is taken; without it there is none. */
  brokerPort?: number
  /** Forget the shop in the data folder and begin again. */
  fresh?: boolean
  /** Begin without goods, people and past trade. */
  empty?: boolean
}

export interface RunningShop {
  /** REST, push channel and pages. */
  url: string
  /** The client's page. */
  pageUrl: string
  /** The database server. */
  dbUrl: string
  /** Leads to the page of an owner who is away, once the browser trusts the broker. */
  brokerUrl?: string
  /** Who has a password here. */
  logins: string[]
  close(): Promise<void>
}

export async function startShop(options: ShopOptions): Promise<RunningShop> {
  const first = await openShop(options, restart)
  const { port, databasePort, brokerPort } = first.shop
  let run = Promise.resolve(first)
  function restart() {
    run = run.then(async (old) => {
      await old.close()
      return openShop({ ...options, fresh: false, port, databasePort, brokerPort }, restart)
    })
    // Nothing is open any more, so the server ends by itself.
    run.catch((error: Error) => console.error(`The shop did not open again. ${error.message}`))
  }

  const url = `http://${hostOf(options)}:${port}`
  return {
    url,
    pageUrl: pageOf(options, first.shop),
    dbUrl: `http://${hostOf(options)}:${databasePort}`,
    logins: Object.keys(first.shop.registers.kept.credentials),
    brokerUrl: brokerPort ? `https://127.0.0.1:${brokerPort}` : undefined,
    close: () => run.then((shop) => shop.close()),
  }
}

/** By which browsers of this machine find it. */
const hostOf = ({ host }: ShopOptions) => (host && host !== '0.0.0.0' ? host : '127.0.0.1')
const pageOf = (options: ShopOptions, { port, appType }: Shop) =>
  `http://${hostOf(options)}:${port}/mobileApp_${appType}`

const atThePrinter = 'at the printer'

const clientFolder = process.env.SHOP_CLIENT ?? join(fileURLToPath(import.meta.url), '../../dist')

async function openShop(options: ShopOptions, restart: () => void) {
  const { kind = options.appType ?? 'pharmacy', dataFolder, host = '127.0.0.1' } = options
  const appType = appTypeOf(kind)
  const data = await openData(dataFolder, kind, options.fresh ?? false, options.empty)
  await finishReplacing(dataFolder, kind, data)
  const { maindb, coredb, users, carts, notes, reportFiles, registers, repeats } = data
  const { alone, beside, afterwards, writeSoFar } = data
  const shop: Shop = {
    maindb,
    coredb,
    users,
    carts,
    notes,
    reportFiles,
    registers,
    repeats,
    alone,
    afterwards,
    beside: (work) => beside((moment) => work({ ...shop, ...moment })),
    writeSoFar,
    sessions: new Sessions(),
    passwordChecks: new PasswordChecks(registers),
    appType,
    kind,
    folder: dataFolder,
    port: 0,
    databasePort: 0,
    // Receipts tell who bought what: they go where they are printed, not to every device in the network.
    push: (job, paper) => afterwards(() => pushServer.to(atThePrinter).emit(job, paper)),
    restart: () => setTimeout(restart, 100),
  }
  const webServer = createWebServer(shop, clientFolder)
  const orderMailServer = createOrderMailServer(shop)
  const liveHome = openLiveHome(orderMailServer, shop)
  const databaseServer = createDatabaseServer({
    databases: {
      [`${databasePrefix}_${appType}_maindb`]: maindb,
      [`${databasePrefix}_${appType}_coredb`]: coredb,
      _users: users,
    },
    uuid: registers.serialNumber,
    account: registers.replication,
  })
  const pushServer = new PushServer(webServer, {
    serveClient: false,
    cors: { origin: true, credentials: true },
  })

  const stopSending = startSendingWorker(shop)
  pushServer.on('connection', (client) => {
    if (isThisMachine(client.handshake.address)) void client.join(atThePrinter)
  })
  answerLiveHomes(pushServer, shop)
  let broker: Broker | undefined
  const stopTelling = followDay(shop, () => [
    ...[liveHome, pushServer].map(liveHomesOf),
    ...(broker ? [broker] : []),
  ])

  async function close(): Promise<void> {
    stopSending()
    stopTelling()
    await broker?.close()
    // Breaks the connections instead of ending them: clients come back by themselves after a restart.
    pushServer.engine.close()
    liveHome.engine.close()
    await Promise.all([webServer, databaseServer, orderMailServer].map(closeServer))
    await data.close()
  }

  try {
    shop.port = await openWebPort(webServer, host, options.port ?? appTypes[appType].port)
    shop.databasePort = await openDatabasePort(databaseServer, host, options.databasePort)
    if (options.orderMailPort) {
      // Clients know one port on each machine: the first shop that is open there sends for all.
      await listen(orderMailServer, '127.0.0.1', options.orderMailPort).catch(() => undefined)
    }
    if (options.brokerPort !== undefined) {
      const { openBroker } = await import('./remote/broker')
      broker = await openBroker(shop, `${pageOf(options, shop)}?away`, options.brokerPort)
      shop.brokerPort = broker.port
    }
  } catch (error) {
    await close()
    throw error
  }
  maindb.prepare(billLookups)
  return { shop, close }
}

/** Browsers refuse to ask this one. */
const refusedPort = 3659

async function openWebPort(server: Server, host: string, port: number): Promise<number> {
  if (port) return listen(server, host, port).catch((error) => fail(error, host, port))
  // Only a success on a port from 3000 to 3999 tells a client that its shop is there.
  for (;;) {
    const tried = 3100 + Math.floor(Math.random() * 900)
    const free = tried !== refusedPort && (await listen(server, host, tried).catch(() => 0))
    if (free) return free
  }
}

async function openDatabasePort(server: Server, host: string, port?: number): Promise<number> {
  if (port !== undefined) return listen(server, host, port).catch((error) => fail(error, host, port))
  return listen(server, host, 5984).catch(() => listen(server, host, 0))
}

function fail({ code, message }: NodeJS.ErrnoException, host: string, port: number): never {
  if (code === 'EADDRINUSE') throw new StartFailure(`Port ${port} is in use: another program or shop has it`)
  throw new StartFailure(`The server cannot listen on ${host}:${port} (${message})`)
}
