import type { Item } from '@/documents/item'
import type { Person } from '@/documents/person'
import type {
  Payment,
  Purchase,
  PurchaseDiscount,
  PurchaseReturn,
  Sale,
  SaleReturn,
  StoredPurchaseLine,
  StoredSaleLine,
} from '@/documents/trade'
import { computeUtils, type RateTable } from '../computeUtils'
import { roundOff } from '../roundOff'
import { addTaxes } from '../taxSums'

export type Trade = Sale | SaleReturn | Purchase | PurchaseReturn
export type BillLine = StoredSaleLine | StoredPurchaseLine

/** Sales and purchases mean different things by these. */
type Different = 'type' | 'discount'
type Fields<Header> = Partial<Omit<Header, Different>>

/** No bill has all of it, and older servers left things out. */
export type BillHeader = Fields<Sale['sales_info']> &
  Fields<Purchase['receivings_info']> &
  Fields<SaleReturn['info']> & { discount?: number | PurchaseDiscount }

/** A sale, a purchase, or a return of one, read alike. */
export interface Bill {
  doc: Trade
  header: BillHeader
  lines: readonly BillLine[]
  payments: readonly Payment[]
  time?: number
  /** Of the document. */
  number: number
  /** Of a sale, in its series. */
  num?: number
  /** The customer, or the supplier; "" for who walks in. */
  personId: string
  isPurchase: boolean
  isReturn: boolean
  /** Returns take their amounts back, but alone they are told as they are. What was rejected does not count. */
  sign: 1 | -1 | 0
}

/** Older servers may have left a list out or empty: what else is known of the bill still counts. */
export const listed = <Entry>(list: readonly Entry[] | undefined) =>
  Array.isArray(list) ? (list as Entry[]) : []

export function billOf(doc: Trade, areReturnsAlone = false): Bill {
  const { sales_info, sale_items, sale_id } = doc as Partial<Sale>
  const { receivings_info, receiving_items, receiving_id } = doc as Partial<Purchase>
  const { info, items, id } = doc as Partial<SaleReturn>
  const header: BillHeader = sales_info ?? receivings_info ?? info!
  const isPurchase = doc._id.startsWith('receiving')
  const isReturn = header === info
  return {
    doc,
    header,
    isPurchase,
    isReturn,
    lines: listed<BillLine>(sale_items ?? receiving_items ?? items),
    payments: listed(doc.payments),
    time: header.sale_time ?? header.receiving_time ?? header.time,
    number: (sale_id ?? receiving_id ?? id)!,
    num: sales_info?.num,
    personId: (isPurchase ? header.supplier_id : header.customer_id) || '',
    sign: doc.bRejected ? 0 : isReturn && !areReturnsAlone ? -1 : 1,
  }
}

/** What customers paid in a period on the credit of these sales, as old as they may be. */
export const laterPayments = (sales: readonly Sale[], from: number, to: number): Payment[] =>
  sales
    .filter(({ bRejected }) => !bRejected)
    .flatMap(({ payments }) => payments)
    .filter(({ date }) => date && from <= Date.parse(date) && Date.parse(date) <= to)

/** What bills name only by an id. */
export type Known = Partial<Pick<Item['info'], 'name' | 'hsn' | 'category'> & Person>
export type Register = 'item' | 'customer' | 'supplier' | 'employee'

/** Where a report comes from: a till reads its copies, the server its documents. */
export interface ReportSource {
  /** In parts, by time. */
  bills: AsyncIterable<readonly Bill[]>
  /** Paid in the same period on older credit. */
  laterPayments(): Promise<Payment[]>
  /** Looks up all at once, also what is deleted by now. */
  find(
    register: Register,
    ids: Iterable<string | number>,
  ): Promise<(id: string | number) => Known | undefined>
  /** As the shop writes it; "" where there is none. */
  dayOf(time?: number): string
  rounded: Rounded
  /** Of bills that have none of their own. */
  prefixes?: { prefix: string; sReturnPrefix: string }
  /** Between first and last name, in summaries. */
  nameGap: '' | ' '
}

/** To the decimals that the shop shows. */
export type Rounded = (value: number) => number

export const roundedBy =
  (decimalDigits?: number | string): Rounded =>
  (value) =>
    roundOff(value, 'none', decimalDigits)

export function addTo<Sums extends object>(sums: Sums, amounts: Partial<Sums>, sign = 1): Sums {
  const all = sums as Record<string, number>
  for (const name in amounts) all[name] = (all[name] ?? 0) + (amounts[name] as number) * sign
  return sums
}

export const taxNames = ['CGST', 'SGST', 'IGST', 'CESS'] as const

export const noTaxes = (): Record<string, number> => ({ CGST: 0, SGST: 0, IGST: 0, CESS: 0 })

/** Of one line, unrounded. They are also added to the rates. */
export function figuresOf(line: BillLine, { isPurchase, header }: Bill, rates?: RateTable) {
  if (isPurchase) {
    const discount = header.discount as PurchaseDiscount | undefined
    const figures = computeUtils.computePurItem(line as StoredPurchaseLine, discount, rates)
    const { quantity, subTotal: subtotal, tax } = figures
    // What was bought has earned nothing yet.
    return { quantity, subtotal, charges: 0, tax, total: subtotal + tax, cost: 0, profit: 0, count: 1 }
  }
  const figures = computeUtils.computeItem(line as StoredSaleLine, 1, rates)
  const { quantity, subTotal: subtotal, chargesAmt: charges, tax, total, cost, profit } = figures
  return { quantity, subtotal, charges, tax, total, cost, profit, count: 1 }
}
type LineFigures = ReturnType<typeof figuresOf>

/** Taxes on charges are in the taxes of the same name, as on the receipt: together they are the whole tax. */
export function addTaxesOf(
  line: BillLine,
  { subtotal, charges }: LineFigures,
  sums: Record<string, number>,
  sign = 1,
): void {
  addTaxes(sums, line.itemTaxList, (subtotal - charges) * sign)
  if (charges) addTaxes(sums, (line as StoredSaleLine).chargesTaxList, charges * sign)
}

/**
 * What was paid is what counts: the total that stands on the bill, which has two decimals at most, however many the shop
 * shows by now. Returns are not rounded again: all those of one bill together are worth no more than it.
 */
export const totalOf = ({ isReturn, header }: Bill, sum = 0): number =>
  roundOff(Number(header.total ?? sum), isReturn ? 'none' : header.round_off_method)

/** A bill counts as it was paid: rounded as a whole, by its own method. */
export function amountsOf(
  bill: Bill,
  rounded: Rounded,
  lines = bill.lines.map((line) => figuresOf(line, bill)),
) {
  const sum = (name: keyof LineFigures) => lines.reduce((sum, line) => sum + line[name], 0)
  const [subtotal, tax, cost] = [sum('subtotal'), sum('tax'), sum('cost')]
  return {
    quantity: sum('quantity'),
    subtotal: rounded(subtotal),
    tax: rounded(tax),
    total: totalOf(bill, subtotal + tax),
    cost: rounded(cost),
    profit: bill.isPurchase ? 0 : rounded(rounded(subtotal) - rounded(cost)),
  }
}
