/*
 * Builds the part of the purchase screen that deals with supplier, credit and payments. Its
 * methods share scope.purchase, and the requests that pay, take a payment back or take the
 * supplier off run through scope.changePurchase. A payment first passes the check of its type,
 * then the credit limit, then the general refusals, and only then is it sent. The chosen type is
 * kept in rootState rather than here, so it outlasts this object.
 */
import { receivingsServerApis } from '@/api/receivingsServerApis'
import { supplierServerApis } from '@/api/supplierServerApis'
import { showPopup } from '@/frame/dialogs/popups'
import { bold, creditLimitRefusal, creditKinds, paymentRefusal, usualPaymentType } from '@/credit/creditRules'
import { paymentsQuerySvc } from '@/credit/paymentsQuerySvc'
import { keepNextAmount, orRest } from '@/sales/typedFields'
import { isOnCredit } from '@/sharedRules/debts'
import { rootState } from '@/state/rootState'
import type { PurchaseScreen } from './purchaseScreen'
import { pickSupplierOfPurchase } from './supplierPick'

declare module '@/state/rootState' {
  interface RootState {
    /** The type of payment that somebody chose: the purchase's, until it ends. */
    g_purchasePaymentType?: string
  }
}

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchasePayments {}
}

/** From whom the shop buys, and what is paid. */
export interface PurchasePayments {
  payment_type: string
  /** What is owed to the supplier already. */
  creditUsedAmount: number

  openSupplierSelect(): void
  /** For callers to come: takes the supplier off the purchase. */
  removeSupplier(): void
  isPurchaseOnCredit(): boolean
  getPendingPaymentsForSupplier(supplierId: string): Promise<void>

  /** A newly chosen type begins with an empty amount. */
  vaildatePayment(type: string): boolean
  validateCreditLimit(paymentType: string, amount: number): boolean
  addPayment(type: string, amount: number | '', refNo?: string): void
  /** Takes a payment back; it is named by its type. */
  deletePayment4Receivings(type: string): void
}

const side = creditKinds.purchase

export const purchasePayments = (scope: PurchaseScreen): PurchasePayments => ({
  // Somebody's own choice comes first. Without one the usual type depends on whether the supplier
  // may buy on credit and editRecvCredit holds an amount; 0 counts as none.
  get payment_type() {
    const wasOnCredit = !!(scope.purchase.supplier_isCreditAllowed && rootState.editRecvCredit)
    return rootState.g_purchasePaymentType ?? usualPaymentType(side, wasOnCredit)
  },
  set payment_type(type) {
    rootState.g_purchasePaymentType = type
  },
  creditUsedAmount: 0,

  openSupplierSelect: () => pickSupplierOfPurchase(scope),

  // A purchase with a payment on credit must keep its supplier, so that case ends with an alert.
  // Otherwise the purchase is read anew after the supplier is off, and that reply is what
  // changePurchase receives.
  removeSupplier() {
    if (scope.isPurchaseOnCredit()) return scope.showAlert({ title: bold('Message'), text: side.staysOn })
    void scope.changePurchase(async () => {
      await supplierServerApis.addSupplier2RecApi({ supplier_id: null })
      return receivingsServerApis.getReceivingsApi()
    })
  },

  isPurchaseOnCredit: () => isOnCredit(scope.purchase.payments, side.type),

  async getPendingPaymentsForSupplier(supplierId) {
    const { pendingAmount = 0 } = await paymentsQuerySvc.getPendingPaymentsForSupplier(supplierId)
    // Another supplier may have been chosen while the answer was on its way; a late answer must
    // not overwrite the newer one's debt.
    if (scope.purchase.supplier_id !== supplierId) return
    // What this purchase itself put on credit is not held against it twice: with 500 pending and
    // 200 in editRecvCredit, 300 counts as used.
    scope.creditUsedAmount = pendingAmount - (rootState.editRecvCredit ?? 0)
  },

  // Type and amount are changed before the credit checks, so they stay changed even when the
  // answer is false. Credit without a supplier opens the supplier choice and still returns true.
  vaildatePayment(type) {
    if (!type) return false
    const { purchase } = scope
    scope.payment_type = type
    purchase.amount_tendered = ''
    if (type !== side.type) return true
    if (!purchase.supplier) {
      scope.openSupplierSelect()
      return true
    }
    if (purchase.supplier_isCreditAllowed) return true
    scope.showAlert({ title: bold('Message'), text: side.notAllowedFor(purchase.supplier) })
    return false
  },

  // Only credit has a limit; other types pass at once. The sum relies on creditUsedAmount, which
  // is 0 until getPendingPaymentsForSupplier has set it.
  validateCreditLimit(paymentType, amount) {
    if (paymentType !== side.type) return true
    const { supplier: person, supplier_credit_limit: creditLimit, total = 0, payments = [] } = scope.purchase
    const bill = { person, creditLimit, creditUsed: scope.creditUsedAmount, total, payments }
    const refusal = creditLimitRefusal(side, bill, amount)
    if (!refusal) return true
    scope.showAlert({ title: bold('Warning'), text: refusal })
    return false
  },

  async addPayment(payment_type, amount_tendered, ref_no) {
    if (scope.takesTypedDiscount()) return
    // The typed amount has to be read now, because vaildatePayment empties the field. It is put
    // back if the payment fails, unless something else was typed meanwhile.
    const { payments = [], total = 0, payments_total, amount_tendered: typed } = scope.purchase
    const paid = Number(amount_tendered)
    const isPaid = async () => {
      if (!scope.vaildatePayment(payment_type) || !scope.validateCreditLimit(payment_type, paid)) return false
      const refusal = paymentRefusal(side, { payments, total }, payment_type, paid)
      if (refusal) {
        scope.showError({ title: 'Invalid Payment', text: refusal })
        return false
      }
      // This popup is not awaited and stops nothing: the payment goes on beneath it.
      if (!paid && !payments_total)
        void showPopup({ title: 'Please Enter Amount Tendered ', text: 'Amount not Entered' })
      // Both are held from the moment of the tap, as the request may start later. By then
      // scope.purchase can be another object, and orRest is given the old and the current one to
      // settle the amount.
      const [bill, seen] = [scope.serverReceiveDataClone, scope.purchase]
      bill.isPaying = true
      const pay = () => {
        bill.isPaying = false
        const amount = orRest(amount_tendered, seen, scope.purchase)
        const payment = { ...scope.paymentParams, payment_type, amount_tendered: amount, ref_no }
        return receivingsServerApis.addPaymentApi(payment)
      }
      return scope.changePurchase(
        pay,
        keepNextAmount(() => scope.purchase, scope.syncServerResult),
      )
    }
    // Empty only while it is on its way: a second tap pays nothing.
    if (!(await isPaid())) scope.purchase.amount_tendered ||= typed
  },

  deletePayment4Receivings(payment_id) {
    // What was refused with this payment can be tried again.
    scope.checkOutFlag = false
    void scope.changePurchase(() => receivingsServerApis.deletePayment4ReceivingsApi({ payment_id }))
  },
})
