import type { StoredDocument } from '@/documents/storedDocument'
import { loggerSvc } from '@/logging/loggerSvc'
import { leftOutOfFeeds } from '@/sharedRules/feedViews'
import type { DocumentChange, LocalCopy } from './localCopy'

export type { DocumentChange } from './localCopy'

export interface Follower<D = StoredDocument> {
  handlePouchChangesEvent(change: DocumentChange<D>): void
  /** The documents of another shop or app type follow: drop all that were delivered so far. */
  forgetDocuments(): void
}

const employee = 'org.couchdb.user:'

/** Names a topic: all documents of a type. A single document's topic is its id. */
export const allOfType = (type: string): string => (type === employee ? `${type}*` : `${type}_*`)

/** User names may hold a "_", so employees are told by what stands before the name. */
const topicOfType = (id: string): string =>
  id.startsWith(employee) ? allOfType(employee) : `${id.slice(0, id.indexOf('_') + 1)}*`

export function keyRangeOf(topic: string): { startkey: string; endkey: string } {
  const isType = topic.endsWith('*')
  const startkey = isType ? topic.slice(0, -1) : topic
  return { startkey, endkey: isType ? `${startkey}\uffff` : startkey }
}

const aFrame = 16
const atOnce = 500
const pauseAfterFailure = 2000

class Topic {
  /** Given the stored documents already; each change reaches them at once. */
  readonly settled = new Set<Follower>()
  readonly newcomers = new Set<Follower>()
  /** Changes that come during a first read wait for its end: its older rows must not overwrite them. */
  readonly firstReads = new Set<{ followers: Follower[]; heldBack: DocumentChange[] }>()

  get isReading(): boolean {
    return this.newcomers.size + this.firstReads.size > 0
  }

  deliver(change: DocumentChange): void {
    hand([change], this.settled)
    for (const { heldBack } of this.firstReads) heldBack.push(change)
  }

  async read(parts: () => AsyncIterable<DocumentChange[]>): Promise<void> {
    if (!this.newcomers.size) return
    const firstRead = { followers: [...this.newcomers], heldBack: [] as DocumentChange[] }
    this.newcomers.clear()
    this.firstReads.add(firstRead)
    for await (const stored of parts()) {
      if (!this.firstReads.has(firstRead)) return
      hand(stored, firstRead.followers)
    }
    if (!this.firstReads.delete(firstRead)) return
    hand(firstRead.heldBack, firstRead.followers)
    for (const follower of firstRead.followers) this.settled.add(follower)
  }

  startOver(): Follower[] {
    const everybody = [...this.settled, ...[...this.firstReads].flatMap((read) => read.followers)]
    for (const follower of everybody) this.newcomers.add(follower)
    this.settled.clear()
    this.firstReads.clear()
    return everybody
  }
}

/** One store that fails must not keep the others from their documents. */
function safely(work: () => void): void {
  try {
    work()
  } catch (error) {
    reportError(error)
  }
}

function hand(changes: DocumentChange[], followers: Iterable<Follower>): void {
  for (const follower of followers) {
    for (const change of changes) safely(() => follower.handlePouchChangesEvent(change))
  }
}

/**
 * The one change feed of a local replica. It outlives the replica: when another shop's is opened, every follower
 * starts over. Followers get the stored documents of their topics first, read by key range, then each change.
 */
export class DocumentFeed {
  private readonly topics = new Map<string, Topic>()
  private replica?: LocalCopy
  private stopListening?: () => void
  private arrived: DocumentChange[] = []
  private firstRead?: Promise<void>
  private delivery?: Promise<void>

  follow(topics: readonly string[], follower: Follower): void {
    for (const name of topics) {
      const topic = this.topics.get(name) ?? new Topic()
      this.topics.set(name, topic)
      if (!topic.settled.has(follower)) topic.newcomers.add(follower)
    }
    // Stores that register together share one read of each type.
    queueMicrotask(() => void this.readForNewcomers())
  }

  /** True until every follower has been given the documents that are stored. */
  get isReading(): boolean {
    return !this.replica || [...this.topics.values()].some((topic) => topic.isReading)
  }

  open(replica: LocalCopy): void {
    this.replica = replica
    this.stopListening = replica.listen((news) => {
      if ('changes' in news) this.receive(news.changes)
    })
    this.firstRead = this.readForNewcomers()
  }

  /** Resolves when the followers have what was stored, and what has arrived since. */
  async caughtUp(): Promise<void> {
    await this.firstRead
    await this.delivery
  }

  private receive(changes: DocumentChange[]): void {
    this.arrived.push(...changes)
    this.delivery ??= this.deliverArrived()
  }

  close(): void {
    this.stopListening?.()
    this.replica = undefined
    this.arrived = []
    const followers = new Set([...this.topics.values()].flatMap((topic) => topic.startOver()))
    for (const follower of followers) safely(() => follower.forgetDocuments())
  }

  /** A pull brings changes by the thousand. A few hundred cost the screen one refresh, and its user no wait. */
  private async deliverArrived(): Promise<void> {
    do {
      await new Promise((resolve) => setTimeout(resolve, aFrame))
      for (const change of this.arrived.splice(0, atOnce)) {
        if (!leftOutOfFeeds.includes(change.id)) this.topics.get(topicOfType(change.id))?.deliver(change)
        this.topics.get(change.id)?.deliver(change)
      }
    } while (this.arrived.length)
    this.delivery = undefined
  }

  private async readForNewcomers(): Promise<void> {
    const { replica } = this
    if (!replica) return
    // In their order: what was registered first, as the items, can be used first.
    const topics = this.topics.entries()
    const readNext = async () => {
      for (const [name, topic] of topics) await topic.read(() => this.storedDocuments(replica, name))
    }
    // While one type is handed out, another is read.
    await Promise.all([readNext(), readNext()])
  }

  private async *storedDocuments(replica: LocalCopy, topic: string): AsyncGenerator<DocumentChange[]> {
    try {
      const { startkey, endkey } = keyRangeOf(topic)
      for await (const docs of replica.parts<StoredDocument>(startkey, endkey))
        yield docs
          .filter(({ _id }) => _id === topic || !leftOutOfFeeds.includes(_id))
          .map((doc) => ({ id: doc._id, doc }))
    } catch (error) {
      if (this.replica !== replica) return
      loggerSvc.error(error)
      await new Promise((resolve) => setTimeout(resolve, pauseAfterFailure))
      yield* this.storedDocuments(replica, topic)
    }
  }
}

export type DbSuffix = 'maindb' | 'coredb' | '_users'

export const documentFeeds: Record<DbSuffix, DocumentFeed> = {
  maindb: new DocumentFeed(),
  coredb: new DocumentFeed(),
  _users: new DocumentFeed(),
}
