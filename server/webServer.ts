import express, { type NextFunction, type Request, type Response } from 'express'
import type { Right } from '@/documents/entitlements'
import type { Server, ServerResponse } from 'node:http'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { Refusal } from './failures'
import { answerFailure, createSafeServer, pathOf, readText, sendJson } from './http'
import { packedScripts } from './packedScripts'
import { handlers } from './rest'
import { restKeys, restUrls, type Key, type Method, type RestKey } from './rest/keys'
import { pingReply } from './rest/licence'
import { provePassword } from './rest/login'
import { recordFrom } from './rest/record'
import type { RestRequest } from './rest/request'
import { checkRight } from './rest/rights'
import { appTypes } from './appTypes'
import { recordTemplates } from './recordTemplates'
import { ownersPage } from './remote/ownersPage'
import { inTurn, type Session, type User } from './sessions'
import type { Shop } from './data'
import { serverConfig } from './serverConfig'

/** REST, the fixed paths that need no session, and the client's own pages. */
export function createWebServer(shop: Shop, clientFolder: string): Server {
  const app = express().disable('x-powered-by').disable('etag')
  app.use((request, response, next) => {
    // Refuses an address that nobody can read, before anything else trips over it.
    pathOf(request)
    if (request.method === 'OPTIONS') response.sendStatus(204)
    else next()
  })

  // Cookies know no ports: two shops on one machine need two names.
  const cookie = `shop_${shop.appType}`

  app.get('/core/kassaroRestApis', async (_request, response) => {
    const urls = Object.fromEntries(Object.keys(appTypes).map((appType) => [appType, restUrls]))
    sendJson(response, 200, { ...urls, serverConfig: await shop.alone(() => serverConfig(shop)) })
  })
  app.get('/core/kassaroElements', (_request, response) => sendJson(response, 200, recordTemplates(shop)))

  app.get('/licence/pingtestApi', async (request, response) => {
    const { user } = shop.sessions.find(cookieOf(request, cookie))
    const isRestart = request.query.restart === 'true' && user
    if (isRestart) checkRight(user, ['applicationSettings.*'])
    sendJson(response, 200, await shop.alone(() => pingReply(shop, request.socket.localAddress)))
    if (isRestart) shop.restart()
  })

  servePages(app, shop, clientFolder)
  app.use(answerRest(shop, cookie))
  app.use((error: unknown, request: Request, response: Response, _next: NextFunction) =>
    answerFailure(request, response, error, sendFailure),
  )
  return createSafeServer(app, sendFailure)
}

function servePages(app: express.Express, shop: Shop, clientFolder: string): void {
  const page = `/mobileApp_${shop.appType}`
  const index = join(clientFolder, 'index.html')

  app.get(['/', '/mobileApp{*rest}'], (request, response) => {
    const { port } = shop
    // The client takes the shop's address from the page's, and a cookie belongs to one host name only.
    if (request.hostname === 'localhost') return response.redirect(`http://127.0.0.1:${port}${request.url}`)
    if (request.path === '/') return response.redirect(page)
    if (request.path !== page) {
      return response.status(404).type('text').send(`This shop is open at ${page}`)
    }
    if (!existsSync(index)) {
      return response.status(404).type('text').send('The client is not built yet: run "npm start"')
    }
    if (shop.brokerPort && 'away' in request.query) {
      const endpoint = `127.0.0.1:${shop.brokerPort}`
      return response.set('Cache-Control', 'no-store').send(ownersPage(readFileSync(index, 'utf8'), endpoint))
    }
    response.sendFile(index, { cacheControl: false, headers: { 'Cache-Control': 'no-cache' } })
  })
  // The build puts a hash of the content into these names.
  app.use('/assets', packedScripts(join(clientFolder, 'assets')))
  app.use('/assets', express.static(join(clientFolder, 'assets'), { immutable: true, maxAge: '1y' }))
  app.use(express.static(clientFolder, { index: false }))
}

interface Call {
  key: RestKey
  rights: Right[]
  known: Key
  /** What follows the key. */
  name: string
}

const isLogin = ({ key }: Call) => key === 'login/loginRestApi'
const needsNoLogin = (call: Call) =>
  isLogin(call) || call.key === 'login/logOutRestApi' || call.key === 'login/isLogedInRestApi'

/** In front of paths that clients know by heart. */
const olderBase = ['kassaroRestSvc', 'index.php']

/** Which key a path means: "/items/create", or "/employees/ravi" for the key "employees/" and a name. */
function findCall([module = '', api = '', ...more]: string[], method: Method): Call | undefined {
  const keys = Object.hasOwn(restKeys, module)
    ? (restKeys as Record<string, Record<string, Key>>)[module]
    : undefined
  if (!keys || more.length) return undefined
  const known = Object.hasOwn(keys, api) ? keys[api]! : undefined
  const rights = known?.[method]
  if (rights) {
    return { key: `${module}/${api}` as RestKey, rights, known, name: '' }
  }
  const common = keys['']
  const commonRights = common?.[method]
  return commonRights && { key: `${module}/` as RestKey, rights: commonRights, known: common, name: api }
}

