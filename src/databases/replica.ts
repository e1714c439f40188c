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

/**
 * One local copy with its pull from the server and its change feed. Without a source it is read as it was last
 * pulled. Of several tabs one pulls, and tells the others.
 */
export class Replica {
  readonly copy: LocalCopy
  readonly shop?: ShopDatabase
  private isClosed = false
  private isFeeding = false
  private endTurn = () => {}

  constructor(
    name: string,
    private readonly suffix: DbSuffix,
    source?: ReplicaSource,
  ) {
    this.copy = new LocalCopy(name)
    if (source) this.shop = new ShopDatabase(source)
  }

  async start(): Promise<void> {
    this.copy.listen((news) => this.hear(news))
    if (!this.shop || (await this.copy.state()).isReadable) this.openFeed()
    if (this.shop) await this.keepPulling(this.shop)
  }

  private async keepPulling(shop: ShopDatabase): Promise<void> {
    // The browser halts a tab that nobody sees for long: then another one pulls.
    document.addEventListener('freeze', this.pause)
    while (!this.isClosed) {
      try {
        this.endTurn = await takeTurn(`${this.copy.name}_turn`)
        if (!this.isClosed) await pull(this.copy, shop)
      } catch (error) {
        this.fail(error)
      }
      this.endTurn()
      await new Promise((resolve) => setTimeout(resolve, pauseAfterFailure))
    }
  }

  private fail(error: unknown): void {
    if (this.isClosed) return
    if (isStorageFull(error)) tellOfFullStorage()
    else loggerSvc.error(error)
  }

  private readonly pause = (): void => {
    this.shop?.interrupt()
    this.endTurn()
  }

  private hear(news: News): void {
    if ('changes' in news) return
    if (news.progress) rootState.databaseProgress[this.suffix] = news.progress
    else this.openFeed()
  }

  /** Only once the lists are complete: readers would slow a first pull down. */
  private openFeed(): void {
    if (this.isClosed || this.isFeeding) return
    this.isFeeding = true
    const progress = rootState.databaseProgress
    progress[this.suffix] ??= { done: 1, total: 1 }
    void documentFeeds[this.suffix].open(this.copy).then(() => this.isClosed || delete progress[this.suffix])
  }

  private end(): void {
    this.isClosed = true
    document.removeEventListener('freeze', this.pause)
    this.pause()
    documentFeeds[this.suffix].close()
    delete rootState.databaseProgress[this.suffix]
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
