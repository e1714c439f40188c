import type { IDBPObjectStore } from 'idb'
import { purchaseOnCredit, saleOnCredit, type Payment } from '@/documents/trade'
import type { CopiedDocument } from './blocks'

type Mode = 'readonly' | 'readwrite'
export type CreditStore<M extends Mode = 'readonly'> = IDBPObjectStore<unknown, string[], 'credit', M>

interface Header {
  customer_id?: string
  supplier_id?: string
  pending_amount?: number
}

interface Trade extends CopiedDocument {
  sales_info?: Header
  receivings_info?: Header
  info?: Header
  payments?: Payment[]
}

const lines = ['sale_items', 'receiving_items', 'items']

const isOnCredit = (payment?: Payment) =>
  payment?.payment_type === saleOnCredit || payment?.payment_type === purchaseOnCredit

/** One odd document of an older server must not keep all others from being copied. */
const listOf = <Entry>(stored?: Entry[]): Entry[] => (Array.isArray(stored) ? stored : [])

/** Whose credit it is stands first in the key: what concerns one person lies together. */
function keyOf(doc: Trade): string | undefined {
  const bill = doc.sales_info ?? doc.receivings_info
  const isReturn = /^(sale|receiving)Return_/.test(doc._id) && listOf(doc.payments).some(isOnCredit)
  const header = bill?.pending_amount ? bill : isReturn && doc.info
  if (doc._deleted || !header) return undefined
  const { customer_id, supplier_id } = header
  return `${customer_id ? `customer_${customer_id}` : `supplier_${supplier_id}`} ${doc._id}`
}

/** A bill with open credit, or a return that lowered it: of its lines only the names. */
const shortened = (doc: CopiedDocument): object =>
  Object.fromEntries(
    Object.entries(doc).map(([field, value]) => [
      field,
      lines.includes(field)
        ? listOf(value as { name: string }[]).map((line) => ({ name: line?.name }))
        : value,
    ]),
  )

/** Follows changed documents; `stored` are those that they replace, perhaps among others. */
export function noteCredit(
  credit: CreditStore<'readwrite'>,
  changes: CopiedDocument[],
  stored: CopiedDocument[],
): Promise<unknown>[] {
  const changed = new Set(changes.map(({ _id }) => _id))
  const before = stored.flatMap((doc) => (changed.has(doc._id) && keyOf(doc)) || [])
  return [
    ...before.map((key) => credit.delete(key)),
    ...changes.flatMap((doc) => {
      const key = keyOf(doc)
      return key ? credit.put(shortened(doc), key) : []
    }),
  ]
}

/** Of one person ("customer_3"), or of all customers or suppliers ("customer_"). */
export async function readCredit(credit: CreditStore, whose: string): Promise<CopiedDocument[]> {
  const start = whose.endsWith('_') ? whose : `${whose} `
  return (await credit.getAll(IDBKeyRange.bound(start, `${start}\uffff`))) as CopiedDocument[]
}
