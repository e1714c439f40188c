import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'
import { documentFeeds, type DbSuffix } from './documentFeed'
import { isStorageFull, tellOfFullStorage } from './fullStorage'
import { LocalCopy, type News, type Progress } from './localCopy'
import { pull } from './pull'
import { ShopDatabase, type ReplicaSource } from './shopDatabase'
import { takeTurn } from './tabTurn'

declare module '@/state/rootState' {
  interface RootState {
    /** Documents of each first pull and first read under way. A database whose lists are complete is not in it. */
    databaseProgress: Partial<Record<DbSuffix, Progress>>
  }
}

const pauseAfterFailure = 2000
/** Failures that follow each other this quickly are one outage. */
const outageGap = 60_000

/** Ends a pull on purpose. */
const interruption = new Error('Interrupted')

/**
 * One local copy with its pull from the server and its change feed. Without a source it is read as it was last
 * pulled. Of several tabs one pulls, and tells the others.
 */
export class Replica {
  readonly copy: LocalCopy
  readonly shop?: ShopDatabase
  private isClosed = false
  private isFeeding = false
  private feeding: Promise<unknown> = Promise.resolve()
  private endTurn = () => {}
  private round = new AbortController()
  private failure = ''
  private failedAt = 0

  constructor(
    name: string,
    private readonly suffix: DbSuffix,
    private readonly source?: ReplicaSource,
  ) {
    this.copy = new LocalCopy(name)
    if (source) this.shop = new ShopDatabase(source)
  }

  async start(): Promise<void> {
    this.copy.listen((news) => this.hear(news))
    await this.showStored()
    if (this.source) await this.keepPulling(this.source)
  }

  private async showStored(): Promise<void> {
    const { isReadable, since } = await this.copy.state()
    this.noteArrival(since !== undefined)
    if (!this.shop || isReadable) this.openFeed()
  }

  private async keepPulling(source: ReplicaSource): Promise<void> {
    // The browser halts a tab that nobody sees for long: then another one pulls.
    document.addEventListener('freeze', this.pause)
    while (!this.isClosed) {
      try {
        this.endTurn = await takeTurn(`${this.copy.name}_turn`)
        this.round = new AbortController()
        const shop = new ShopDatabase(source, this.round.signal)
        if (!this.isClosed) await pull(this.copy, shop, () => this.feeding)
      } catch (error) {
        this.fail(error)
      }
      this.endTurn()
      await new Promise((resolve) => setTimeout(resolve, pauseAfterFailure))
    }
  }

  private fail(error: unknown): void {
    if (this.isClosed || error === interruption) return
    if (isStorageFull(error)) return tellOfFullStorage()
    // A night without the shop must not fill the log.
    const isNews = String(error) !== this.failure || Date.now() - this.failedAt > outageGap
    this.failure = String(error)
    this.failedAt = Date.now()
    if (isNews) loggerSvc.error(error)
  }

  private readonly pause = (): void => {
    this.round.abort(interruption)
    this.endTurn()
  }

  private hear(news: News): void {
    if ('isCleared' in news) return this.startOver()
    if ('progress' in news) rootState.databaseProgress[this.suffix] = news.progress
    if (!('isWhole' in news)) return
    this.noteArrival(news.isWhole)
    this.openFeed()
  }

  private startOver(): void {
    this.round.abort(interruption)
    this.closeFeed()
    this.showStored().catch((error) => this.fail(error))
  }

  private noteArrival(isWhole: boolean): void {
    if (this.suffix === 'maindb') rootState.areSalesArriving = !isWhole
  }

  /** Only once the lists are complete: readers would slow a first pull down. */
  private openFeed(): void {
    if (this.isClosed || this.isFeeding) return
    this.isFeeding = true
    const progress = rootState.databaseProgress
    progress[this.suffix] ??= { done: 1, total: 1 }
    documentFeeds[this.suffix].open(this.copy)
    this.feeding = documentFeeds[this.suffix]
      .caughtUp()
      .then(() => this.isClosed || delete progress[this.suffix])
  }

  private closeFeed(): void {
    this.isFeeding = false
    documentFeeds[this.suffix].close()
    delete rootState.databaseProgress[this.suffix]
  }

  private end(): void {
    this.isClosed = true
    document.removeEventListener('freeze', this.pause)
    this.pause()
    this.closeFeed()
  }

  close(): Promise<void> {
    this.end()
    return this.copy.close()
  }

  destroy(): Promise<void> {
    this.end()
    return this.copy.destroy()
  }
}
