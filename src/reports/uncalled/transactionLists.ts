/*
 * Lists sales, purchases and returns in two ways. The helper gives each transaction as it was
 * stored, with the total of its header; the history of sales works the amounts out again from the
 * item lines and returns them as text. Both read their bills batch by batch from the same queries
 * and collect one row for each bill.
 */
import { moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay, type DateValue } from '@/frame/writing/shopDates'
import { fullName } from '@/documents/person'
import type { StoredSaleLine } from '@/documents/trade'
import { withoutNoise } from '@/sharedRules/roundOff'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { computeUtils } from '@/sharedRules/computeUtils'
import { paymentText } from '@/sharedRules/paymentText'
import type { Bill } from '@/sharedRules/reports/bills'
import { find } from '../names'
import { purchasesOf, salesOf, type ReportParams } from '../tradeQueries'

interface TransactionQuery {
  start_date?: DateValue
  end_date?: DateValue
  docType?: string
  /** 1 for sales or purchases only, 2 for returns only. */
  type?: unknown
}

/**
 * With a prefix a sale becomes `INV7` from its `num`, while a return becomes `SR1` from its own
 * number. Without a prefix the document id is shown. `num` falls back to `number` only if it is
 * undefined.
 */
const transaction = ({ doc, header, time, number, num = number, isReturn }: Bill) => ({
  id: doc._id,
  num: header.invoicePrefix ? `${header.invoicePrefix}${isReturn ? number : num}` : doc._id,
  timestamp: time,
  total: header.total,
  status: doc.status,
})

/** A sale or purchase with the names that belong to it. */
export const saleRecvHelper = {
  /** What was sold or bought in a period, also what was rejected. */
  async getTransDetails({ docType, type, ...period }: TransactionQuery) {
    const isPurchase = docType === 'receiving'
    const only = isPurchase ? 'purchases' : 'sales'
    // Compared strictly: the text '1' is not 1 and would list everything.
    const sale_type = type === 1 ? only : type === 2 ? 'returns' : 'all'
    // With `isDetailRep` set, rejected bills are listed too; the history below turns it off and
    // does not show them.
    const params = { ...period, sale_type, isDetailRep: true }
    const rows: ReturnType<typeof transaction>[] = []
    for await (const bills of isPurchase ? purchasesOf(params) : salesOf(params))
      rows.push(...bills.map(transaction))
    return rows
  },
}

/** The sales of a period. */
export const salesHistory = {
  /** Sales and returns one by one, each with its own amounts. */
  async getResult(params: ReportParams) {
    const rows: Record<string, string>[] = []
    for await (const bills of salesOf({ ...params, isDetailRep: false })) {
      const customerOf = await find(
        'customer',
        bills.map(({ personId }) => personId),
      )
      for (const { doc, header, lines, time, number, personId, isReturn } of bills) {
        // Two pieces at 500 with 10 % discount and 10 % tax give 900 + 90 = 990, whatever total
        // the header holds.
        const figures = lines.map((line) => computeUtils.computeItem(line as StoredSaleLine))
        // A bill without lines adds up to 0.
        const sum = (field: 'quantity' | 'subTotal' | 'discountAmt' | 'tax') =>
          figures.reduce((sum, line) => sum + line[field], 0)
        rows.push({
          sale_id: `${isReturn ? 'POSR' : 'POS'} ${number}`,
          sale_date: getFormattedDateForReportDisplay(time),
          customer: fullName(customerOf(personId) ?? {}),
          employee: fullName(employeeDataSvc.getEmployeeDetailsByName(header.employee_id ?? '')),
          comment: header.comment || '',
          payment_type: paymentText(doc.payments),
          quantity: String(withoutNoise(sum('quantity'))),
          sub: moneyText(sum('subTotal')),
          discount: moneyText(sum('discountAmt')),
          tax: moneyText(sum('tax')),
          total: moneyText(sum('subTotal') + sum('tax')),
        })
      }
    }
    return rows
  },
}
