import { receivingsServerApis } from '@/api/receivingsServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import type { Person } from '@/documents/person'
import type { UniqueUnit } from '@/documents/stock'
import {
  purchaseOnCredit,
  saleOnCredit,
  type Payment,
  type Purchase,
  type Sale,
  type StoredPurchaseLine,
  type StoredSaleLine,
} from '@/documents/trade'
import { itemDataSvc } from '@/items/itemDataSvc'
import { money } from '@/sharedRules/roundOff'
import { customerDataSvc } from '@/people/customerDataSvc'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import { computeCart, computePurchaseCart, type Computed } from '@/sales/cartComputation'
import { computeUtils, type TaxAmounts } from '@/sharedRules/computeUtils'
import { taxesOfPurchase, taxesOfSale } from '@/sharedRules/taxSums'
import { salesReturnsHelperSvc, type Left, type ReturnableSale } from './salesReturnsHelperSvc'

type Line = StoredSaleLine | StoredPurchaseLine

/** A line that can come back, or does. */
export type ReturnLine<L extends Line = Line> = Computed<L> & {
  /** What the shop keeps of its value, as it was typed: an amount, or a percent of whatever comes back. */
  return_charges_amt?: number
  return_charges_percent?: number
  /** A bought line can hold many units with numbers of their own, a sold one is its own. */
  uniqueDetails?: UniqueUnit[]
}

/** Of which variant and batch it was, as far as these are still in the books. */
export const stockLineOf = ({ item_id, stockKey }: Line) =>
  itemDataSvc.getBatchesByItemId(item_id)?.batches.find((stock) => stock.stockKey === stockKey)

type SaleInfo = Sale['sales_info']
type PurchaseInfo = Purchase['receivings_info']

/** The bill that goods come back against; its lines hold what is left of them. */
export interface ReturnParent<L extends Line = Line, Info = SaleInfo | PurchaseInfo> extends Left {
  id: number
  time: number
  /** Customer or supplier, also one who has left the register. */
  person: string
  personId: string
  payments: Payment[]
  info: Info
  lines: ReturnLine<L>[]
  /** Of a sale: what these lines come to. */
  cart?: ReturnableSale['cart']
}

export interface ReturnTotals extends ReturnType<typeof computePurchaseCart> {
  /** The bill's discount, as far as it falls on these lines. */
  globalDiscountInfo: SaleState['globalDiscountInfo']
}

export interface InvoiceSeries {
  value?: number | string
  prefix?: string
}

/** A bill to choose, with the number and the series under which it is found. */
export interface RecentBill {
  number: number
  series: number
  name: string
  time: number
  person: string
  total: number
}

/** What goods that come back and goods that go back differ in. */
export interface ReturnKind<L extends Line = Line, Info = SaleInfo | PurchaseInfo> {
  title: string
  receiptTitle: string
  /** In messages. */
  word: string
  traded: string
  who: string
  isPurchase: boolean
  /** Of what is left of a line, and of its price. */
  quantityLabel: string
  priceLabel: string
  onCredit: string
  /** Those that are asked for most, the newest first. */
  recentTitle: string
  recent(): Promise<RecentBill[]>
  /** None when there is no such bill, or when it was rejected. */
  find(id: number, series: number, allSeries: InvoiceSeries[]): Promise<ReturnParent<L, Info> | undefined>
  personById(id: string): Person | undefined
  priceOf(line: ReturnLine<L>): number
  /** Of one line, with its share of the bill's discount; not rounded. */
  figuresOf(line: ReturnLine<L>, info: Info): { subTotal: number; total: number; taxes: TaxAmounts }
  totals(lines: ReturnLine<L>[], info: Info): ReturnTotals
  taxes(lines: ReturnLine<L>[], info: Info): TaxAmounts
  /** What the request names besides. */
  ownFields(info: Info, personId: string): object
  complete(request: object): Promise<unknown>
}

interface StoredHeader {
  num: number
  invoicePrefix?: string
  invoiceCheckpoint?: number
  total: number
}

const recentBill = (
  { num: number, invoicePrefix = '', invoiceCheckpoint: series = 1, total }: StoredHeader,
  time: number,
  person: string,
): RecentBill => ({ number, series, name: `${invoicePrefix}${number}`, time, person, total })

/** Tills note the minute only. */
const newestFirst = (bills: RecentBill[]) => bills.sort((a, b) => b.time - a.time || b.number - a.number)

/** Most of what comes back on the same day is a mistake at the till. */
async function salesOfToday() {
  const sales = (await salesReturnsHelperSvc.getSalesDetails({})).filter(({ bRejected }) => !bRejected)
  return newestFirst(
    sales.map(({ sales_info }) => recentBill(sales_info, sales_info.sale_time, buyerOf(sales_info))),
  )
}

const buyerOf = ({ customer, wcInfo }: SaleInfo) => customer || wcInfo?.name || ''

