import type { StoredDocument } from '@/documents/storedDocument'

export interface ReplicaSource {
  couchUrl: string
  couchInfo: { username: string; password: string }
}

type Sequence = string | number

interface Changes {
  results: { id: string; changes: { rev: string }[]; deleted?: boolean }[]
  last_seq: Sequence
}

/** While there is nothing to tell, the server gives a sign of life so often. */
const heartbeat = 5000
/**
 * A list may be long in the making. What is answered at once, or with signs of life, is soon known to wait on a dead
 * connection: every screen shows old figures until then.
 */
const longestSilence = (path: string) => (/^_local|&heartbeat/.test(path) ? 12_000 : 30_000)
const pageSize = 5000
const entriesAtOnce = 1000

/** A piece that got lost is asked for again so often, after such a pause. */
const mostRepeats = 30
const pauseBeforeRepeat = 2000

/** So many of the places where a device stood are noted on the server. */
const notedPlaces = 10

/** What lies between these two ids, neither included. */
export interface IdRange {
  from: string
  to: string
}

const isAnswered = (error: unknown): boolean => !!(error as { status?: number }).status

/** Nothing for a line that is no whole JSON text. */
function jsonIn<T>(line: string): T | undefined {
  try {
    return JSON.parse(line.replace(/,$/, '')) as T
  } catch {
    return undefined
  }
}

/** A database on the shop server. With `end`, no request outlives that signal, and none begins after it. */
export class ShopDatabase {
  readonly name: string
  private readonly headers: Record<string, string>
  private device = ''
  private noteRevision?: string
  private places: Sequence[] = []

  constructor(
    { couchUrl, couchInfo }: ReplicaSource,
    private readonly end = new AbortController().signal,
  ) {
    this.name = couchUrl
    this.headers = {
      Authorization: `Basic ${btoa(`${couchInfo.username}:${couchInfo.password}`)}`,
      'Content-Type': 'application/json',
    }
  }

  /**
   * The answer's text as it comes. Fails also when the server falls silent in the middle: waiting for one that was cut
   * off would never end.
   */
  private async *receive(path: string, method = 'GET', body?: object): AsyncGenerator<string> {
    this.end.throwIfAborted()
    let isWhole = false
    const silence = new AbortController()
    const stop = () => silence.abort(this.end.reason)
    this.end.addEventListener('abort', stop)
    const inTime = async <T>(answer: Promise<T>): Promise<T> => {
      const giveUp = () => silence.abort(new Error(`${path}: no more answer`))
      const timer = setTimeout(giveUp, longestSilence(path))
      return answer.finally(() => clearTimeout(timer))
    }
    try {
      const { headers } = this
      const request = { method, headers, body: body && JSON.stringify(body), signal: silence.signal }
      const reply = await inTime(fetch(`${this.name}/${path}`, request))
      if (!reply.ok) throw Object.assign(new Error(`${path}: ${reply.status}`), { status: reply.status })
      const decoder = new TextDecoder()
      for (const reader = reply.body!.getReader(); ;) {
        const { done, value } = await inTime(reader.read())
        if (done) return void (isWhole = true)
        yield decoder.decode(value, { stream: true })
      }
    } finally {
      this.end.removeEventListener('abort', stop)
      // Whoever wants no more of it must not leave it under way.
      if (!isWhole) silence.abort()
    }
  }

  private async ask<T>(path: string, method = 'GET', body?: object): Promise<T> {
    let text = ''
    for await (const part of this.receive(path, method, body)) text += part
    return JSON.parse(text) as T
  }

  /** The entries of a list: as they come where the server gives each a line of its own, otherwise at the end. */
  private async *entries<T>(path: string, method = 'GET', body?: object): AsyncGenerator<T[]> {
    /** The answer without the entries that were handed on. */
    let frame = ''
    let isAtEntries = false
    let rest = ''
    for await (const text of this.receive(path, method, body)) {
      const lines = text.split('\n')
      lines[0] = rest + lines[0]
      rest = lines.pop()!
      const entries: T[] = []
      for (const line of lines.map((line) => line.trim())) {
        const entry = isAtEntries && jsonIn<T>(line)
        if (entry) entries.push(entry)
        else {
          isAtEntries = !frame && line.endsWith('[')
          frame += line
        }
      }
      if (entries.length) yield entries
    }
    const { rows, docs = rows } = jsonIn<{ rows?: T[]; docs?: T[] }>(frame + rest) ?? {}
    if (!docs) throw new Error(`${path}: the answer was cut off`)
    for (let start = 0; start < docs.length; start += entriesAtOnce)
      yield docs.slice(start, start + entriesAtOnce)
  }

