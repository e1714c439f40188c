import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { purchaseCartLines } from './cartLines'
import { purchaseCheckout } from './checkout'
import { currentPurchase } from './currentPurchase'
import { purchaseDiscount } from './discount'
import { purchaseItemEntry } from './itemEntry'
import { purchasePayments } from './payments'
import type { PurchaseInstaller, PurchaseScreen } from './purchaseScreen'
import { taxChanges } from './taxChanges'
import { purchaseUnits } from './uniqueUnits'
import { purchaseVariants } from './variants'

const parts: PurchaseInstaller[] = [
  currentPurchase,
  taxChanges,
  purchaseItemEntry,
  purchaseUnits,
  purchaseVariants,
  purchaseCartLines,
  purchaseDiscount,
  purchasePayments,
  purchaseCheckout,
]

export const receivingsControllerCommonSvc = {
  /** Makes a screen one that buys; what it installs afterwards stands in place of these members. */
  getReceivingsControllerfunctions<S extends RootState>(screen: S): S & PurchaseScreen {
    const scope = installCommonToolkit(screen) as S & PurchaseScreen
    for (const part of parts) install(scope, part(scope))
    return scope
  },
}
