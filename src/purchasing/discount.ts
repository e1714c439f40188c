import { receivingsServerApis } from '@/api/receivingsServerApis'
import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { roundOff } from '@/sharedRules/roundOff'
import { asAnswered } from '@/sales/typedFields'
import type { CurrentPurchase } from './receivingDataSvc'
import type { PurchaseScreen } from './purchaseScreen'

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchaseDiscountEntry {}
}

type Discount = PurchaseState['discount']

/** A discount on the whole purchase: the percent or the amount is typed, the other one follows. */
export interface PurchaseDiscountEntry {
  readonly globalDiscountParamTemp: Partial<Discount>
  readonly invalidGlobalDiscount: boolean
  /** A discount that was typed is not on the purchase yet. */
  readonly hasTypedDiscount: boolean

  calculateDiscountByPerc(): void
  calculateDiscountByAmt(): void
  /** What was typed stays, of another sum. */
  calculateDiscountByMethod(): void
  setGlobalDiscount(): void
  /** True when there was one: what is to be paid is another sum now. */
  takesTypedDiscount(): boolean
  /** For callers to come: what a line costs at the discount that is typed for it, before the server is asked. */
  localDiscountHandler(line: PurchaseCartLine): void
}

const none = (): Discount => ({ method: 'onTotal', amount: 0, percent: 0, bPercent: true, value: 0 })
const rounded = (value: number): number => roundOff(value, 'none')

/** As the form shows it. */
export const shownDiscount = ({ discount }: CurrentPurchase): Discount =>
  discount?.value ? { ...discount, percent: rounded(discount.percent) } : none()

const isOther = ({ bPercent, method, value }: Partial<Discount>, applied = none()): boolean =>
  value
    ? value !== applied.value || bPercent !== applied.bPercent || method !== applied.method
    : value === 0 && !!applied.value

export const isSameDiscount = (
  { discount: last = none() }: CurrentPurchase,
  { discount: now }: CurrentPurchase,
): boolean => !isOther(last, now)

export function purchaseDiscount(scope: PurchaseScreen): PurchaseDiscountEntry {
  const base = (): number => {
    const { totalNoGlobalDiscount = 0, totalNoTaxNoDiscount = 0 } = scope.purchase
    return scope.globalDiscountParamTemp.method === 'onTotal' ? totalNoGlobalDiscount : totalNoTaxNoDiscount
  }
  /** Not rounded, so that an amount comes out as it was typed. */
  const exactPercent = (): number | undefined => {
    const { bPercent, value } = scope.globalDiscountParamTemp
    return bPercent || value === undefined ? value : (value * 100) / base()
  }

  return {
    get globalDiscountParamTemp() {
      return scope.purchase.discount ?? none()
    },
    get invalidGlobalDiscount() {
      const percent = exactPercent()
      return !(percent !== undefined && percent >= 0 && percent < 100)
    },
    get hasTypedDiscount() {
      return isOther(scope.globalDiscountParamTemp, asAnswered(scope.purchase).discount)
    },

    calculateDiscountByPerc() {
      const { percent } = scope.globalDiscountParamTemp
      Object.assign(scope.globalDiscountParamTemp, { bPercent: true, value: percent })
      if (percent !== undefined) scope.globalDiscountParamTemp.amount = rounded((base() * percent) / 100)
    },
    calculateDiscountByAmt() {
      const { amount } = scope.globalDiscountParamTemp
      Object.assign(scope.globalDiscountParamTemp, { bPercent: false, value: amount })
      if (amount !== undefined && base()) scope.globalDiscountParamTemp.percent = rounded(exactPercent()!)
    },
    calculateDiscountByMethod() {
      if (scope.globalDiscountParamTemp.bPercent) scope.calculateDiscountByPerc()
      else scope.calculateDiscountByAmt()
    },

    setGlobalDiscount() {
      if (scope.invalidGlobalDiscount) return
      const params = { ...scope.globalDiscountParamTemp, percent: exactPercent() }
      void scope.changePurchase(() => receivingsServerApis.setGlobalDiscount({ params }))
    },

    takesTypedDiscount() {
      if (!scope.hasTypedDiscount) return false
      if (scope.invalidGlobalDiscount) scope.showError({ title: 'Discount', text: 'Invalid discount' })
      else {
        scope.setGlobalDiscount()
        showPassingNotice('The discount is taken off: please pay the new amount')
      }
      return true
    },

    localDiscountHandler(line) {
      if (!Number.isFinite(line.discount)) return
      if (line.discount >= 100) line.discount = 0
      line.totalNoTaxWithDiscount = line.totalNoTaxNoDiscount * (1 - line.discount / 100)
      line.total = line.totalNoTaxWithDiscount * (1 + line.totalTaxPercent / 100)
    },
  }
}
