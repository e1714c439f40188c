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

/** The server gives a sign of life every 10 s while there is nothing to tell. */
const longestSilence = 30_000
const pageSize = 20_000

/** A database on the shop server. With `end`, no request outlives that signal, and none begins after it. */
export class ShopDatabase {
  readonly name: string
  private readonly headers: Record<string, string>
  private noteRevision?: string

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

  /** Fails also when the server falls silent in the middle: waiting for one that was cut off would never end. */
  private async ask<T>(path: string, method = 'GET', body?: object): Promise<T> {
    this.end.throwIfAborted()
    const silence = new AbortController()
    const stop = () => silence.abort(this.end.reason)
    this.end.addEventListener('abort', stop)
    const giveUp = () => silence.abort(new Error(`${path}: no more answer`))
    let timer = setTimeout(giveUp, longestSilence)
    try {
      const { headers } = this
      const request = { method, headers, body: body && JSON.stringify(body), signal: silence.signal }
      const reply = await fetch(`${this.name}/${path}`, request)
      if (!reply.ok) throw Object.assign(new Error(`${path}: ${reply.status}`), { status: reply.status })
      const decoder = new TextDecoder()
      let text = ''
      for (const reader = reply.body!.getReader(); ;) {
        const { done, value } = await reader.read()
        if (done) return JSON.parse(text) as T
        text += decoder.decode(value, { stream: true })
        clearTimeout(timer)
        timer = setTimeout(giveUp, longestSilence)
      }
    } finally {
      this.end.removeEventListener('abort', stop)
      clearTimeout(timer)
    }
  }

  get = <D>(id: string): Promise<D> => this.ask(encodeURIComponent(id))

  private changes = (since: Sequence, options: string): Promise<Changes> =>
    this.ask(`_changes?since=${encodeURIComponent(since)}&${options}`)

  /** The revision of each document as it stands now, and the last change among them. */
  async revisions(): Promise<{ revisions: Map<string, string>; last: Sequence }> {
    const revisions = new Map<string, string>()
    for (let last: Sequence = 0; ;) {
      const { results, last_seq } = await this.changes(last, `limit=${pageSize}`)
      for (const { id, changes, deleted } of results) {
        if (deleted) revisions.delete(id)
        else revisions.set(id, changes[0]!.rev)
      }
      last = last_seq
      if (results.length < pageSize) return { revisions, last }
    }
  }

  /** Waits until something has changed since then. */
  async nextChanges(since: Sequence): Promise<{ docs: StoredDocument[]; last: Sequence }> {
    const { results, last_seq } = await this.changes(since, 'limit=1000&feed=longpoll&heartbeat=10000')
    const revisions = results.map(({ id, changes }) => [id, changes[0]!.rev] as const)
    return { docs: await this.documents(revisions), last: last_seq }
  }

  /** As they stand now: a document that was deleted meanwhile comes as a deletion. */
  async documents(revisions: (readonly [id: string, rev: string])[]): Promise<StoredDocument[]> {
    if (!revisions.length) return []
    type Found = { ok?: StoredDocument & { _revisions?: unknown } }
    const docs = revisions.map(([id, rev]) => ({ id, rev }))
    const path = '_bulk_get?revs=true&latest=true'
    const { results } = await this.ask<{ results: { docs: Found[] }[] }>(path, 'POST', { docs })
    return results.flatMap(({ docs: [found] }) => {
      if (!found?.ok) return []
      delete found.ok._revisions
      return [found.ok]
    })
  }

  /** What this device noted on the server: missing or old where the server was replaced or set back. */
  async noted(device: string): Promise<Sequence | undefined> {
    try {
      const { _rev, since } = await this.ask<{ _rev: string; since: Sequence }>(`_local/${device}`)
      this.noteRevision = _rev
      return since
    } catch (error) {
      if ((error as { status?: number }).status !== 404) throw error
      return (this.noteRevision = undefined)
    }
  }

  async note(device: string, since: Sequence): Promise<void> {
    const note = { _id: `_local/${device}`, _rev: this.noteRevision, since }
    this.noteRevision = (await this.ask<{ rev: string }>(note._id, 'PUT', note)).rev
  }
}
