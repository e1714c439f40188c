import { salesServerApis, type PaymentParams } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { goFromHere } from '@/frame/navigation/navigation'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { bold, creditKinds, paymentRefusal, usualPaymentType } from '@/credit/creditRules'
import { cartUse, isAtTable } from './cartUse'
import { paidBefore } from './currentSale'
import { salesDataSvc } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'
import { keepNextAmount, orRest } from './typedFields'

declare module '@/state/rootState' {
  interface RootState {
    /** The type of payment that somebody chose: the sale's, until it ends. */
    g_paymentType?: string
  }
}

declare module './saleScreen' {
  interface SaleScreen extends Payments {}
}

export interface Payments {
  payment_type: string
  /** The chosen type cannot be paid with. */
  isNotValidPayment: boolean
  /** `value` is what Quick Pay takes, `customerHasToPay` the whole bill. */
  paymntAmt: { value: number; customerHasToPay: number }

  /** Of a gift card, its number and what is taken off it follow. */
  addPayment(
    type: string,
    amount: number | '',
    cardNumber?: string,
    cardAmount?: number,
    refNo?: string,
  ): void
  /** A newly chosen type begins with an empty amount. */
  vaildatePayment(type: string): boolean
  /** True when a discount was typed that is not on the bill yet: it is taken off before anything is paid. */
  takesTypedDiscount(): boolean
  checkPaymentAmtTendered(): void
  amtTenderedPopup(): void
  /** Resolves with false when the payment was refused. */
  callAddPaymentApi(payment: PaymentParams): Promise<boolean>
  afterPayment2CheckOut(sale: SaleState): void
  goToNextScreeen(): unknown
  /** Takes a payment back; it is named by its type. */
  deletePayment4SalesMAPP(type: string): void
  handlePayableAmt(): void
}

export const notPaid = 'This sale was closed before it was paid: the payment was not taken'

const { type: saleOnCredit, notAllowedFor } = creditKinds.sale

/** As the server wants it: a gift card is named by its number, in place of the amount. */
export const paymentOf = (
  payment_type: string,
  amount: number | '',
  cardNumber = '',
  customersLoyalityAmt?: number,
  ref_no?: string,
): PaymentParams =>
  payment_type === 'Gift Card'
    ? { payment_type, amount_tendered: cardNumber, customersLoyalityAmt }
    : { payment_type, amount_tendered: amount, ref_no }

export function payments(scope: SaleScreen): Payments {
  const go = goFromHere()

  return {
    get payment_type() {
      const wasOnCredit = !!(scope.sale.customer_isCreditAllowed && paidBefore(saleOnCredit))
      const usual = isAtTable(cartUse()) ? 'Cash' : usualPaymentType(creditKinds.sale, wasOnCredit)
      return rootState.g_paymentType ?? usual
    },
    set payment_type(type) {
      rootState.g_paymentType = type
    },
    isNotValidPayment: false,
    paymntAmt: { value: 0, customerHasToPay: 0 },

    async addPayment(payment_type, amount, cardNumber, customersLoyalityAmt, ref_no) {
      if (scope.takesTypedDiscount()) return
      const { payments = [], total = 0, amount_tendered: typed } = scope.sale
      const use = cartUse()
      const paid = Number(amount)
      const isPaid = async () => {
        if (!scope.vaildatePayment(payment_type) || !scope.validateCreditLimit(payment_type, paid))
          return false
        const refusal = paymentRefusal(creditKinds.sale, { payments, total }, payment_type, paid)
        if (refusal) {
          scope.showError({ title: 'Invalid Payment', text: refusal })
          return false
        }
        if (!paid) scope.checkPaymentAmtTendered()
        return scope.callAddPaymentApi(
          paymentOf(payment_type, amount, cardNumber, customersLoyalityAmt, ref_no),
        )
      }
      // Empty only while it is on its way: a second tap pays nothing.
      if (!(await isPaid()) && use === cartUse()) scope.sale.amount_tendered ||= typed
    },

    vaildatePayment(type) {
      scope.isNotValidPayment = !type
      if (!type) return false
      const { sale } = scope
      scope.payment_type = type
      sale.amount_tendered = ''
      if (type !== saleOnCredit) return true
      if (!sale.customer) {
        scope.isNotValidPayment = true
        scope.openCustomerSelect()
        return true
      }
      if (sale.customer_isCreditAllowed) return true
      scope.isNotValidPayment = true
      scope.showAlert({ title: bold('Message'), text: notAllowedFor(sale.customer) })
      return false
    },

    /** What was to be paid was counted without it: the new amount is asked for. */
    takesTypedDiscount() {
      if (!scope.hasTypedDiscount) return false
      if (scope.checkGlobalDisCondition()) {
        scope.applyTypedDiscount()
        showPassingNotice('The discount is taken off: please collect the new amount')
      } else scope.showError({ title: 'Discount', text: scope.globalDiscountError })
      return true
    },

    checkPaymentAmtTendered() {
      if (!scope.sale.payments_total) scope.amtTenderedPopup()
    },
    amtTenderedPopup: () =>
      void showPopup({ title: 'Please Enter Amount Tendered ', text: 'Amount not Entered' }),

    async callAddPaymentApi(payment) {
      const [bill, use, isSameCart] = [scope.serverSalesDataClone, cartUse(), salesDataSvc.sameCart()]
      const seen = scope.sale
      bill.isPaying = true
      // The guests of a table pay one by one: what is chosen from now on is for the next of them.
      const { g_paymentType: chosen } = rootState
      if (isAtTable(use)) delete rootState.g_paymentType
      const pay = async () => {
        bill.isPaying = false
        // What was tapped before may have finished the sale, or sent it.
        if (use !== cartUse() || !scope.sale.cart?.length) return notPaid
        const amount_tendered = orRest(payment.amount_tendered, seen, scope.sale)
        return scope.payIfOpen(() => salesServerApis.addPaymentApi({ ...payment, amount_tendered }))
      }
      const isPaid = await scope.changeSale(
        pay,
        keepNextAmount(() => scope.sale, scope.afterPayment2CheckOut),
      )
      if (isPaid) return true
      if (isSameCart()) rootState.g_paymentType ??= chosen
      else scope.showError({ text: notPaid })
      return false
    },

    afterPayment2CheckOut(sale) {
      scope.syncServerResult(sale)
      if (scope.sale.payments_cover_total) scope.goToNextScreeen()
    },

    goToNextScreeen: () => scope.takesTypedDiscount() || void go('app.checkOut'),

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
  }
}
