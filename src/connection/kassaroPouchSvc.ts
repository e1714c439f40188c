/*
 * Joins the parts that look after local data into one service and starts them together.
 */
import { deleteOldCopies } from '@/databases/oldDatabases'
import { loggerSvc } from '@/logging/loggerSvc'
import { administratorLookUps } from './administratorLookUps'
import { clientsDatabase, destroyClientsDatabase, startClientsDatabase } from './clientsDatabase'
import { databaseSet, startDatabaseSet } from './databaseSet'
import { serverRestart, startServerRestart } from './serverRestart'
import { startStateCodes, stateCodes } from './stateCodes'

/**
 * Taken out of the spread, so that callers of the service reach it only through
 * clearLocalPouchDBStorage, which clears the clients database too.
 */
const { destroyReplicas, ...openDatabases } = databaseSet

/** The owner of all local databases. */
export const kassaroPouchSvc = {
  ...openDatabases,
  ...clientsDatabase,
  ...administratorLookUps,
  ...serverRestart,
  ...stateCodes,

  /** This device's own notes begin anew as well. */
  async clearLocalPouchDBStorage(): Promise<'done'> {
    try {
      // Both run at once; the first failure rejects, while the other deletion still runs on.
      await Promise.all([destroyReplicas(), destroyClientsDatabase()])
      return 'done'
    } catch (error) {
      throw new Error(`Could not delete PouchDbs: ${(error as Error).message}`, { cause: error })
    }
  },
}

export function startKassaroPouchSvc(): void {
  startServerRestart()
  startDatabaseSet()
  startStateCodes()
  startClientsDatabase()
  // Not waited for: a failure is logged and does not hold up the start.
  deleteOldCopies().catch(loggerSvc.error)
}
