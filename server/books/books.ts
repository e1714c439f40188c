import type { RateTable, TaxAmounts } from '@/sharedRules/computeUtils'
import { money, roundOff } from '@/sharedRules/roundOff'
import type { Doc } from '../storage/store'
import type { Payment, SaleHeader } from '@/documents/trade'
import { byNames } from '@/sharedRules/named'

/**
 * The documents that a change needs, by their ids. The functions of this folder change them as each kind of trade
 * does; whoever calls then writes `changes()`, all at once.
 */
export class Books {
  private readonly documents: Map<string, Doc>
  private readonly changed = new Set<string>()

  constructor(docs: Doc[] = []) {
    this.documents = new Map(docs.map((doc) => [doc._id, doc]))
  }

  /** For reading only. */
  get<T extends Doc>(id: string): T {
    const doc = this.documents.get(id)
    if (!doc) throw new Error(`${id} is not in the books`)
    return doc as T
  }

  has = (id: string): boolean => this.documents.has(id)

  /** What the unit is called; items without one name the id 0. */
  unitName(id: number): string {
    return (this.documents.get(`unit_${id}`) as { name?: string } | undefined)?.name ?? ''
  }

  edit<T extends Doc>(id: string): T {
    this.changed.add(id)
    return this.get<T>(id)
  }

  add<Docs extends Doc[]>(...docs: Docs): void {
    for (const doc of docs) {
      this.documents.set(doc._id, doc)
      this.changed.add(doc._id)
    }
  }

  ofType<T extends Doc>(type: string): T[] {
    return [...this.documents.values()].filter(({ _id }) => _id.startsWith(`${type}_`)) as T[]
  }

  /** What was added or edited since the last call. */
  changes(): Doc[] {
    const docs = [...this.changed].map((id) => this.get(id))
    this.changed.clear()
    return docs
  }
}

export interface Seller {
  /** Login name. */
  name: string
  displayName: string
}

interface LineFigures {
  quantity: number
  subTotal: number
  total: number
  tax: number
  taxes: TaxAmounts
}

const sumOf = <T>(list: T[], valueOf: (entry: T) => number) =>
  list.reduce((sum, entry) => sum + valueOf(entry), 0)

const withMoney = (amounts: TaxAmounts): TaxAmounts =>
  Object.fromEntries(Object.entries(amounts).map(([name, amount]) => [name, money(amount)]))

/** What the headers of all kinds of trade store alike. */
export function headerSums(lines: LineFigures[], rates: RateTable) {
  const taxes: TaxAmounts = byNames()
  for (const line of lines) {
    for (const [name, amount] of Object.entries(line.taxes)) taxes[name] = (taxes[name] ?? 0) + amount
  }
  const taxDetailed = Object.entries(rates).map(([rate, row]) => [
    rate,
    { taxable: money(row.subTotal), total: money(row.total), taxes: withMoney(row.taxes) },
  ])
  return {
    quantity: sumOf(lines, (line) => line.quantity),
    subtotal: money(sumOf(lines, (line) => line.subTotal)),
    taxes: withMoney({ ...taxes, Total: sumOf(lines, (line) => line.tax) }),
    taxDetailed: Object.fromEntries(taxDetailed) as SaleHeader['taxDetailed'],
  }
}

/** How a shop's bills are rounded. */
export interface Rounding {
  method: string
  /** What "none" keeps; two at most, because payments are compared at two. */
  digits?: number
}

export const totalOf = (lines: { total: number }[], { method, digits }: Rounding) =>
  roundOff(
    sumOf(lines, (line) => line.total),
    method,
    Math.min(digits ?? 2, 2),
  )

export { sumOf }

export const paidBy = (payments: Payment[], type: string) =>
  sumOf(
    payments.filter((payment) => payment.payment_type === type),
    (payment) => payment.payment_amount,
  )
