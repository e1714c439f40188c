import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { CartLine, SaleState } from '@/documents/openSale'
import type { Payment } from '@/documents/trade'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { changesInTurn } from '@/frame/inTurn'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { money, roundOff } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'
import { emptyMirror, salesDataSvc, type CurrentSale } from './salesDataSvc'
import { cartUse, finishUse, setCartUse } from './cartUse'
import { keepChoices } from './chosenSwitches'
import { askToGiveUp, titleOf } from './givenUp'
import { stay } from './openCart'
import { listOf } from './orderKinds'
import { isSameDiscount } from './spotDiscount'
import { isPaidAsBefore, keepTyped, proposedAmount, type TypedFields } from './typedFields'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends CurrentSaleMembers {}
}

/** The sale as the server holds it: nothing is computed here, every reply replaces all but what people have typed. */
export interface CurrentSaleMembers {
  /** The mirrored sale itself. */
  readonly sale: CurrentSale
  /** Stands above every screen while a stored sale is edited: whoever is next must not be sold into it. */
  readonly editTitle?: string
  /** The cart line that is open for changes, or -1. */
  cartIndex: number
  EditTrue: boolean

  /**
   * Sends one change after the other, so that two quick scans are never mixed. `take` receives the new sale; false when
   * the server refused.
   */
  changeSale(request: () => Promise<SaleReply>, take?: (sale: SaleState) => unknown): Promise<boolean>
  /** The one door through which sales come in. A text is an error message, and leaves the mirror as it was. */
  syncServerResult(reply?: SaleReply | CurrentSale): void
  getCartTotalQuantityAndAmount(): void
  /** What was typed and chosen for a sale ends with it. */
  forgetLastSale(): void
  initSalesCart(): void
  initSalesCntlr(): Promise<boolean>
  cancelSale(): Promise<boolean>
  clearCartB4Enter(): Promise<boolean>
  clearCart(): Promise<void>
  /** `hasNext`: the next sale has begun already. */
  clearSalesTxnData(hasNext?: boolean): void
  /** Clears a sale whose screen was left: whoever has gone on stays there, but nobody pays a finished sale. */
  makeRoom(): void
  /** Empties the mirror alone. */
  clearDeliveryTxnData(): void
  cancelCheckout(): void
}

const payingStates: (StateName | undefined)[] = ['app.cart', 'app.checkOut', 'app.payment']

/** The item screen under its other name is the same screen built anew. */
const freshTill: Partial<Record<StateName, StateName>> = {
  'app.cart': 'app.sales',
  'app.checkOut': 'app.sales',
  'app.payment': 'app.sales',
  'app.sales': 'app.abstractSales',
  'app.abstractSales': 'app.sales',
}

/** It is sent until the server answers: nobody should think that the tap was lost. */
export const emptyCart = (): Promise<SaleReply> =>
  whileUnanswered('The cart is emptied as soon as the shop server answers.', salesServerApis.cancelSalesApi())

/** From the screens that take the payment back to the goods. */
export const backToItems = async (): Promise<void> => {
  if (payingStates.includes(rootState.currentState)) await go('app.sales')
}

/**
 * When a receipt closes. Below it the next sale may have begun, and stays in sight: only a finished one has a number. Tells
 * whether it has.
 */
export function clearFinished({ sale, serverSalesDataClone, clearDeliveryTxnData }: SaleScreen): boolean {
  const isShown = !sale.sale_id && !!sale.cart?.length
  if (!isShown) clearDeliveryTxnData()
  return isShown || serverSalesDataClone.underWay.length > 0
}

export const paidBy = (sale: CurrentSale, type: string) =>
  sale.payments?.find(({ payment_type }) => payment_type === type)

/** What a stored sale had been paid with in this way: its edit can spend that again. */
export function paidBefore(type: string): Payment | undefined {
  const { is, opened } = cartUse()
  return is === 'storedSale' && opened ? paidBy(opened, type) : undefined
}

/** Of a payment, what a stored sale did not have before its edit. */
function takenSince(payment: Payment): Payment[] {
  const payment_amount = money(
    payment.payment_amount - (paidBefore(payment.payment_type)?.payment_amount ?? 0),
  )
  return payment_amount > 0 ? [{ ...payment, payment_amount }] : []
}

const typedFields: TypedFields<CurrentSale> = {
  amount_tendered: isPaidAsBefore,
  bLocalTax: (last, now) => last.bLocalTax === now.bLocalTax,
  print_after_sale: (last, now) => last.print_after_sale === now.print_after_sale,
  globalDiscountInfo: isSameDiscount,
}

