import { onScopeDispose } from 'vue'
import { salesServerApis, type EditFields, type SaleId, type SaleReply } from '@/api/salesServerApis'
import type { CartLine, SaleState } from '@/documents/openSale'
import { saleOnCredit, type Payment } from '@/documents/trade'
import { changesInTurn } from '@/frame/inTurn'
import { go, goFromHere } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { money, roundOff } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'
import { salesDataSvc, type CurrentSale } from './salesDataSvc'
import { askToGiveUp } from './givenUp'
import { billedOrder, endOrderBill, servedNow, serveOrder, type OrderHandOver } from './orderHandOver'
import { amountKeeper } from './typedAmount'
import type { SaleScreen } from './saleScreen'

declare module '@/state/rootState' {
  interface RootState {
    /** A stored sale is to be edited as soon as the till opens. */
    editSales?: boolean
    /** The stored sale that is being edited. */
    sale_id?: SaleId | null
    editSalesInfo?: EditFields & { sale_id?: SaleId; /** In which it was found. */ report?: StateName }
    /** What had been bought on credit with it. */
    editSaleCredit?: number
    /** What it had taken off a gift card: an edit can spend that again. */
    editSaleCard?: Payment
  }
}

declare module './saleScreen' {
  interface SaleScreen extends CurrentSaleMembers {}
}

/** The sale as the server holds it: nothing is computed here, every reply replaces the whole. */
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
  clearSalesTxnData(): void
  /** The same after its screen was left: whoever has gone on stays there, but nobody pays a finished sale. */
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

/** From the screens that take the payment back to the goods. */
export const backToItems = async (): Promise<void> => {
  if (payingStates.includes(rootState.currentState)) await go('app.sales')
}

/** True when a stored sale was being edited. */
function forgetEdit(): boolean {
  if (!rootState.sale_id) return false
  Object.assign(rootState, { editSaleCredit: 0, editSaleCard: undefined, sale_id: null, editSalesInfo: {} })
  return true
}

/** The same, and the screen that it came from opens. */
export function endEdit(leadOn = go): boolean {
  const { report = 'app.saledetailedrep' } = rootState.editSalesInfo ?? {}
  const wasEdited = forgetEdit()
  if (wasEdited) void leadOn(report)
  return wasEdited
}

/** True, and said, while a stored sale is edited: whatever is sold next would overwrite it. */
export function refuseDuringEdit(title: string): boolean {
  const editFirst = 'A stored sale is being edited. Finish or cancel the edit first.'
  if (rootState.sale_id) void showPopup(title, editFirst, popupButtons.ok)
  return !!rootState.sale_id
}

export const paidBy = (sale: CurrentSale, type: string) =>
  sale.payments?.find(({ payment_type }) => payment_type === type)

export function saleOrError(reply: SaleReply): SaleState {
  if (typeof reply === 'string') throw reply
  return reply
}

