import { salesServerApis, type PaymentParams } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { go } from '@/frame/navigation'
import { rootState } from '@/state/rootState'
import type { SaleScreen } from './saleScreen'

declare module '@/state/rootState' {
  interface RootState {
    /** The type of payment that was chosen last, while a sale is being paid. */
    g_paymentType?: string
  }
}

declare module './saleScreen' {
  interface SaleScreen extends Payments {}
}

export interface Payments {
  payment_type: string
  /** `value` is what Quick Pay takes, `customerHasToPay` the whole bill. */
  paymntAmt: { value: number; customerHasToPay: number }

  addPayment(type: string, amount: number | ''): void
  callAddPaymentApi(payment: PaymentParams): void
  afterPayment2CheckOut(sale: SaleState): void
  goToNextScreeen(): void
  /** Takes a payment back; it is named by its type. */
  deletePayment4SalesMAPP(type: string): void
  handlePayableAmt(): void
}

export const payments = (scope: SaleScreen): Payments => ({
  payment_type:
    rootState.g_paymentType ?? rootState.ConfigurationsData?.defaultPaymantTerms?.defaultPayTerm ?? 'Cash',
  paymntAmt: { value: 0, customerHasToPay: 0 },

  addPayment(payment_type, amount_tendered) {
    scope.callAddPaymentApi({ payment_type, amount_tendered })
  },

  callAddPaymentApi(payment) {
    void scope.changeSale(() => salesServerApis.addPaymentApi(payment), scope.afterPayment2CheckOut)
  },

  afterPayment2CheckOut(sale) {
    scope.syncServerResult(sale)
    if (scope.sale.payments_cover_total) scope.goToNextScreeen()
  },

  goToNextScreeen: () => void go('app.checkOut'),

  deletePayment4SalesMAPP(payment_id) {
    void scope.changeSale(
      () => salesServerApis.deletePayment4SalesApi({ payment_id }),
      (sale) => {
        scope.syncServerResult(sale)
        void go('app.payment')
      },
    )
  },

  handlePayableAmt() {
    const { cart, total = 0 } = scope.sale
    scope.paymntAmt.customerHasToPay = cart?.length ? total : 0
  },
})
