import { onScopeDispose } from 'vue'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installStoredReceipts } from '@/receipts/storedReceipts'
import { installCreditPayment } from './creditPayment'
import type { CreditBill } from './creditSides'
import { onTrade } from './openBills'
import {
  paymentsControllerCommonSvc as account,
  type PaymentSelectionType,
} from './paymentsControllerCommonSvc'

export type PaymentScope = ReturnType<typeof PaymentCntrlr>

/** The open bills of one person, and the payment for those that are chosen. */
export function PaymentCntrlr(screen: RootState) {
  const scope = install(installCreditPayment(installStoredReceipts(installCommonToolkit(screen))), {
    account,
    paymentOptions: Object.fromEntries(
      (rootState.mergedConfigurationsData?.paymentTerms?.value ?? ['Cash']).map((type) => [type, type]),
    ),
    payment_type: rootState.mergedConfigurationsData?.defaultPaymantTerms?.defaultPayTerm ?? 'Cash',
    /** What the payment screen shows: the bills, the amount, or all of it before it is sent. */
    step: 'list' as 'list' | 'details' | 'checkout',

    onpaymentSelectionTypeChange: (type: PaymentSelectionType) => account.initPaymentSelectionType(type),
    /** Takes a bill into the payment, or out of it. */
    Add2payingAmount(bill: CreditBill): void {
      const checked = new Set(account.checked)
      if (!checked.delete(bill)) checked.add(bill)
      account.checked = checked
    },
    showBill: (bill: CreditBill): Promise<void> =>
      'sale_id' in bill
        ? scope.rePrintThisSaleReceipt(`sale_${bill.sale_id}`)
        : scope.reprintPurchase(`receiving_${bill.receiving_id}`),
    makePayment: () => void go('app.creditPayments'),

    /** For callers to come: back to the bills. */
    displayCreditPaymentList: () => void (scope.step = 'list'),
    displayCreditPaymentDetails: () => void (scope.step = 'details'),
    displayCreditPaymentCheckout: () => void (scope.step = 'checkout'),
  })

  // Below its receipt, the bill that was paid stays.
  onScopeDispose(onTrade(() => scope.creditPaymentData || void account.refresh()))

  rootState.goBack = () => go('app.payments')
  return scope
}