/** The sale of an invoice number; in the default series also one from before there were numbers. */
async function findSale(id: number, series: number, allSeries: InvoiceSeries[]) {
  const { getSalesId, getSalesDetails } = salesReturnsHelperSvc
  const numbered = await getSalesId(id, series, allSeries)
  const [found] = numbered.length || series !== 1 ? numbered : await getSalesId(id, series, allSeries, true)
  const [sale] = found ? await getSalesDetails({ sale_id: found.sale_id }) : []
  if (!sale) return undefined
  const { sale_id, sales_info: info, sale_items: lines, payments, refundable, openCredit, cart } = sale
  const { customer_id: personId, sale_time: time } = info
  const person = buyerOf(info)
  return { id: sale_id, time, person, personId, payments, info, lines, refundable, openCredit, cart }
}

async function recentPurchases() {
  const purchases = await salesReturnsHelperSvc.getRecentPurchases(30)
  return newestFirst(
    purchases.map(({ receiving_id, receivings_info: info }) => ({
      ...recentBill(info, info.receiving_time, info.supplier),
      number: receiving_id,
    })),
  )
}

async function findPurchase(id: number) {
  const [purchase] = await salesReturnsHelperSvc.getPurchaseDetails(id)
  if (!purchase) return undefined
  const { receiving_id, receivings_info: info, receiving_items: lines, status, ...rest } = purchase
  const [, personId = ''] = Object.keys(status.suppliers ?? {})[0]?.split('_') ?? []
  const { payments, refundable, openCredit } = rest
  const { supplier: person, receiving_time: time } = info
  return { id: receiving_id, time, person, personId, payments, info, lines, refundable, openCredit }
}

const ofCustomers: ReturnKind<StoredSaleLine, SaleInfo> = {
  title: 'Sales Returns',
  receiptTitle: 'Sales Return',
  word: 'sales',
  traded: 'sold',
  who: 'Customer',
  onCredit: saleOnCredit,
  isPurchase: false,
  quantityLabel: 'Sold quantiy:',
  priceLabel: 'Selling price:',
  recentTitle: "Today's sales",
  recent: salesOfToday,
  find: findSale,
  personById: customerDataSvc.getCustomerById,
  priceOf: ({ sellingPrice }) => sellingPrice,
  figuresOf: (line) => computeUtils.computeItem(line),

  /**
   * Gives back what was paid: each line with its share of the discount on the whole bill. The lines themselves show
   * what they cost before that discount, so what was paid is worked out on copies.
   */
  totals(lines, { round_off_method, globalDiscountInfo }) {
    const undiscounted = computeCart(lines, 'none', 0)
    const copies = lines.map((line) => ({ ...line }))
    const discounted = computeCart(copies, 'none')
    const totals = computeCart(copies, round_off_method)
    const { percent = 0, discountMethod, bPercent } = globalDiscountInfo ?? {}
    const base = discountMethod === 'onTaxable' ? 'subTotal' : 'total'
    const amt = percent ? money(undiscounted[base] - discounted[base]) : 0
    return { ...totals, discount: 0, globalDiscountInfo: { percent, amt, discountMethod, bPercent } }
  },
  taxes: taxesOfSale,
  ownFields: ({ globalDiscountInfo }, customer_id) => ({ customer_id, globalDiscountInfo }),
  complete: salesServerApis.completeReturn,
}

const toSuppliers: ReturnKind<StoredPurchaseLine, PurchaseInfo> = {
  title: 'Purchase Returns',
  receiptTitle: 'Purchase Return',
  word: 'Purchase',
  traded: 'purchased',
  who: 'Supplier',
  onCredit: purchaseOnCredit,
  isPurchase: true,
  quantityLabel: 'Purchased quantity:',
  priceLabel: 'Purchase price:',
  recentTitle: 'Purchases of the last 30 days',
  recent: recentPurchases,
  find: findPurchase,
  personById: supplierDataSvc.getSupplierById,
  priceOf: ({ purchasePrice }) => purchasePrice,
  figuresOf: (line, { discount }) => computeUtils.computePurItem(line, discount),
  totals(lines, { discount }) {
    const undiscounted = computePurchaseCart(lines, 'none')
    const totals = computePurchaseCart(lines, 'none', discount)
    const { percent = 0, method } = discount ?? {}
    const base = method === 'onTaxable' ? 'subTotal' : 'total'
    const amt = money(undiscounted[base] - totals[base])
    return { ...totals, globalDiscountInfo: { percent, amt } }
  },
  taxes: (lines, { discount }) => taxesOfPurchase(lines, discount),
  ownFields: ({ discount }, supplier_id) => ({ supplier_id, discount }),
  complete: receivingsServerApis.completeReturn,
}

/** Each kind is only given what it has found itself. */
export const returnKinds = { sales: ofCustomers, purchase: toSuppliers } as unknown as Record<
  'sales' | 'purchase',
  ReturnKind
>
