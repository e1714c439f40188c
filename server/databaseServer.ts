import { once } from 'node:events'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import { Refusal } from './failures'
import { createSafeServer, packedAnswer, pathOf, readText, sendJson } from './http'
import { isSameSecret } from './secrets'
import type { Doc, Store } from './storage/store'

export interface Replicated {
  /** The databases by their names on the server. */
  databases: Record<string, Store>
  /** The shop's identity; a device that sees another one starts its copy over. */
  uuid: string
  account: { user: string; password: string }
}

/** The part of the CouchDB protocol that a device's live pull uses. Nothing but checkpoints can be written. */
export function createDatabaseServer({ databases, uuid, account }: Replicated): Server {
  const authorization = `Basic ${btoa(`${account.user}:${account.password}`)}`

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()
    if (!isSameSecret(request.headers.authorization ?? '', authorization)) {
      return sendJson(response, 401, { error: 'unauthorized', reason: 'Name or password is incorrect.' })
    }

    const query = new URLSearchParams(request.url!.split('?')[1])
    const [database = '', ...path] = pathOf(request)
    const id = path.join('/')
    if (!database) return sendJson(response, 200, { couchdb: 'Welcome', uuid })
    const store = Object.hasOwn(databases, database) ? databases[database] : undefined
    if (!store) return sendJson(response, 404, { error: 'not_found', reason: 'Database does not exist.' })

    switch (`${request.method} ${id.startsWith('_local/') ? '_local' : id}`) {
      case 'GET ': {
        const { sequence: update_seq, count: doc_count } = store.info()
        const instance_start_time = '0'
        return sendJson(response, 200, { db_name: database, doc_count, update_seq, instance_start_time })
      }
      case 'GET _changes':
        return sendChanges(store, query, response)
      case 'GET _all_docs':
        return sendRows(store, query, response)
      case 'POST _find':
        return sendFound(store, (await readObject(request, largestCheckpoint)) as Wanted, response)
      case 'POST _bulk_get':
        return sendDocuments(
          store,
          (await readObject(request, longestList)) as Asked,
          response,
          query.has('revs'),
        )
      case 'GET _local':
        return sendDocument(response, await store.getCheckpoint(id))
      case 'PUT _local': {
        // Only the device that wrote a checkpoint reads it, so it has no history.
        const rev = '0-1'
        if (id.length > longestId) throw new Refusal('The id is too long')
        const checkpoint = { ...(await readObject(request, largestCheckpoint)), _id: id, _rev: rev }
        await store.putCheckpoint(id, JSON.stringify(checkpoint))
        return sendJson(response, 201, { ok: true, id, rev })
      }
    }
    if (request.method !== 'GET' || /^_(?!design\/)/.test(id)) {
      return sendJson(response, 403, { error: 'forbidden', reason: 'This account only reads.' })
    }
    // A device whose first bulk request was cut off asks for each document by itself from then on.
    if (query.has('open_revs')) {
      const [text] = await store.textsOf([id])
      return sendDocument(response, text && `[{"ok":${text}}]`)
    }
    const doc = await store.getWritten(id)
    sendDocument(response, doc && JSON.stringify(doc))
  }

  return createSafeServer(answer, (response, { status, message }) =>
    sendJson(response, status, { error: 'refused', reason: message }),
  )
}

// Everybody in the shop's network has this account.
const largestCheckpoint = 100_000
const longestList = 5_000_000
const longestId = 500

function readJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new Refusal('The request could not be read')
  }
}

async function readObject(request: IncomingMessage, largest: number): Promise<object> {
  const value = readJson(await readText(request, largest))
  if (typeof value === 'object' && value) return value
  throw new Refusal('The request could not be read')
}

