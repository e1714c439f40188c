import { loggerSvc } from '@/frame/loggerSvc'
import { rootState } from '@/state/rootState'
import { documentFeeds, type DbSuffix } from './documentFeed'
import PouchDB from './pouchDB'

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

const filledMark = '_local/filledOnce'
const longestPause = 10_000

/**
 * One local replica with its pull from the server and its change feed. Without a source it is read as it was last
 * replicated.
 */
export class KassaroPouch {
  readonly localPouchDB: PouchDB.Database
  readonly remotePouchDB?: PouchDB.Database
  private replicationHandler?: PouchDB.Replication.Replication<{}>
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

  /** Nobody reads the replica during a new device's first pull: that would slow it down badly. */
  async start(): Promise<void> {
    const isFilled = await this.localPouchDB.get(filledMark).catch(() => false)
    if (this.isClosed) return
    if (isFilled || !this.remotePouchDB) this.read()
    if (this.remotePouchDB) this.startReplication(this.remotePouchDB, !isFilled)
  }

  async close(): Promise<void> {
    this.end()
    await Promise.all([this.localPouchDB.close(), this.remotePouchDB?.close()])
  }

  async destroy(): Promise<void> {
    this.end()
    await Promise.all([this.localPouchDB.destroy(), this.remotePouchDB?.close()])
  }

  private end(): void {
    this.isClosed = true
    this.replicationHandler?.cancel()
    documentFeeds[this.suffix].close()
    delete rootState.databaseProgress[this.suffix]
  }

  private read(): void {
    documentFeeds[this.suffix].open(this.localPouchDB).catch(loggerSvc.error)
  }

  private startReplication(remote: PouchDB.Database, isFirstPull: boolean): void {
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
        setTimeout(() => this.isClosed || this.startReplication(remote, isFirstPull), longestPause)
      })
    if (isFirstPull) this.followFirstPull(remote, this.replicationHandler)
  }

  private followFirstPull(remote: PouchDB.Database, pull: PouchDB.Replication.Replication<{}>): void {
    const report = async () => {
      const [here, there] = await Promise.all([this.localPouchDB.info(), remote.info()])
      if (isUnderWay())
        rootState.databaseProgress[this.suffix] = { done: here.doc_count, total: there.doc_count }
    }
    let hasCaughtUp = false
    const isUnderWay = () => !hasCaughtUp && !this.isClosed
    void report().catch(loggerSvc.error)
    pull.on('change', () => void report().catch(loggerSvc.error))
    pull.on('paused', (error) => {
      if (error || !isUnderWay()) return
      hasCaughtUp = true
      delete rootState.databaseProgress[this.suffix]
      this.localPouchDB.put({ _id: filledMark }).catch(loggerSvc.error)
      this.read()
    })
  }
}
