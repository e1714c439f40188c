/*
 * Remembers the last tax rate of each item and shows a message when a later cart has another one.
 */
import type { PurchaseCartLine } from '@/documents/openPurchase'
import type { PurchaseScreen } from './purchaseScreen'

declare module './purchaseScreen' {
  interface PurchaseScreen extends TaxChanges {}
}

export interface TaxChanges {
  /** Says so where a discount has moved an item to another tax rate. */
  checkIfTaxChanged(cart: readonly PurchaseCartLine[]): void
  /**
   * Keeps rates of one purchase from being compared with those of the next.
   */
  forgetTaxes(): void
}

export function taxChanges(scope: PurchaseScreen): TaxChanges {
  const lastRates = new Map<number, number>()

  return {
    checkIfTaxChanged(cart) {
      for (const { item_id, name, totalTaxPercent } of cart) {
        const before = lastRates.get(item_id)
        lastRates.set(item_id, totalTaxPercent)
        // Nothing is said for a first sight or a previous rate of 0: 12 to 18 is reported, 0 to 18
        // is not.
        if (!before || before === totalTaxPercent) continue
        const text = `Slab tax percentage changed for Item ${name} beacuse of discount. Total amount may be different than expected.`
        scope.showError({ title: 'Important', text })
      }
    },
    forgetTaxes: () => lastRates.clear(),
  }
}
