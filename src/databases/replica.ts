import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'
import { documentFeeds, type DbSuffix } from './documentFeed'
import { isStorageFull, noteStorage, tellOfFullStorage, tellOfRefusedStorage } from './fullStorage'
import { isWhole, LocalCopy, type CopyState, type News, type Progress } from './localCopy'
import { ShopDatabase, type ReplicaSource } from './shopDatabase'
import { startPull } from './startPull'

declare module '@/state/rootState' {
  interface RootState {
    /** Documents of each first pull and first read under way. A database whose lists are complete is not in it. */
    databaseProgress: Partial<Record<DbSuffix, Progress>>
  }
}

const pauseAfterFailure = 2000

/** Failures that follow each other this quickly are one outage. */
const outageGap = 60_000

/** One local copy with its pull from the server and its change feed. Without a source it stays as it was last pulled. */
export class Replica {
  readonly copy: LocalCopy
  readonly shop?: ShopDatabase
  private readonly progress = rootState.databaseProgress
  private isClosed = false
  private endPull = () => {}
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
    // What is there already comes first: on a slow phone a pull would hold it up.
    await this.showStored()
    if (this.source && !this.isClosed) this.keepPulling()
  }

  private keepPulling(): void {
    this.pull()
    // The browser halts a tab that nobody sees for long: then another one pulls.
    document.addEventListener('freeze', this.pause)
    document.addEventListener('resume', this.pull)
  }

  private readonly pull = (): void => {
    this.endPull = startPull(this.copy, this.source!, (error) => this.fail(error))
  }

  private readonly pause = (): void => this.endPull()

  private async showStored(): Promise<void> {
    this.progress[this.suffix] = { done: 0, total: 1 }
    documentFeeds[this.suffix].open(this.copy)
    const state = await this.storedState()
    if (!state) return
    this.noteArrival(isWhole(state))
    if (!this.shop || state.isReadable) await this.showLists()
  }

  /** Nothing once the replica is closed. */
  private async storedState(): Promise<CopyState | undefined> {
    for (let failures = 1; !this.isClosed; failures++) {
      try {
        const state = await this.copy.state()
        noteStorage(this.copy.name)
        return state
      } catch (error) {
        this.fail(error)
        tellOfRefusedStorage(error, failures, this.copy.name)
        await new Promise((resolve) => setTimeout(resolve, pauseAfterFailure))
      }
    }
    return undefined
  }

  private fail(error: unknown): void {
    if (this.isClosed) return
    if (isStorageFull(error)) return tellOfFullStorage()
    // A night without the shop must not fill the log.
    const isNews = String(error) !== this.failure || Date.now() - this.failedAt > outageGap
    this.failure = String(error)
    this.failedAt = Date.now()
    if (isNews) loggerSvc.error(error)
  }

  private hear(news: News): void {
    if ('isCleared' in news) return this.startOver()
    if ('progress' in news) this.progress[this.suffix] = news.progress
    if (!('isWhole' in news)) return
    this.noteArrival(news.isWhole)
    void this.showLists()
  }

  private startOver(): void {
    this.closeFeed()
    this.showStored().catch((error) => this.fail(error))
  }

  private noteArrival(isWhole: boolean): void {
    if (this.suffix === 'maindb') rootState.areSalesArriving = !isWhole
  }

  /** Once everybody has been given what they hold. */
  private async showLists(): Promise<void> {
    await documentFeeds[this.suffix].caughtUp()
    if (!this.isClosed) delete this.progress[this.suffix]
  }

  private closeFeed(): void {
    documentFeeds[this.suffix].close()
    delete this.progress[this.suffix]
  }

  private end(): void {
    this.isClosed = true
    document.removeEventListener('freeze', this.pause)
    document.removeEventListener('resume', this.pull)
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
