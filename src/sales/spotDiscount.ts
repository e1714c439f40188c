import { onScopeDispose } from 'vue'
import { salesServerApis } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { roundOff } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'
import type { CurrentSale } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'
import { asAnswered } from './typedFields'

declare module './saleScreen' {
  interface SaleScreen extends SpotDiscountEntry {}
}

/** A discount on the whole bill, sent as what was typed: a percent or an amount. The other one is only shown. */
export interface SpotDiscountEntry {
  /** Why it cannot be applied; "" when it can. */
  readonly globalDiscountError: string

  /** A discount that was typed is not on the bill yet. */
  readonly hasTypedDiscount: boolean
  checkGlobalDisCondition(): boolean
  /** The percent was typed. */
  calculateAmt(): void
  /** The amount was typed. */
  calculatePercent(): void
  /** What was typed stays, of another bill. */
  calculateTypedDiscount(): void
  setGlobalDiscount(value: number, isAmount?: boolean): void
  applyTypedDiscount(): void

  /** For callers to come: the bill is being edited, and a discount waits until typing has ended. */
  editCartFlag?: boolean

  // These three are for fields that apply a discount while it is typed. Of a burst of calls, only the last one sends.
  /** For callers to come: the percent was typed. */
  setSaleAmountByGlobalDiscountPerc(isAtOnce?: boolean): void
  /** For callers to come: the amount was typed. */
  setSaleAmountByGlobalDiscountAmt(isAtOnce?: boolean): void
  /** For callers to come: what the customer has to pay was typed; the rest is the discount. */
  setSaleAmountByPayable(isAtOnce?: boolean): void
}

/** Milliseconds. */
const typingPause = 1600

/** The server's figures have more decimals than the screen's. */
const isOther = (value: number, other: number): boolean => Math.abs((value || 0) - other) > 0.001

type Discount = SaleState['globalDiscountInfo']
const none = (): Discount => ({ percent: 0, amt: 0 })

/** An emptied field is no discount, and so is a part of nothing. */
const finite = (value: number): number => roundOff(value, 'none') || 0

/** A percent is taken off whatever is in the cart, and so is an amount: only the other one of the two changes with it. */
export const isSameDiscount = (
  { globalDiscountInfo: last = none() }: CurrentSale,
  { globalDiscountInfo: now = none() }: CurrentSale,
): boolean => !isOther(last.percent, now.percent) || !isOther(last.amt, now.amt)

export function spotDiscount(scope: SaleScreen): SpotDiscountEntry {
  const discount = (): Discount => scope.sale.globalDiscountInfo ?? none()
  const typed = () => (discount().bPercent === false ? 'amt' : 'percent')
  const base = (): number => {
    const { totalNoSpotDiscount = 0, noTaxNoDiscountNoCharges = 0 } = scope.sale
    const { discountMethod = rootState.mergedConfigurationsData?.salesConfig.discountMethod } = discount()
    return discountMethod === 'onTotal' ? totalNoSpotDiscount : noTaxNoDiscountNoCharges
  }

  let waiting: ReturnType<typeof setTimeout> | undefined
  // The next screen may show another sale.
  onScopeDispose(() => clearTimeout(waiting))
  function sendSoon(isAtOnce: boolean, send: () => void): void {
    clearTimeout(waiting)
    const sendValid = () => scope.checkGlobalDisCondition() && send()
    waiting = setTimeout(sendValid, scope.editCartFlag && !isAtOnce ? typingPause : 1)
  }

  return {
    get globalDiscountError() {
      const { amt, percent } = discount()
      if (finite(amt) > finite(base())) return 'Invalid discount Amount'
      return percent > 100 ? 'Invalid discount percent' : ''
    },

    get hasTypedDiscount() {
      const { globalDiscountInfo: applied = none() } = asAnswered(scope.sale)
      return isOther(discount()[typed()], applied[typed()])
    },
    checkGlobalDisCondition: () => !scope.globalDiscountError,

    calculateAmt() {
      discount().bPercent = true
      discount().amt = finite((base() * discount().percent) / 100)
    },

    calculatePercent() {
      discount().bPercent = false
      const { amt } = discount()
      discount().percent = base() ? finite((amt * 100) / base()) : 0
    },
    calculateTypedDiscount() {
      if (typed() === 'amt') scope.calculatePercent()
      else scope.calculateAmt()
    },

    setGlobalDiscount(value, isAmount = false) {
      void scope.changeSale(() =>
        salesServerApis.setGlobalDiscount({ value: value || 0, bPercent: !isAmount }),
      )
    },

    applyTypedDiscount() {
      if (!scope.hasTypedDiscount || !scope.checkGlobalDisCondition()) return
      scope.setGlobalDiscount(discount()[typed()], typed() === 'amt')
    },

    setSaleAmountByGlobalDiscountPerc: (isAtOnce = false) =>
      sendSoon(isAtOnce, () => scope.setGlobalDiscount(discount().percent)),
    setSaleAmountByGlobalDiscountAmt: (isAtOnce = false) =>
      sendSoon(isAtOnce, () => scope.setGlobalDiscount(discount().amt, true)),
    setSaleAmountByPayable: (isAtOnce = false) =>
      sendSoon(isAtOnce, () => {
        scope.setGlobalDiscount(finite(base() - scope.paymntAmt.customerHasToPay), true)
      }),
  }
}
