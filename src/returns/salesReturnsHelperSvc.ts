import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Selector } from '@/databases/selectors'
import type { UniqueUnit } from '@/documents/stock'
import type {
  Purchase,
  PurchaseReturn,
  Sale,
  SaleReturn,
  StoredPurchaseLine,
  StoredSaleLine,
} from '@/documents/trade'
import { shopClock } from '@/frame/writing/shopClock'
import { roundOff, withoutNoise } from '@/sharedRules/roundOff'
import { isHeldIn } from '@/sharedRules/uniqueUnits'
import { getFormattedDateForQuery, type DateValue } from '@/frame/writing/shopDates'
import { computeCart, computePurchaseCart } from '@/sales/cartComputation'

/** What earlier returns have left of a bill. Its lines hold the quantities that can still come back. */
export interface Left {
  /** All returns together never give back more than was paid. */
  refundable: number
  /** Of what was bought on credit. */
  openCredit: number
}

export type ReturnableSale = Sale & Left & { cart: ReturnType<typeof computeCart> }
export type ReturnablePurchase = Purchase & Left & { cart: ReturnType<typeof computePurchaseCart> }

const maindb = () => kassaroPouchSvc.getThisLocalPouchDB('maindb')!

type Line = StoredSaleLine | StoredPurchaseLine
type IsEqual<L> = (sold: L, returned: L) => boolean

const isSameUnit = (a: UniqueUnit, b: UniqueUnit) =>
  a.serialnumber === b.serialnumber && a.imeiNumbers?.join() === b.imeiNumbers?.join()

const isSoldLine: IsEqual<StoredSaleLine> = (sold, returned) =>
  sold.stockKey === returned.stockKey && isSameUnit(sold, returned)

const isBoughtLine: IsEqual<StoredPurchaseLine> = (bought, returned) => bought.stockKey === returned.stockKey

/** Where several lines are equal, the one of the same number gives first, and what it lacks the others. */
function takeOff<L extends Line>(lines: L[], returned: L, isEqual: IsEqual<L>): void {
  const equal = lines.filter((line) => isEqual(line, returned))
  if (!equal.length) throw new Error('Items Not Found')
  const isItself = ({ line }: L) => line === returned.line
  let rest = returned.quantity_purchased
  for (const line of equal.sort((a, b) => Number(isItself(b)) - Number(isItself(a)))) {
    const taken = Math.min(rest, line.quantity_purchased)
    line.quantity_purchased = withoutNoise(line.quantity_purchased - taken)
    rest -= taken
  }
}

/** The documents that a bill names as its returns: all of them, or what is left of it is not known. */
async function earlierReturns<R extends SaleReturn | PurchaseReturn>(type: string, mods: number[] = []) {
  const returns = await pouchQuerySvc.getBulkData<R>(`${type}_`, mods, maindb())
  return mods.map((id) => {
    if (!returns[id]) throw new Error('missing')
    return returns[id]
  })
}

function leftOf(
  info: { total: number; pending_amount: number },
  returns: (SaleReturn | PurchaseReturn)[],
): Left {
  const without = (amount: number, ...fields: ('total' | 'returnCharge' | 'creditAmt')[]) =>
    roundOff(
      returns.reduce(
        (rest, { info }) => fields.reduce((sum, field) => sum - (info[field] ?? 0), rest),
        amount,
      ),
      'none',
    )
  return {
    refundable: Math.max(without(info.total, 'total', 'returnCharge'), 0),
    openCredit: Math.max(without(info.pending_amount ?? 0, 'creditAmt'), 0),
  }
}

interface SalesQuery {
  sale_id?: number
  /** Without a sale, the day to list; today without this. */
  start_date?: DateValue
}

/** Finds what goods come back against, in the device's own copy, and tells what is left of it. */
export const salesReturnsHelperSvc = {
  /**
   * The sales of an invoice number within its series. `secondTrial`: those of the default series from before there were
   * numbers, which are known by their id.
   */
  async getSalesId(
    id: number,
    invoiceCheckpoint: number | string,
    invoiceCheckpointArray: { value?: number | string }[],
    secondTrial = false,
  ): Promise<Sale[]> {
    const series = Number(invoiceCheckpoint)
    if (series !== 1 || !secondTrial) {
      const selector: Selector = { 'sales_info.num': id, 'sales_info.invoiceCheckpoint': series }
      return pouchQuerySvc.queryDocs<Sale>(maindb(), [], selector)
    }
    const sale = await maindb().get<Sale>(`sale_${id}`)
    const end = Number(invoiceCheckpointArray[1]?.value ?? shopClock.now())
    return sale && sale.sales_info.sale_time < end ? [sale] : []
  },

  /** One sale with what earlier returns have left of it, none when it was rejected; or the sales of a day as they were. */
  async getSalesDetails({ sale_id, start_date }: SalesQuery): Promise<ReturnableSale[]> {
    if (!sale_id) return (await salesOfDay(start_date)).map((sale) => priced(sale, []))
    const sale = await maindb().get<Sale>(`sale_${sale_id}`)
    if (!sale) throw new Error('missing')
    if (sale.bRejected) return []
    const returns = await earlierReturns<SaleReturn>('saleReturn', sale.mods)
    for (const { info, items } of returns) {
      if (info.parentId !== sale.sale_id) throw new Error('Parent Sales Document Not Found')
      for (const line of items) takeOff(sale.sale_items, line, isSoldLine)
    }
    return [priced(sale, returns)]
  },

  /** As they were, without the rejected ones. */
  async getRecentPurchases(days: number): Promise<Purchase[]> {
    const range = { startkey: shopClock.now() - days * 86_400_000, endkey: shopClock.now() }
    const rows = await pouchQuerySvc.queryDocsByViewName<Purchase>(
      'all_receivings_info',
      'all_recv_time',
      range,
      maindb(),
    )
    return rows.map(({ doc }) => doc).filter(({ bRejected }) => !bRejected)
  },

  async getPurchaseDetails(id: number): Promise<ReturnablePurchase[]> {
    const purchase = await maindb().get<Purchase>(`receiving_${id}`)
    if (!purchase) throw new Error('missing')
    if (purchase.bRejected) throw new Error('Rejected')
    const returns = await earlierReturns<PurchaseReturn>('receivingReturn', purchase.mods)
    const { receiving_items: lines, receivings_info: info } = purchase
    const returned = returns.flatMap(({ items }) => items)
    for (const line of returned) takeOff(lines, line, isBoughtLine)
    const goneUnits = returned.flatMap(({ uniqueDetails = [] }) => uniqueDetails)
    for (const line of lines)
      line.uniqueDetails = line.uniqueDetails?.filter((unit) => !isHeldIn(unit, goneUnits))
    const cart = computePurchaseCart(lines, 'none', info.discount)
    return [{ ...purchase, ...leftOf(info, returns), cart }]
  },
}

function salesOfDay(date: DateValue): Promise<Sale[]> {
  const $gte = getFormattedDateForQuery(date, -1, true) as number
  const $lte = getFormattedDateForQuery(date, 1, true) as number
  return pouchQuerySvc.queryDocs<Sale>(maindb(), [], {
    'sales_info.sale_time': { $gte, $lte },
    // Suspended sales and kitchen tickets have a time, too.
    _id: { $gt: 'sale_', $lt: 'sale_z' },
  })
}

const priced = (sale: Sale, returns: SaleReturn[]): ReturnableSale => ({
  ...sale,
  ...leftOf(sale.sales_info, returns),
  cart: computeCart(sale.sale_items, sale.sales_info.round_off_method),
})
