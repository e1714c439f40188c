/*
 * Puts receivables and payables behind one shape, so that a screen handed a side can read bills,
 * show headings and send a payment without asking which one it has. The readers come from
 * paymentsQuerySvc and the payment calls from paymentsServerApis; billFacts then evens out the two
 * bill layouts for lists and sums.
 */
import { paymentsServerApis } from '@/api/paymentsServerApis'
import type { BillPeriod } from './openBills'
import type { AllOpenCredit, OpenCredit, UnpaidPurchase, UnpaidSale } from './openCredit'
import { paymentsQuerySvc } from './paymentsQuerySvc'

export type CreditBill = UnpaidSale | UnpaidPurchase

/** What customers owe the shop and what it owes its suppliers differ in this alone. */
export interface CreditSide {
  title: 'Customer' | 'Supplier'
  who: 'customer' | 'supplier'
  transaction: string
  header: readonly [time: string, total: string, open: string]
  openCredit(personId: string): Promise<Partial<OpenCredit<CreditBill>>>
  /** Of everybody; a period holds only with both of its ends. */
  allOpenCredit(period?: BillPeriod): Promise<AllOpenCredit<CreditBill> | undefined>
  pay: typeof paymentsServerApis.completeCustomerCreditPaymentApi
}

/**
 * The readers are taken off paymentsQuerySvc and called as members of a side. They are arrow
 * functions without `this`, so they keep working; one written with `this` would get the side
 * instead.
 */
export const viewElements = {
  customer: {
    title: 'Customer',
    who: 'customer',
    transaction: 'Sales',
    header: ['Sales Date', 'Sales Amount', 'Pending Amount'],
    openCredit: paymentsQuerySvc.getPendingPaymentsByCustomer,
    allOpenCredit: paymentsQuerySvc.getAllPendingPayments,
    pay: paymentsServerApis.completeCustomerCreditPaymentApi,
  },
  supplier: {
    title: 'Supplier',
    who: 'supplier',
    transaction: 'Purchase',
    header: ['Purchase Date', 'Purchase Amount', 'Pending Amount'],
    openCredit: paymentsQuerySvc.getPendingPaymentsForSupplier,
    allOpenCredit: paymentsQuerySvc.getAllSupplierPendingPayments,
    pay: paymentsServerApis.completeSupplierCreditPaymentApi,
  },
} satisfies Record<string, CreditSide>

/** What the lists show of a bill. */
export function billFacts(bill: CreditBill) {
  // The number field alone decides the kind here: a sale has `sale_id`, and whatever lacks it is
  // read as a purchase.
  if ('sale_id' in bill) {
    const { sale_time: time, total, pending_amount: open } = bill.sales_info
    return { time, total, open }
  }
  const { receiving_time: time, total, pending_amount: open } = bill.receivings_info
  return { time, total, open }
}
