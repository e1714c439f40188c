/*
 * Lays out the receipt for a payment on open credit, from the stored payment and the shop's
 * settings. It has no goods, so heads and lines stay empty and the sums carry the content.
 */
import { fullName } from '@/documents/person'
import { receiptAmount, receiptMoney, type ReceiptContent } from '@/receipts/receiptContent'
import type { PrintedCreditPayment } from '@/receipts/records'
import { rootState } from '@/state/rootState'

/** What somebody gets who paid what was open. */
export function creditReceipt(payment: PrintedCreditPayment): ReceiptContent {
  // Before the settings are loaded, the shop's details are simply left blank.
  const { ownersInfo, returnPolicy } = rootState.ConfigurationsData ?? {}
  const { customer, supplier, payments, balanceCredit, paidAmount, currentCreditAmt } = payment
  // Each type of payment is shown as a deduction: 100 open and 30 paid in cash reads 100, 30, -30
  // and 70.
  return {
    company: `company: ${ownersInfo?.company ?? ''}`,
    shop: [ownersInfo?.address, ownersInfo?.phone, ownersInfo?.email],
    time: payment.transaction_time,
    facts: [
      [
        [customer ? 'Customer' : 'Supplier', fullName(customer ?? supplier ?? {})],
        ['Payment Id:', payment.paymentId],
        ['Employee:', payment.employee],
      ],
    ],
    heads: [],
    lines: [],
    sums: [
      { label: 'Previous Credit Amount:', value: receiptAmount(balanceCredit) },
      { label: 'Amount Paid:', value: receiptMoney(paidAmount) },
      ...Object.entries(payments).map(([label, amount]) => ({ label, value: receiptMoney(-amount) })),
      { label: 'Current Credit Amount:', value: receiptMoney(currentCreditAmt), isTotal: true },
    ],
    policy: returnPolicy?.policyMessage,
    comments: [payment.comment],
  }
}