export function currentSale(scope: SaleScreen): CurrentSaleMembers {
  const change = changesInTurn<SaleState>(salesDataSvc.inTurn, scope, (reason) =>
    scope.syncServerResult(reason),
  )

  const isEdit = () => cartUse().is === 'storedSale'

  function mirror(sale: CurrentSale): void {
    const shown = scope.sale
    const { is } = cartUse()
    // Whoever comes back after the last sale begins the next one.
    if ((is === 'finished' && !scope.isReceiptMode) || (!sale.cart?.length && is === 'orderBill'))
      setCartUse()
    scope.serverSalesDataClone.salesData = sale
    // An empty sale is another one, wherever the last one ended. A stored sale that is edited stays the same.
    if (!sale.cart?.length && !isEdit()) scope.forgetLastSale()
    scope.paymntAmt.value = money(sale.amount_due ?? 0)
    const spotDiscount = sale.globalDiscountInfo
    if (spotDiscount) {
      spotDiscount.percent = roundOff(spotDiscount.percent, 'none', 3)
      spotDiscount.amt = roundOff(spotDiscount.amt, 'none', 3)
    }
    if (sale.cart?.some((line) => line.isPrescriptionMandatory)) scope.makePresTrue()
    scope.takeCheckoutDetails(sale)
    scope.initSalesCart()
    keepTyped(shown, scope.sale, typedFields)
    keepChoices(shown, scope.sale)
    if (scope.hasTypedDiscount) scope.calculateTypedDiscount()
    scope.handlePayableAmt()
  }

  return {
    get sale() {
      return scope.serverSalesDataClone.salesData
    },
    get editTitle() {
      return isEdit() ? titleOf(cartUse()) : undefined
    },
    cartIndex: -1,
    EditTrue: false,

    changeSale(request, take = scope.syncServerResult) {
      return change(request, take, salesDataSvc.sameCart())
    },

    syncServerResult(reply) {
      if (typeof reply === 'string') {
        scope.showError({ text: reply })
        scope.handlePayableAmt()
        return
      }
      if (reply) mirror(reply)
    },

    getCartTotalQuantityAndAmount() {
      const cart = scope.sale.cart ?? []
      const sumOf = (valueOf: (line: CartLine) => number) =>
        cart.reduce((sum, line) => sum + (valueOf(line) || 0), 0)
      Object.assign(scope.serverSalesDataClone, {
        totalItems: sumOf(({ quantity }) => Number(quantity)),
        totalValue: sumOf(({ price, quantity }) => price * quantity),
        loyaltyAmt4sale: sumOf(({ amt4loyalty }) => Number(amt4loyalty)),
      })
    },

    forgetLastSale() {
      scope.EditTrue = false
      scope.cartIndex = -1
      scope.resetCheckoutDetails()
      scope.resetAddress()
      scope.resetPrescription()
      delete rootState.g_paymentType
      delete rootState.printsReceipt
    },

    initSalesCart() {
      const { sale } = scope
      scope.serverSalesDataClone.noOfItemsInCart = sale.cart?.length ?? 0
      scope.getCartTotalQuantityAndAmount()
      scope.changeModeParams.mode = sale.mode ?? ''
      if (sale.customer_id) scope.getPendingPaymentsByCustomer(sale.customer_id)
      void scope.getLoyaltyCards(sale.customer_id)
      sale.amount_tendered = proposedAmount(sale.amount_due, scope.serverSalesDataClone)
    },

    initSalesCntlr: () =>
      scope.changeSale(
        () => scope.lookAtSale(),
        (sale) => {
          scope.syncServerResult(sale)
          // What a stored sale gave away stays so.
          if (!isEdit()) scope.askForMissingPrices()
        },
      ),

    cancelSale() {
      stay()
      const use = cartUse()
      return scope.changeSale(emptyCart, (newSale) => {
        if (use.is === 'storedSale') {
          finishUse(use)
          return scope.clearSalesTxnData()
        }
        scope.syncServerResult(newSale)
        void backToItems()
      })
    },

    clearCartB4Enter: () => scope.changeSale(emptyCart),

    async clearCart() {
      const question = 'Are you sure you want to Clear The Cart?'
      // What was paid for an order stays with it, and with a stored sale what it had.
      const given = scope.billedOrder() ? [] : scope.sale.payments?.flatMap(takenSince)
      if (await askToGiveUp({ title: 'Clear Cart', text: question }, given)) void scope.cancelSale()
    },

    clearSalesTxnData(hasNext = false) {
      const use = cartUse()
      if (scope.isLeft || use.is !== 'finished') return scope.makeRoom()
      const fresh = rootState.currentState && freshTill[rootState.currentState]
      if (!hasNext) scope.clearDeliveryTxnData()
      setCartUse()
      // Whoever corrects sales or bills orders goes on with the next one, unless somebody is being served.
      if (fresh) void go((!hasNext && listOf(use)) || fresh)
    },

    makeRoom() {
      // What somebody took the cart for meanwhile stays.
      if (cartUse().is === 'finished') {
        scope.clearDeliveryTxnData()
        setCartUse()
      }
      scope.resetPrescription()
      void backToItems()
    },

    clearDeliveryTxnData: () => emptyMirror(scope.serverSalesDataClone),

    cancelCheckout() {
      scope.checkOutFlag = false
      scope.isQuickPaying = false
    },
  }
}
