import type { Payment } from '@/documents/trade'

/** "Cash 200, Cheque 50" */
export const paymentText = (payments: readonly Payment[] = []): string =>
  payments.map(({ payment_type, payment_amount }) => `${payment_type} ${payment_amount}`).join(', ')