const json = { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' }

function sendDocument(response: ServerResponse, text: string | undefined): void {
  if (text) response.writeHead(200, json).end(text)
  else sendJson(response, 404, { error: 'not_found', reason: 'missing' })
}

/** An answer in parts. No more of them are in memory than the device takes in. */
async function sendParts(response: ServerResponse, parts: AsyncIterable<string>): Promise<void> {
  const answer = packedAnswer(response, json)
  const isClosed = once(response, 'close')
  try {
    for await (const part of parts) {
      const hasRoom = answer.write(part)
      if (!hasRoom) await Promise.race([once(answer, 'drain'), isClosed])
      if (response.destroyed) return
    }
    answer.end()
  } catch (error) {
    // A shop that closes takes its documents away under whoever reads them.
    if (!response.req.socket.destroyed) throw error
  }
}

/** A list with a line for each of its entries, so that a device can take in what has come of it. */
async function* linesOf(
  start: string,
  parts: AsyncIterable<string[]>,
  lineOf: (text: string) => string,
  end: string,
): AsyncGenerator<string> {
  yield start
  let separator = '\n'
  for await (const part of parts) {
    if (!part.length) continue
    yield separator + part.map(lineOf).join(',\n')
    separator = ',\n'
  }
  yield `\n${end}`
}

/** The smallest id that comes after this one. */
const after = (id: string) => `${id}\0`

/** Documents in the order of their ids; with a limit of 0 only how many stand before the first one. */
async function sendRows(store: Store, query: URLSearchParams, response: ServerResponse): Promise<void> {
  const idIn = (name: string, otherwise: string) => String(readJson(query.get(name) ?? `"${otherwise}"`))
  const from = idIn('startkey', '')
  const last = idIn('endkey', '\uffff')
  const total_rows = store.info().count
  if (query.get('limit') === '0')
    return sendJson(response, 200, { total_rows, offset: await store.countBefore(from), rows: [] })
  const rowOf = (text: string) => {
    const { _id, _rev } = JSON.parse(text) as Doc
    const id = JSON.stringify(_id)
    return `{"id":${id},"key":${id},"value":{"rev":"${_rev}"},"doc":${text}}`
  }
  const parts = store.textsBetween(from, query.get('inclusive_end') === 'false' ? last : after(last))
  await sendParts(response, linesOf(`{"total_rows":${total_rows},"rows":[`, parts, rowOf, ']}'))
}

interface Wanted {
  selector?: { _id?: { $gt?: unknown; $lt?: unknown } }
  fields?: unknown
}

/** Some fields of the documents between two ids. */
async function sendFound(
  store: Store,
  { selector, fields }: Wanted,
  response: ServerResponse,
): Promise<void> {
  const { $gt, $lt } = selector?._id ?? {}
  if (typeof $gt !== 'string' || typeof $lt !== 'string' || !Array.isArray(fields))
    throw new Refusal('Documents are found here by their ids, with the fields that are named')
  const wanted = new Set(fields)
  const pick = (text: string) =>
    JSON.stringify(
      Object.fromEntries(Object.entries(JSON.parse(text) as Doc).filter(([field]) => wanted.has(field))),
    )
  // A new device asks for the ids of all sales: reading each of them for that takes three times as long.
  const isForIds = wanted.size === 1 && wanted.has('_id')
  const parts = isForIds ? store.idsBetween(after($gt), $lt) : store.textsBetween(after($gt), $lt)
  const lineOf = isForIds ? (_id: string) => JSON.stringify({ _id }) : pick
  await sendParts(response, linesOf('{"docs":[', parts, lineOf, ']}'))
}

/** A "longpoll" is held until there is something to tell. */
async function sendChanges(store: Store, query: URLSearchParams, response: ServerResponse): Promise<void> {
  const since = Number(query.get('since')) || 0
  const limit = Number(query.get('limit')) || undefined
  const waits = query.get('feed') === 'longpoll'
  const gone = new AbortController()
  response.on('close', () => gone.abort())
  // Whoever waits is to notice each sign of life.
  const answer = waits ? response.writeHead(200, json) : packedAnswer(response, json)
  const heartbeat = setInterval(
    () => answer.write('\n'),
    Math.max(Number(query.get('heartbeat')) || 10_000, 1000),
  )
  try {
    while (!gone.signal.aborted) {
      // Listens before it reads: a write in between would be missed until the next one.
      const changed = once(store.events, 'changed', { signal: gone.signal }).catch(() => undefined)
      const { texts, lastSequence } = await store.changesAfter(since, limit)
      if (texts.length || !waits) {
        return void answer.end(`{"results":[${texts.join(',')}],"last_seq":${lastSequence}}`)
      }
      await changed
    }
  } finally {
    clearInterval(heartbeat)
    gone.abort()
  }
}

interface Asked {
  docs?: { id: string }[]
}

const documentsAtOnce = 100

/** Each document once; with its history for those who ask for it, which weighs more than many a document. */
async function sendDocuments(
  store: Store,
  { docs }: Asked,
  response: ServerResponse,
  hasHistory: boolean,
): Promise<void> {
  if (!Array.isArray(docs)) throw new Refusal('The request names no documents')
  const ids = [...new Set(docs.map((asked) => String(asked?.id)))]
  async function* results() {
    yield '{"results":['
    for (let start = 0; start < ids.length; start += documentsAtOnce) {
      const some = ids.slice(start, start + documentsAtOnce)
      const texts = await store.textsOf(some, hasHistory)
      const parts = some.map((id, index) => {
        const found = texts[index] ? `{"ok":${texts[index]}}` : '{"error":{"error":"not_found"}}'
        return `{"id":${JSON.stringify(id)},"docs":[${found}]}`
      })
      yield (start ? ',' : '') + parts.join(',')
    }
    yield ']}'
  }
  await sendParts(response, results())
}
