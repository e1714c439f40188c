import type { Payment } from '@/documents/trade'
import { endpoint, restClient } from './restClient'

export interface CreditPaymentRequest {
  /** Whose bills they are: a customer's or a supplier's. */
  customerId?: string
  supplierId?: string
  /** Payment type to amount. */
  payments: Record<string, number>
  /** These payments as rows, which have their reference numbers. */
  paymentsView: Payment[]
  /** The bills that are paid. */
  pendingTransactions: readonly object[]
  comment: string
  print_after_sale: boolean
}

interface MadeCreditPayment {
  employee: string
  // Not every server tells them
  paymentId?: number
  transaction_time?: string
}

/** With `error` the server refused. */
export type CreditPaymentReply = (MadeCreditPayment & { error?: undefined }) | { error: string }

/** The bills beside it change as soon as they are paid. */
const paid = ({ customerId, supplierId, payments }: CreditPaymentRequest, form: string) => [
  form,
  customerId,
  supplierId,
  payments,
]

/** What customers and the shop pay later than the goods. */
export const paymentsServerApis = restClient('text', {
  completeCustomerCreditPaymentApi: endpoint<CreditPaymentRequest, CreditPaymentReply>(
    'POST',
    'sales/makeCustomerCreditPayment',
    { once: paid, named: 'The payment' },
  ),
  completeSupplierCreditPaymentApi: endpoint<CreditPaymentRequest, CreditPaymentReply>(
    'POST',
    'receivings/makeCreditPaymentForSupplierApi',
    { once: paid, named: 'The payment' },
  ),
})
