import { allOfType, keyRangeOf } from './documentFeed'
import { findAll } from './findAll'
import { queryTransactions, type ViewRange, type ViewRow } from './transactionViews'

export type DocumentRow<D> = PouchDB.Core.AllDocsWithKeysResponse<D & {}>['rows'][number]
export type DocumentMap<D> = Record<string, D>

/** The part of an id behind its type: "4" of "category_4", and the whole name of a user. */
function keyOf(id: string, separators: string[]): string | undefined {
  const separator = separators.find((sign) => id.indexOf(sign) > 0)
  return separator && id.slice(id.indexOf(separator) + 1)
}

function mapOf<D>(rows: DocumentRow<D>[], separators: string[]): DocumentMap<D> {
  const map: DocumentMap<D> = {}
  for (const row of rows) {
    const key = 'id' in row && keyOf(row.id, separators)
    if (key && 'doc' in row && row.doc) map[key] = row.doc
  }
  return map
}

async function getBulkData<D>(
  idPrefix: string,
  idArray: readonly (string | number)[],
  db: PouchDB.Database,
): Promise<DocumentMap<D>>
async function getBulkData<D>(
  idPrefix: string,
  idArray: readonly (string | number)[],
  db: PouchDB.Database,
  bRaw: true,
): Promise<DocumentRow<D>[]>
async function getBulkData<D extends {}>(
  idPrefix: string,
  idArray: readonly (string | number)[],
  db: PouchDB.Database,
  bRaw = false,
): Promise<DocumentMap<D> | DocumentRow<D>[]> {
  const keys = idArray.map((id) => `${idPrefix}${id}`)
  const { rows } = await db.allDocs<D>({ keys, include_docs: true })
  return bRaw ? rows : mapOf<D>(rows, [':', '_'])
}

interface IdRange {
  startkey: string
  endkey: string
}

async function queryAllDocsByType<D>(
  db: PouchDB.Database,
  type: string | undefined,
  range?: IdRange,
): Promise<DocumentMap<D>>
async function queryAllDocsByType<D>(
  db: PouchDB.Database,
  type: string | undefined,
  range: IdRange | undefined,
  bRaw: true,
): Promise<PouchDB.Core.AllDocsResponse<D & {}>>
async function queryAllDocsByType<D extends {}>(
  db: PouchDB.Database,
  type = '',
  range: IdRange = keyRangeOf(allOfType(type)),
  bRaw = false,
): Promise<DocumentMap<D> | PouchDB.Core.AllDocsResponse<D>> {
  const reply = await db.allDocs<D>({ ...range, include_docs: true })
  return bRaw ? reply : mapOf<D>(reply.rows, ['_'])
}

/** Reads over a local replica. A failure is the database's own. */
export const pouchQuerySvc = {
  getBulkData,
  queryAllDocsByType,

  /** Without fields, whole documents. */
  queryDocs: <D>(db: PouchDB.Database, fields: string[], selector: PouchDB.Find.Selector): Promise<D[]> =>
    findAll<D>(db, selector, fields),

  /** Sales and purchases by time, or by person and time; every row carries its document. */
  queryDocsByViewName: <D>(
    designDocName: string,
    viewName: string,
    range: ViewRange & { include_docs?: true },
    db: PouchDB.Database,
  ): Promise<ViewRow<D>[]> => queryTransactions<D>(designDocName, viewName, range, db),
}
