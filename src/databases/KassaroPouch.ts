import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'
import { documentFeeds, type DbSuffix } from './documentFeed'
import { isFilled, pullAll } from './firstPull'
import PouchDB from './pouchDB'
import { createIndexes } from './selectorIndexes'

declare module '@/state/rootState' {
  interface RootState {
    /** Documents of each first pull under way. A database that has caught up is not in it. */
    databaseProgress: Partial<Record<DbSuffix, { done: number; total: number }>>
  }
}

export interface ReplicaSource {
  couchUrl: string
  couchInfo: { username: string; password: string }
}

const pauseAfterFailure = 2000
const longestPause = 10_000

/**
 * One local replica with its pull from the server and its change feed. Without a source it is read as it was last
 * replicated.
 */
export class KassaroPouch {
  readonly localPouchDB: PouchDB.Database
  readonly remotePouchDB?: PouchDB.Database
  private replicationHandler?: PouchDB.Replication.Replication<{}>
  /** A database that is closed while it makes an index hangs when it is opened again. */
  private indexing = Promise.resolve()
  private isClosed = false

  constructor(
    localPouchDBName: string,
    private readonly suffix: DbSuffix,
    source?: ReplicaSource,
  ) {
    this.localPouchDB = new PouchDB(localPouchDBName, { auto_compaction: true, revs_limit: 1 })
    if (source) {
      // `skip_setup`: a database that the server lacks is not ours to create.
      this.remotePouchDB = new PouchDB(source.couchUrl, { auth: source.couchInfo, skip_setup: true })
    }
  }

  /** Nobody reads the replica while a new device fills it: that would slow the pull down badly. */
  async start(): Promise<void> {
    if (this.suffix === 'maindb') this.indexing = createIndexes(this.localPouchDB).catch(loggerSvc.error)
    await this.indexing
    if (this.remotePouchDB) await this.fill(this.remotePouchDB)
    if (this.isClosed) return
    documentFeeds[this.suffix].open(this.localPouchDB).catch(loggerSvc.error)
    if (this.remotePouchDB) this.startReplication(this.remotePouchDB)
  }

  async close(): Promise<void> {
    await this.end()
    await Promise.all([this.localPouchDB.close(), this.remotePouchDB?.close()])
  }

  async destroy(): Promise<void> {
    await this.end()
    await Promise.all([this.localPouchDB.destroy(), this.remotePouchDB?.close()])
  }

  private end(): Promise<void> {
    this.isClosed = true
    this.replicationHandler?.cancel()
    documentFeeds[this.suffix].close()
    delete rootState.databaseProgress[this.suffix]
    return this.indexing
  }

  private async fill(remote: PouchDB.Database): Promise<void> {
    while (!this.isClosed && !(await isFilled(this.localPouchDB))) {
      try {
        await pullAll(this.localPouchDB, remote, (progress) => {
          if (!this.isClosed) rootState.databaseProgress[this.suffix] = progress
        })
      } catch (error) {
        if (this.isClosed) return
        loggerSvc.error(error)
        await new Promise((resolve) => setTimeout(resolve, pauseAfterFailure))
      }
    }
    if (!this.isClosed) delete rootState.databaseProgress[this.suffix]
  }

  private startReplication(remote: PouchDB.Database): void {
    this.replicationHandler = this.localPouchDB.replicate
      .from(remote, {
        live: true,
        retry: true,
        batch_size: 1000,
        back_off_function: (pause) => Math.min(pause * 2 || 1000, longestPause),
      })
      // Retrying ends when the server refuses the credentials, which it may do while it restarts.
      .on('error', (error) => {
        loggerSvc.error(error)
        setTimeout(() => this.isClosed || this.startReplication(remote), longestPause)
      })
  }
}
