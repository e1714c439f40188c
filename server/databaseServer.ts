import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { allowOrigin, readJson, sendJson } from './http'
import { isSameSecret } from './secrets'
import type { Doc, Store } from './store'

export interface Replicated {
  /** The databases by their names on the server. */
  databases: Record<string, Store>
  /** Where each device's pull has got to: the `_local/` documents of all databases. */
  checkpoints: Store
  /** The shop's identity; a device that sees another one starts its copy over. */
  uuid: string
  account: { user: string; password: string }
}

/** The part of the CouchDB protocol that a device's live pull uses. Nothing but checkpoints can be written. */
export function createDatabaseServer({ databases, checkpoints, uuid, account }: Replicated): Server {
  const authorization = `Basic ${btoa(`${account.user}:${account.password}`)}`

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    allowOrigin(request, response)
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()
    if (!isSameSecret(request.headers.authorization ?? '', authorization))
      return sendJson(response, 401, { error: 'unauthorized' })

    const url = new URL(request.url!, 'http://server')
    const [database = '', ...path] = url.pathname.slice(1).split('/').map(decodeURIComponent)
    const id = path.join('/')
    const store = Object.hasOwn(databases, database) ? databases[database] : undefined
    if (!database) return sendJson(response, 200, { couchdb: 'Welcome', uuid })
    if (!store) return sendJson(response, 404, { error: 'not_found', reason: 'Database does not exist.' })

    const what = `${request.method} ${id.startsWith('_local/') ? '_local' : id}`
    const checkpointId = `checkpoint_${database}/${id}`
    switch (what) {
      case 'GET ': {
        const { doc_count, update_seq } = await store.info()
        return sendJson(response, 200, {
          db_name: database,
          doc_count,
          update_seq,
          instance_start_time: '0',
        })
      }
      case 'GET _changes':
        return sendChanges(store, url.searchParams, response)
      case 'POST _bulk_get':
        return sendDocuments(store, (await readJson(request)) as { docs: Revision[] }, response)
      case 'GET _local':
        return sendDocument(response, id, await checkpoints.get(checkpointId))
      case 'PUT _local':
        await checkpoints.save({ ...((await readJson(request)) as object), _id: checkpointId })
        return sendJson(response, 201, { ok: true, id, rev: '0-1' })
    }
    if (request.method !== 'GET' || /^_(?!design\/)/.test(id)) {
      return sendJson(response, 403, { error: 'forbidden', reason: 'This account only reads.' })
    }
    sendDocument(response, id, await store.get(id))
  }

  return createServer((request, response) => {
    answer(request, response).catch((error) => {
      console.error('Database request failed:', error)
      if (response.headersSent) response.destroy()
      else sendJson(response, 500, { error: 'internal_server_error' })
    })
  })
}

function sendDocument(response: ServerResponse, _id: string, doc: Doc | undefined): void {
  if (doc) sendJson(response, 200, { ...doc, _id })
  else sendJson(response, 404, { error: 'not_found', reason: 'missing' })
}

interface Revision {
  id: string
  rev: string
}

/**
 * A pull asks for the changes and then for exactly their documents. They were read with the changes, so they are
 * kept as text until then. Only first revisions: those need no look at the document's history.
 */
const readAhead = new Map<string, string>()
const readAheadLimit = 12_000

function keepAhead(id: string, rev: string, doc: object | undefined): void {
  if (!doc || !rev.startsWith('1-')) return
  const _revisions = { start: 1, ids: [rev.slice(2)] }
  readAhead.set(`${rev} ${id}`, JSON.stringify({ id, docs: [{ ok: { ...doc, _revisions } }] }))
  if (readAhead.size > readAheadLimit) readAhead.delete(readAhead.keys().next().value!)
}

async function sendChanges(store: Store, query: URLSearchParams, response: ServerResponse): Promise<void> {
  const since = Number(query.get('since')) || 0
  const limit = Number(query.get('limit')) || undefined
  const wait = query.get('feed') === 'longpoll'
  const gone = new AbortController()
  response.on('close', () => gone.abort())
  response.writeHead(200, { 'Content-Type': 'application/json' })
  const heartbeat = setInterval(() => response.write('\n'), Number(query.get('heartbeat')) || 10_000)
  try {
    for (;;) {
      // Listens before it reads: a write in between would be missed until the next one.
      const changed = once(store.events, 'changed', { signal: gone.signal }).catch(() => undefined)
      const page = await store.changes({ since, limit, style: 'all_docs', include_docs: true })
      if (page.results.length || !wait || gone.signal.aborted) {
        const results = page.results.map(({ doc, ...change }) => {
          if (change.changes.length === 1) keepAhead(change.id, change.changes[0]!.rev, doc)
          return change
        })
        response.end(JSON.stringify({ results, last_seq: page.last_seq }))
        return
      }
      await changed
    }
  } finally {
    clearInterval(heartbeat)
    gone.abort()
  }
}

async function sendDocuments(store: Store, { docs }: { docs: Revision[] }, response: ServerResponse) {
  const found: string[] = []
  const others = docs.filter(({ id, rev }) => {
    const text = readAhead.get(`${rev} ${id}`)
    if (text) found.push(text)
    return !text
  })
  if (others.length) {
    const { results } = await store.bulkGet(others)
    found.push(...results.map((result) => JSON.stringify(result)))
  }
  response.writeHead(200, { 'Content-Type': 'application/json' }).end(`{"results":[${found.join(',')}]}`)
}
