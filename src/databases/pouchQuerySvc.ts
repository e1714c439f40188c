import { allOfType, keyRangeOf } from './documentFeed'
import type { LocalCopy } from './localCopy'
import { withFields, type Selector } from './selectors'
import { queryTransactions, type ViewRange, type ViewRow } from './transactionViews'
import { byNames } from '@/sharedRules/named'

/** As the screens know rows: without a document, `error` says why. */
export interface DocumentRow<D> {
  key: string
  id?: string
  doc?: D
  error?: 'not_found'
}
export type DocumentMap<D> = Record<string, D>

/** The part of an id behind its type: "4" of "category_4", and the whole name of a user. */
function keyOf(id: string, separators: string[]): string | undefined {
  const separator = separators.find((sign) => id.indexOf(sign) > 0)
  return separator && id.slice(id.indexOf(separator) + 1)
}

function mapOf<D>(rows: DocumentRow<D>[], separators: string[]): DocumentMap<D> {
  const map: DocumentMap<D> = byNames()
  for (const { id, doc } of rows) {
    const key = id && keyOf(id, separators)
    if (key && doc) map[key] = doc
  }
  return map
}

const rowOf = <D>(key: string, doc?: D): DocumentRow<D> =>
  doc ? { key, id: key, doc } : { key, error: 'not_found' }

async function getBulkData<D>(
  idPrefix: string,
  idArray: readonly (string | number)[],
  db: LocalCopy,
): Promise<DocumentMap<D>>
async function getBulkData<D>(
  idPrefix: string,
  idArray: readonly (string | number)[],
  db: LocalCopy,
  bRaw: true,
): Promise<DocumentRow<D>[]>
async function getBulkData<D>(
  idPrefix: string,
  idArray: readonly (string | number)[],
  db: LocalCopy,
  bRaw = false,
): Promise<DocumentMap<D> | DocumentRow<D>[]> {
  const keys = idArray.map((id) => `${idPrefix}${id}`)
  const docs = await db.getMany<D>(keys)
  const rows = keys.map((key) => rowOf(key, docs.get(key)))
  return bRaw ? rows : mapOf<D>(rows, [':', '_'])
}

interface IdRange {
  startkey: string
  endkey: string
}

async function queryAllDocsByType<D>(
  db: LocalCopy,
  type: string | undefined,
  range?: IdRange,
): Promise<DocumentMap<D>>
async function queryAllDocsByType<D>(
  db: LocalCopy,
  type: string | undefined,
  range: IdRange | undefined,
  bRaw: true,
): Promise<{ rows: DocumentRow<D>[] }>
async function queryAllDocsByType<D>(
  db: LocalCopy,
  type = '',
  { startkey, endkey }: IdRange = keyRangeOf(allOfType(type)),
  bRaw = false,
): Promise<DocumentMap<D> | { rows: DocumentRow<D>[] }> {
  const docs = await db.range<D & { _id: string }>(startkey, endkey)
  const rows = docs.map((doc) => rowOf<D>(doc._id, doc))
  return bRaw ? { rows } : mapOf<D>(rows, ['_'])
}

/** Reads over a local copy. A failure is the database's own. */
export const pouchQuerySvc = {
  getBulkData,
  /** For callers to come: every document of a type, by its id. */
  queryAllDocsByType,

  /** Without fields, whole documents. */
  async queryDocs<D extends object>(db: LocalCopy, fields: string[], selector: Selector): Promise<D[]> {
    const docs = await db.select<D>(selector)
    return fields.length ? docs.map((doc) => withFields(doc, fields) as D) : docs
  },

  /** Sales and purchases by time, or by person and time; every row carries its document. */
  queryDocsByViewName: <D>(
    designDocName: string,
    viewName: string,
    range: ViewRange & { include_docs?: true },
    db: LocalCopy,
  ): Promise<ViewRow<D>[]> => queryTransactions<D>(designDocName, viewName, range, db),
}
