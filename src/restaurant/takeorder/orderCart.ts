/*
 * Fits the cart of the general sale to the dishes of a table's next ticket, by members that stand
 * in place of the sale's own. Totals are written to serverSalesDataClone, which the screens share.
 * Two orders matter here: the one that was current when the screen was built, which makeRoom
 * checks, and the one that is current when cancelSale is called.
 */
import type { CartLine } from '@/documents/openSale'
import { go } from '@/frame/navigation/navigation'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { refuseScan } from '@/frame/keys/scans'
import { rootState } from '@/state/rootState'
import type { SaleScreen } from '@/sales/saleScreen'
import { follow } from '@/sales/cartLines'
import { beginTicket, cartUse, setCartUse } from '@/sales/cartUse'
import { emptyCart } from '@/sales/currentSale'
import { isCurrent, isServing, currentOrder } from './servedOrder'
import type { TakeOrderScreen } from './takeOrderScreen'

declare module './takeOrderScreen' {
  interface TakeOrderScreen extends OrderCart {}
}

/** The dishes of the next ticket. */
export interface OrderCart {
  showOrderCart(): void
  confirmDelete(line: CartLine): Promise<void>
}

type Replaced = Pick<
  SaleScreen,
  | 'isStoredSale'
  | 'getCartTotalQuantityAndAmount'
  | 'initSalesCart'
  | 'clearSalesTxnData'
  | 'makeRoom'
  | 'cancelSale'
  | 'newItemQuestion'
  | 'takeScan'
>

/**
 * Each value loses its fraction before it is added, and what is no number counts as 0: 2.5, 1.9
 * and NaN make 3.
 */
const sumOfWholes = (cart: CartLine[], valueOf: (line: CartLine) => number) =>
  cart.reduce((sum, line) => sum + (Math.trunc(valueOf(line)) || 0), 0)

export function orderCart(scope: TakeOrderScreen): OrderCart & Replaced {
  /** Another table may be served by the time its bill is paid. */
  const own = currentOrder()

  return {
    get isStoredSale() {
      return scope.isOpenKotEdit
    },

    getCartTotalQuantityAndAmount() {
      const { cart = [] } = scope.sale
      Object.assign(scope.serverSalesDataClone, {
        totalItems: sumOfWholes(cart, ({ quantity }) => Number(quantity)),
        totalValue: sumOfWholes(cart, ({ total }) => total),
      })
    },

    initSalesCart() {
      const { sale } = scope
      // Counts lines, whereas totalItems adds up quantities: two lines of 3 give 2 here and 6
      // there.
      scope.serverSalesDataClone.noOfItemsInCart = sale.cart?.length ?? 0
      scope.getCartTotalQuantityAndAmount()
      scope.changeModeParams.mode = sale.mode ?? ''
      void scope.getLoyaltyCards(sale.customer_id)
      sale.amount_tendered = ''
    },

    clearSalesTxnData: () => scope.makeRoom(),
    makeRoom() {
      // If another order has become current, the cart is no longer this screen's to clear.
      if (!isCurrent(own)) return
      scope.clearDeliveryTxnData()
      // Asked before the cart's use is reset, so that the decision to leave rests on the state as
      // it was.
      const leadsOn = isServing(own)
      setCartUse()
      if (leadsOn) void go('app.restaurant')
    },

    cancelSale() {
      // Held from the start, so that the answer is applied to the order that was cancelled, even
      // if another is opened meanwhile.
      const order = currentOrder()
      return scope.changeSale(emptyCart, (sale) => {
        // Removed and not set to null, because null stands for a deliberate choice of nobody.
        delete order.customer_id
        beginTicket(order)
        scope.syncServerResult(sale)
        // Whoever has gone on to something else in the meantime is not pulled back.
        if (isServing(order) && rootState.currentState !== 'app.takeOrder') void go('app.takeOrder')
      })
    },

    newItemQuestion: (text) =>
      `Item with this Barcode is not available in inventory, Do you want to add new item with barcode ${text}?`,

    takeScan(code) {
      // A bill's cart holds the whole order to be paid, so a scanned dish must not slip into it.
      if (cartUse().is === 'tableBill') refuseScan(code, 'dishes are not added to a bill')
      else scope.searchIteminSalesItems(code)
    },

    showOrderCart() {
      passingNotice.value = undefined
      void go('app.restkotcart')
    },

    async confirmDelete(line) {
      const question = 'Are you sure you want to delete this Item from cart?'
      // Taken before the question, since the cart can change while the popup is open and the
      // deletion must still hit the tapped line.
      const tapped = follow(line)
      if (await showPopup({ title: 'DELETE', text: question })) void scope.deleteLine(tapped)
    },
  }
}