export function currentSale(scope: SaleScreen): CurrentSaleMembers {
  const change = changesInTurn<SaleState>(salesDataSvc.inTurn, scope, (reason) =>
    scope.syncServerResult(reason),
  )

  const keepAmount = amountKeeper(
    () => scope.serverSalesDataClone.salesData,
    () => scope.serverSalesDataClone.isPaying,
  )
  const { sale_id: edited } = rootState
  /** As this screen was left: an order that somebody chose afterwards stays. */
  let servedHere: OrderHandOver | undefined
  onScopeDispose(() => (servedHere = servedNow()))

  function mirror(sale: CurrentSale): void {
    const keepTyped = keepAmount()
    if (!sale.cart?.length) endOrderBill()
    scope.serverSalesDataClone.salesData = sale
    // An empty sale is another one, wherever the last one ended. A stored sale that is edited stays the same.
    if (!sale.cart?.length && !rootState.sale_id) scope.forgetLastSale()
    scope.paymntAmt.value = money(sale.amount_due ?? 0)
    const spotDiscount = sale.globalDiscountInfo
    if (spotDiscount) {
      spotDiscount.percent = roundOff(spotDiscount.percent, 'none', 3)
      spotDiscount.amt = roundOff(spotDiscount.amt, 'none', 3)
    }
    if (sale.cart?.some((line) => line.isPrescriptionMandatory)) scope.makePresTrue()
    if (rootState.sale_id && paidBy(sale, saleOnCredit)) scope.payment_type = saleOnCredit
    scope.takeCheckoutDetails(sale)
    scope.initSalesCart()
    keepTyped()
    scope.handlePayableAmt()
  }

  async function takeUpStoredSale(): Promise<void> {
    const { sale_id, num, prefix, invoiceCheckpoint } = rootState.editSalesInfo ?? {}
    rootState.editSales = false
    await scope.changeSale(
      async () => {
        try {
          return saleOrError(
            await salesServerApis.initEditSale({ saleId: sale_id!, num, prefix, invoiceCheckpoint }),
          )
        } catch (error) {
          void scope.cancelSale()
          throw error
        }
      },
      (sale) => {
        serveOrder()
        rootState.editSaleCredit = paidBy(sale, saleOnCredit)?.payment_amount ?? 0
        rootState.editSaleCard = paidBy(sale, 'Gift Card')
        scope.forgetLastSale()
        scope.syncServerResult(sale)
      },
    )
  }

  return {
    get sale() {
      return scope.serverSalesDataClone.salesData
    },
    get editTitle() {
      const { num, prefix = '' } = rootState.editSalesInfo ?? {}
      return rootState.sale_id ? `Edit ${prefix}${num ?? rootState.sale_id}` : undefined
    },
    cartIndex: -1,
    EditTrue: false,

    changeSale: (request, take = scope.syncServerResult) => change(request, take),

    syncServerResult(reply) {
      if (typeof reply === 'string') {
        scope.showErrorPopUp(reply)
        scope.handlePayableAmt()
        return
      }
      if (reply) mirror(reply)
      if (rootState.editSales) void takeUpStoredSale()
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
    },

    initSalesCart() {
      const { sale } = scope
      scope.serverSalesDataClone.noOfItemsInCart = sale.cart?.length ?? 0
      scope.getCartTotalQuantityAndAmount()
      if (!scope.isReceiptMode) delete rootState.g_paymentType
      scope.changeModeParams.mode = sale.mode ?? ''
      if (sale.customer_id) scope.getPendingPaymentsByCustomer(sale.customer_id)
      void scope.getLoyaltyCards(sale.customer_id)
      sale.amount_tendered = Math.max(money(sale.amount_due ?? 0), 0) || ''
    },

    initSalesCntlr: () =>
      scope.changeSale(
        () => scope.lookAtSale(),
        (sale) => {
          scope.syncServerResult(sale)
          // What a stored sale gave away stays so.
          if (!rootState.sale_id) scope.askForMissingPrices()
        },
      ),

    cancelSale() {
      const go = goFromHere()
      return scope.changeSale(
        () => salesServerApis.cancelSalesApi(),
        (newSale) => {
          if (endEdit(go)) return
          scope.syncServerResult(newSale)
          void backToItems()
        },
      )
    },

    clearCartB4Enter: () => scope.changeSale(() => salesServerApis.cancelSalesApi()),

    async clearCart() {
      const question = 'Are you sure you want to Clear The Cart?'
      // What was paid for an order stays with it.
      const given = scope.billedOrder() ? [] : scope.sale.payments
      if (await askToGiveUp('Clear Cart', question, given)) void scope.cancelSale()
    },

    clearSalesTxnData() {
      if (scope.isLeft) return scope.makeRoom()
      // Whoever bills orders goes on with the next one.
      const list = rootState.appointmentInTill === undefined ? billedOrder()?.list : undefined
      scope.clearDeliveryTxnData()
      serveOrder()
      if (endEdit()) return
      const fresh = rootState.currentState && freshTill[rootState.currentState]
      if (fresh) void go(list ?? fresh)
    },

    makeRoom() {
      scope.clearDeliveryTxnData()
      scope.resetPrescription()
      if (!servedHere || servedHere === servedNow()) serveOrder()
      if (rootState.sale_id === edited) forgetEdit()
      void backToItems()
    },

    clearDeliveryTxnData() {
      Object.assign(scope.serverSalesDataClone, { noOfItemsInCart: 0, totalItems: 0, salesData: {} })
    },

    cancelCheckout() {
      scope.checkOutFlag = false
      scope.isQuickPaying = false
    },
  }
}
