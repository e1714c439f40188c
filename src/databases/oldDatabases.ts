import { deleteDB, openDB } from 'idb'
import { loggerSvc } from '@/logging/loggerSvc'
import type { StoredDocument } from '@/documents/storedDocument'

/** Earlier versions kept their databases under names that begin so, in a format of their own. */
const prefix = '_pouch_'

interface OldEntry {
  id: string
  rev: string
  deleted: 0 | 1
  revs: Record<string, { data: object }>
}

async function namesOfOld(): Promise<string[]> {
  const databases = await indexedDB.databases()
  return databases.flatMap(({ name }) => (name?.startsWith(prefix) ? name : []))
}

/** Hands over what an earlier version stored under this name, and deletes it there once that is done. */
export async function takeOver<D>(
  name: string,
  store: (docs: (D & StoredDocument)[]) => Promise<unknown>,
): Promise<void> {
  try {
    const oldName = prefix + name
    if (!(await namesOfOld()).includes(oldName)) return
    const database = await openDB(oldName)
    const entries: OldEntry[] = await database.getAll('docs')
    database.close()
    const present = entries.filter(({ deleted }) => !deleted)
    await store(present.map(({ id, rev, revs }) => ({ ...(revs[rev]!.data as D), _id: id, _rev: rev })))
    await deleteDB(oldName)
  } catch (error) {
    loggerSvc.error(error)
  }
}

/** The shops' data comes anew from their servers. */
export async function deleteOldCopies(): Promise<void> {
  const copies = (await namesOfOld()).filter((name) => /_(maindb|coredb|_users)$/.test(name))
  await Promise.all(copies.map((name) => deleteDB(name)))
}
