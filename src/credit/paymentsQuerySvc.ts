/*
 * Answers what is still open, with one person or with everybody, by reading bills through
 * openBills.ts and adding them up with creditByPerson. Questions about one person go through the
 * bills kept by openBillsOf, while the lists read the database anew at each call. A failed read is
 * logged and ends as an empty or missing answer.
 */
import type { Purchase, Sale } from '@/documents/trade'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import { loggerSvc } from '@/logging/loggerSvc'
import { openBills, openBillsOf, purchases, sales, type BillPeriod, type BillSide } from './openBills'
import {
  creditByPerson,
  type AllOpenCredit,
  type OpenCredit,
  type UnpaidPurchase,
  type UnpaidSale,
} from './openCredit'

async function openCreditOf<Bill extends Sale | Purchase>(
  side: BillSide<Bill>,
  personId: string,
): Promise<OpenCredit<unknown> | undefined> {
  const bills = openBillsOf(side, personId)
  try {
    // Awaited inside the `try`, so that a rejected read ends in the log. A person with nothing
    // open has no entry here, which gives `undefined` just as a failure does.
    return creditByPerson(side, await bills)[personId]
  } catch (error) {
    loggerSvc.error(error)
    return undefined
  }
}

async function allOpenCredit<Bill extends Sale | Purchase>(
  side: BillSide<Bill>,
  personId: string | undefined,
  period: BillPeriod = {},
): Promise<AllOpenCredit<never> | undefined> {
  try {
    // Without a person id openBills falls back to an empty one, which asks for the bills of
    // everybody.
    const people = creditByPerson(side, await openBills(side, personId, period))
    // Mirrors the condition in openBills: with one end missing no bill is filtered out by its
    // time, so both dates stay empty too.
    const isBound = !!period.start_date && !!period.end_date
    return {
      start_date: isBound ? getFormattedDateForReportDisplay(period.start_date) : '',
      end_date: isBound ? getFormattedDateForReportDisplay(period.end_date) : '',
      people: people as Record<string, OpenCredit<never>>,
    }
  } catch (error) {
    loggerSvc.error(error)
    return undefined
  }
}

/** What customers still owe for sales on credit, and the shop for purchases, from the device's own copy. */
export const paymentsQuerySvc = {
  /** An empty record when nothing is open. */
  getPendingPaymentsByCustomer: async (customerId: string): Promise<Partial<OpenCredit<UnpaidSale>>> =>
    ((await openCreditOf(sales, customerId)) as OpenCredit<UnpaidSale> | undefined) ?? {},

  getPendingPaymentsForSupplier: async (supplierId: string): Promise<Partial<OpenCredit<UnpaidPurchase>>> =>
    ((await openCreditOf(purchases, supplierId)) as OpenCredit<UnpaidPurchase> | undefined) ?? {},

  /** None when the copy cannot be read. A period holds only with both of its ends. */
  getAllPendingPayments: ({ customerId, ...period }: BillPeriod & { customerId?: string } = {}): Promise<
    AllOpenCredit<UnpaidSale> | undefined
  > => allOpenCredit(sales, customerId, period),

  getAllSupplierPendingPayments: ({
    supplierId,
    ...period
  }: BillPeriod & { supplierId?: string } = {}): Promise<AllOpenCredit<UnpaidPurchase> | undefined> =>
    allOpenCredit(purchases, supplierId, period),
}