  /**
   * On a bad line a drop costs one piece, and not all that came before it. What was noted before must still be there:
   * otherwise the server was set back meanwhile.
   */
  async insist<T>(work: () => Promise<T>): Promise<T> {
    const [before] = this.places
    for (let repeats = 0; ; repeats++) {
      try {
        if (repeats && before !== undefined && !(await this.noted(this.device)).includes(before))
          throw Object.assign(new Error(`${this.name} was set back`), { status: 409 })
        return await work()
      } catch (error) {
        if (isAnswered(error) || this.end.aborted || repeats === mostRepeats) throw error
        await new Promise((resolve) => setTimeout(resolve, pauseBeforeRepeat))
      }
    }
  }

  get = <D>(id: string): Promise<D> => this.ask(encodeURIComponent(id))

  private changes = (since: Sequence, options: string): Promise<Changes> =>
    this.ask(`_changes?since=${encodeURIComponent(since)}&${options}`)

  /** Where a copy stands that is made now. */
  async now(): Promise<Sequence> {
    return (await this.ask<{ update_seq: Sequence }>('')).update_seq
  }

  /** The revision of each document as it stands now. */
  async revisions(): Promise<Map<string, string>> {
    const revisions = new Map<string, string>()
    for (let last: Sequence = 0; ;) {
      const since: Sequence = last
      const { results, last_seq }: Changes = await this.insist(() => this.changes(since, `limit=${pageSize}`))
      for (const { id, changes, deleted } of results) {
        if (deleted) revisions.delete(id)
        else revisions.set(id, changes[0]!.rev)
      }
      last = last_seq
      if (results.length < pageSize) return revisions
    }
  }

  /** How many documents there are, but for those in the ranges. */
  async countWithout(ranges: readonly IdRange[]): Promise<number> {
    const at = (id: string) =>
      this.ask<{ total_rows: number; offset: number }>(`_all_docs?limit=0&startkey=${inQuery(id)}`)
    const borders = await Promise.all(ranges.flatMap(({ from, to }) => [at(from), at(to)]))
    return borders.reduce(
      (count, { offset }, index) => count + (index % 2 ? -offset : offset),
      borders[0]!.total_rows,
    )
  }

  /** Whole documents, in the order of their ids, as they come. */
  async *documentsIn({ from, to }: IdRange): AsyncGenerator<StoredDocument[]> {
    const range = `startkey=${inQuery(`${from}\0`)}&endkey=${inQuery(to)}&inclusive_end=false`
    const rows = this.entries<{ doc: StoredDocument }>(`_all_docs?include_docs=true&${range}`)
    for await (const some of rows) yield some.map(({ doc }) => doc)
  }

  /** Only some fields of them. */
  fieldsIn = ({ from, to }: IdRange, fields: string[]): AsyncGenerator<StoredDocument[]> =>
    this.entries('_find', 'POST', { selector: { _id: { $gt: from, $lt: to } }, fields, limit: 1e9 })

  /** What has changed since then; `waits` until there is something. */
  async changed(since: Sequence, waits: boolean): Promise<{ docs: StoredDocument[]; last: Sequence }> {
    const options = `limit=1000${waits ? `&feed=longpoll&heartbeat=${heartbeat}` : ''}`
    const { results, last_seq: last } = await this.changes(since, options)
    const revisions = results.map(({ id, changes }) => [id, changes[0]!.rev] as const)
    // Noted before the copy has it: one that was interrupted in between stands at an earlier place of the same server.
    const [docs] = await Promise.all([
      this.documents(revisions),
      results.length ? this.note(last) : undefined,
    ])
    return { docs, last }
  }

  /** As they stand now: a document that was deleted meanwhile comes as a deletion. */
  async documents(revisions: (readonly [id: string, rev?: string])[]): Promise<StoredDocument[]> {
    if (!revisions.length) return []
    type Found = { ok?: StoredDocument & { _revisions?: unknown } }
    const docs = revisions.map(([id, rev]) => ({ id, rev }))
    const path = '_bulk_get?latest=true'
    const { results } = await this.ask<{ results: { docs: Found[] }[] }>(path, 'POST', { docs })
    return results.flatMap(({ docs: [found] }) => {
      if (!found?.ok) return []
      delete found.ok._revisions
      return [found.ok]
    })
  }

  /**
   * The last places where this device stood, as it noted them on the server: missing or old where the server was
   * replaced or set back.
   */
  async noted(device: string): Promise<Sequence[]> {
    this.device = device
    try {
      const { _rev, since } = await this.ask<{ _rev: string; since: Sequence | Sequence[] }>(
        `_local/${device}`,
      )
      this.noteRevision = _rev
      return (this.places = [since].flat())
    } catch (error) {
      if ((error as { status?: number }).status !== 404) throw error
      this.noteRevision = undefined
      return (this.places = [])
    }
  }

  async note(last: Sequence): Promise<void> {
    const places = [last, ...this.places].slice(0, notedPlaces)
    const note = { _id: `_local/${this.device}`, _rev: this.noteRevision, since: places }
    this.noteRevision = (await this.ask<{ rev: string }>(note._id, 'PUT', note)).rev
    this.places = places
  }
}

const inQuery = (id: string): string => encodeURIComponent(JSON.stringify(id))
