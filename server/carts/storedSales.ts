import type { SaleState } from '@/documents/openSale'
import type { Customer } from '@/documents/person'
import type { Sale } from '@/documents/trade'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import type { OpenSale } from './openSale'
import { readBooks } from './readBooks'
import { receiptFields } from './receiptFields'
import { withItemData } from './saleLines'
import { currentTerms, saleState, termsOfDay } from './saleState'

/** A stored sale as an open one, with the payments that it was made with. */
export async function reopened(shop: Shop, sale: Sale): Promise<OpenSale> {
  const { sales_info: info, sale_items } = sale
  const books = await readBooks(
    shop,
    sale_items.map(({ item_id }) => item_id),
  )
  return {
    lines: sale_items.map((line) => withItemData(books, line)),
    payments: sale.payments.filter(({ date }) => !date),
    customer_id: info.customer_id,
    employee: { name: info.employee_id, displayName: info.employee },
    spotDiscount: info.globalDiscountInfo.percent,
    spotAmount: info.globalDiscountInfo.bPercent === false ? info.globalDiscountInfo.amt : undefined,
    bLocalTax: !info.interState,
    mode: 'sale',
    sales_invoice_number_enabled: false,
    invoice_number: info.invoice_number,
    prescriptionDetails: info.prescriptionDetails,
    wcInfo: info.wcInfo,
    comment: info.comment,
    cheQueNo: info.checkNo,
    state_name: info.state_name,
    shippingDetails: info.shippingDetails,
  }
}

/** A stored sale as tills show and print it, with the figures of its own day. */
export async function receiptOf(shop: Shop, sale: Sale): Promise<SaleState> {
  const { sale_id, sales_info } = sale
  const { customer_id, customer, GSTIN, sale_time } = sales_info
  const { tableNo, order_no } = sales_info
  const terms = {
    ...termsOfDay(currentTerms(shop.appType, await readSettings(shop)), sales_info),
    customer: customer_id ? await shop.maindb.get<Customer>(`customer_${customer_id}`) : undefined,
  }
  const state = saleState(await reopened(shop, sale), terms)
  return {
    ...state,
    ...receiptFields(sale_id, sale_time, terms),
    tableNo,
    order_no,
    comments: sales_info.comment,
    globalDiscountInfo: { ...state.globalDiscountInfo, discountMethod: terms.discountMethod },
    // The register may tell another name by now, or none.
    customer: customer_id ? customer : undefined,
    customerGSTIN: customer_id ? GSTIN : undefined,
    bRejected: sale.bRejected || undefined,
  }
}

/** What later events count on: a return on its parent's lines, a payment on the bill's total. */
export function checkNoHistory({
  bRejected,
  mods,
  payments,
}: Pick<Sale, 'bRejected' | 'mods' | 'payments'>): void {
  if (bRejected) throw new Refusal('This bill is rejected')
  if (mods.length) throw new Refusal('This bill has returns: it stays as it is')
  if (payments.some(({ date }) => date)) throw new Refusal('This bill has later payments: it stays as it is')
}