const cookieOf = (request: Request, name: string) =>
  request.headers.cookie?.match(new RegExp(`(?:^|; *)${name}=([^;]*)`))?.[1]

/**
 * No client sends a list where a text belongs, but anybody could, and any handler may trip over it. Nothing was written
 * then, so it is a refusal as good as any other; it is logged, because the fault may be the handler's.
 */
function refuseOddRecord(error: unknown): never {
  if (!(error instanceof TypeError || error instanceof RangeError)) throw error
  console.error('A request was refused, because its handler failed:', error)
  throw new Refusal('Something in this request is not as the shop server expects it')
}

const usualBody = 2_000_000

/** While a body is read into a record, no till gets an answer: only what needs it may be large. */
function largestBody({ known }: Call, user: User | undefined): number {
  // A login brings a name and a password, and anybody can send one.
  if (!user) return 10_000
  // A file of 20,000 items is a third of it.
  return known.takesAll ? 15_000_000 : usualBody
}

/** One that does not tell its length may have any. */
const isLarge = ({ known }: Call, { headers }: Request): boolean =>
  !!known.takesAll && (!!headers['transfer-encoding'] || Number(headers['content-length']) > usualBody)

/** The session may end, and its rights may change, while a request waits for its turn: it is asked twice. */
function checkMayCall(call: Call, { user }: Session): void {
  if (!user && !needsNoLogin(call)) throw new Refusal('Please log in', 401)
  if (user) checkRight(user, call.rights)
}

function answerRest(shop: Shop, cookie: string) {
  const { sessions } = shop
  /** As a record, a body may take thirty times its length: a large one is not read before the last one is answered. */
  let lastLarge: Promise<unknown> = Promise.resolve()

  async function handle(request: Request, response: Response, call: Call, session: Session, sent: object) {
    // A bare list has no place for an id.
    const { request_id, ...fields } = Array.isArray(sent) ? {} : (sent as { request_id?: unknown })
    const record = Array.isArray(sent) ? sent : fields
    const address = request.socket.remoteAddress ?? ''
    const proof = isLogin(call) ? await provePassword(shop, record, address) : undefined
    const { sale: saleBefore } = session
    const work = (shop: Shop) => {
      checkMayCall(call, session)
      const { user } = session
      const handler = handlers[call.key]
      if (!handler) throw new Refusal('The practice server cannot do this yet', 501)

      const rest: RestRequest = {
        shop,
        session,
        user: user!,
        method: request.method as Method,
        params: record,
        name: call.name,
        proof,
        logIn(user, clientType) {
          // The same employee goes on with the sale that is open. A till that begins anew knows of no edit and no bill.
          const sale = session.sale?.edited || session.sale?.tickets ? undefined : session.sale
          if (session.user?.name === user.name) return void Object.assign(session, { user, clientType, sale })
          sessions.endWhere((other) => other === session)
          const token = sessions.begin(user, clientType)
          response.setHeader('Set-Cookie', `${cookie}=${token}; Path=/; HttpOnly; SameSite=Strict`)
        },
        logOut: () => sessions.endWhere((other) => other === session),
      }
      if (!user || call.known.onlyReads) return handler(rest)
      const changedCart = () => session.sale !== saleBefore
      return shop.repeats.once(user.name, call.key, request_id, () => handler(rest), changedCart)
    }
    try {
      return await (call.known.onlyReads ? shop.beside(work) : shop.alone(() => work(shop)))
    } catch (error) {
      // Nothing was written, so the cart is what it was. Handlers put another one in its place and leave it alone.
      session.sale = saleBefore
      throw error
    }
  }

  return async (request: Request, response: Response) => {
    const path = pathOf(request)
    if (path[0] === olderBase[0] && path[1] === olderBase[1]) path.splice(0, 2)
    const call = findCall(path, request.method as Method)
    if (!call) throw new Refusal('The shop server does not know this request', 404)
    const session = sessions.find(cookieOf(request, cookie))
    checkMayCall(call, session)
    const read = async (): Promise<object> => {
      const text = await readText(request, largestBody(call, session.user))
      return recordFrom(request.method === 'GET' ? JSON.stringify(request.query) : text, call.known)
    }
    const reply = async (sent: object) => {
      const result = await handle(request, response, call, session, sent).catch(refuseOddRecord)
      // A refusal that is answered, not thrown: what was saved before it stays.
      if (result instanceof Refusal) throw result
      sendJson(response, 200, result ?? {})
    }
    if (!isLarge(call, request)) return inTurn(session, read, reply)
    const answered = lastLarge.then(() => inTurn(session, read, reply))
    lastLarge = answered.catch(() => undefined)
    return answered
  }
}

/** One body suits every client; only a refusal's text is meant for the user. */
function sendFailure(response: ServerResponse, refusal: Refusal): void {
  const { message, status, reply = { message, error: { message } } } = refusal
  sendJson(response, status, reply)
}
