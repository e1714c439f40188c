/*
 * Turns a screen's state into a purchase screen: the common toolkit is installed first, the
 * purchase's own members follow, and scanned codes go to `takeScan`.
 */
import { installCommonToolkit } from '@/frame/commonToolkit'
import { onScan } from '@/frame/keys/scans'
import type { RootState } from '@/state/rootState'
import { installAll, type Installer } from '@/state/scope'
import { purchaseCartLines } from './cartLines'
import { purchaseCheckout } from './checkout'
import { currentPurchase } from './currentPurchase'
import { purchaseDiscount } from './discount'
import { purchaseItemEntry } from './itemEntry'
import { purchasePayments } from './payments'
import type { PurchaseScreen } from './purchaseScreen'
import { taxChanges } from './taxChanges'
import { purchaseUnits } from './uniqueUnits'
import { purchaseVariants } from './variants'

/**
 * These share one scope and find each other's members there, so a new part of the screen has to be
 * listed here to exist.
 */
const installers: Installer<PurchaseScreen>[] = [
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
  getReceivingsControllerfunctions(screen: RootState): PurchaseScreen {
    const purchase = installAll(installCommonToolkit(screen), installers)
    // `takeScan` is looked up when a scan arrives, so one installed later takes effect.
    onScan((code) => purchase.takeScan(code))
    return purchase
  },
}
