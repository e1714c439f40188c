import { allOfType, keyRangeOf } from './documentFeed'
import type { LocalCopy } from './localCopy'
import type { Selector } from './selectors'

export type ViewKey = number | string

export interface ViewRow<D> {
  id: string
  key: ViewKey
  doc: D
}

export interface ViewRange {
  startkey: ViewKey
  endkey: ViewKey
}

interface Header {
  sale_time?: number
  receiving_time?: number
  time?: number
  [person: string]: unknown
}

interface Transaction {
  _id: string
  sales_info?: Header
  receivings_info?: Header
  info?: Header
}

/** "all_sale_return_employee_customer_time": which documents, and whose ids stand before the time in their keys. */
function parseName(designDocName: string, viewName: string): { types: string[]; people: string[] } {
  const type = { all_sales_info: 'sale', all_receivings_info: 'receiving' }[designDocName]
  const parts = viewName.match(/^all(_sale|_recv)?(_return)?((?:_employee|_customer|_supplier)*)_time$/)
  if (!type || !parts) throw new Error(`There is no view ${designDocName}/${viewName}`)
  const [, isOneKind, isReturn, people = ''] = parts
  return {
    types: isOneKind ? [isReturn ? `${type}Return` : type] : [type, `${type}Return`],
    people: people
      .split('_')
      .slice(1)
      .reverse()
      .map((person) => `${person}_id`),
  }
}

function keyOf({ sales_info, receivings_info, info }: Transaction, people: string[]): ViewKey | undefined {
  const header = sales_info ?? receivings_info ?? info
  const time = header?.sale_time ?? header?.receiving_time ?? header?.time
  if (!header || time === undefined || people.some((person) => !header[person])) return undefined
  return people.length ? [...people.map((person) => header[person]), time].join('-') : time
}

/** Numbers stand before texts: a range from 1 to "z" holds every key. */
function compare(a: ViewKey, b: ViewKey): number {
  if (typeof a !== typeof b) return typeof a === 'number' ? -1 : 1
  return a < b ? -1 : Number(a > b)
}

const isInside = (key: ViewKey, { startkey, endkey }: ViewRange): boolean =>
  compare(startkey, key) <= 0 && compare(key, endkey) <= 0

const headers: Record<string, readonly [header: string, time: string]> = {
  sale: ['sales_info', 'sale_time'],
  receiving: ['receivings_info', 'receiving_time'],
  saleReturn: ['info', 'time'],
  receivingReturn: ['info', 'time'],
}

/** "3-till-1-200": who, and when; "z" stands for no end. */
function parseKey(key: ViewKey): { people: string; time: number } {
  const [, people = '', time] = String(key).match(/^(?:(.*)-)?(.*)$/)!
  return { people, time: Number(time) }
}

/** What all documents of a range have in common, for the indexes. */
function selectorOf(type: string, { startkey, endkey }: ViewRange, people: string[]): Selector {
  const { startkey: $gte, endkey: $lte } = keyRangeOf(allOfType(type))
  const selector: Selector = { _id: { $gte, $lte } }
  const [from, to] = [parseKey(startkey), parseKey(endkey)]
  if (from.people !== to.people || !from.people !== !people.length) return selector
  const [header, time] = headers[type]!
  const [person = ''] = people
  if (['customer_id', 'supplier_id'].includes(person)) {
    selector[`${header}.${person}`] = from.people.split('-')[0]
  }
  if (from.time > 1 || to.time) {
    selector[`${header}.${time}`] = { $gte: from.time || 0, $lte: to.time || Number.MAX_SAFE_INTEGER }
  }
  return selector
}

/**
 * Answers as the server's views of that name do, without running them: a device would need minutes to build each
 * of them, and as long a wait at the first sale to a customer.
 */
export async function queryTransactions<D>(
  designDocName: string,
  viewName: string,
  range: ViewRange,
  db: LocalCopy,
): Promise<ViewRow<D>[]> {
  const { types, people } = parseName(designDocName, viewName)
  const reads = types.map((type) => db.select<Transaction>(selectorOf(type, range, people)))
  return (await Promise.all(reads))
    .flat()
    .map((doc) => ({ id: doc._id, key: keyOf(doc, people), doc: doc as D }))
    .filter((row): row is ViewRow<D> => row.key !== undefined && isInside(row.key, range))
    .sort((a, b) => compare(a.key, b.key))
}
