import { onScopeDispose, watch } from 'vue'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { listen } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { receivingsControllerCommonSvc } from './receivingsControllerCommonSvc'

export type ReceivingsScope = ReturnType<typeof ReceivingsCntrlr>

const stepBack: Partial<Record<StateName, StateName>> = {
  'app.cartReceive': 'app.receivings',
  'app.recpayment': 'app.cartReceive',
}

/** Every screen on which goods are bought: choosing them, their batches and prices, and paying. */
export function ReceivingsCntrlr(screen: RootState) {
  const scope = receivingsControllerCommonSvc.getReceivingsControllerfunctions(screen)

  rootState.goBack = () =>
    go(scope.showReceipt ? 'app.receivings' : (stepBack[rootState.currentState!] ?? 'app.permitted_modules'))

  void scope.loadPurchase()
  scope.addingItemFromPurchase()
  // A new device learns last what is owed already.
  watch(
    () => rootState.areSalesArriving,
    () => void scope.getPendingPaymentsForSupplier(scope.purchase.supplier_id ?? ''),
  )
  // Whatever was asked for as the connection broke may have been done.
  const isFinished = () => scope.checkOutFlag || scope.showReceipt || scope.showInvoice
  onScopeDispose(listen('backInTouch', () => isFinished() || void scope.loadPurchase()))
  return scope
}
