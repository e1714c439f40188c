import { customersServerApis } from '@/api/customersServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import type { CartLine } from '@/documents/openSale'
import { go } from '@/frame/navigation/navigation'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { refuseScan } from '@/frame/keys/scans'
import { rootState } from '@/state/rootState'
import type { SaleScreen } from '@/sales/saleScreen'
import { isCurrent, isDropped, isServing, mayClearOldCart, currentOrder } from './servedOrder'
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
  | 'changeSale'
  | 'getCartTotalQuantityAndAmount'
  | 'initSalesCart'
  | 'clearSalesTxnData'
  | 'makeRoom'
  | 'cancelSale'
  | 'newItemQuestion'
  | 'takeScan'
>

const sumOfWholes = (cart: CartLine[], valueOf: (line: CartLine) => number) =>
  cart.reduce((sum, line) => sum + (Math.trunc(valueOf(line)) || 0), 0)

export function orderCart(scope: TakeOrderScreen): OrderCart & Replaced {
  const { changeSale } = scope
  /** Another table may be served by the time its bill is paid. */
  const own = currentOrder()

  return {
    get isStoredSale() {
      return !!currentOrder().kotToEdit
    },

    /** The first change of an order finds an empty cart, however long that takes to be cleared. */
    changeSale(request, take = scope.syncServerResult) {
      const order = currentOrder()
      return changeSale(
        async () => {
          if (isDropped(order)) return salesServerApis.getSalesApi()
          if (order.clearCartB4Enter) {
            if (!(await mayClearOldCart(order))) return salesServerApis.getSalesApi()
            await salesServerApis.cancelSalesApi()
            order.clearCartB4Enter = false
            const { customer_id } = order
            if (customer_id) await customersServerApis.addCustomer2OrdersApi({ customer_id })
          }
          return request()
        },
        (sale) => {
          if (isCurrent(order)) take(sale)
          // An emptied cart has forgotten whose it was.
          if (order.customer_id && !sale.cart.length && !sale.customer_id) order.clearCartB4Enter = true
        },
      )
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
      scope.serverSalesDataClone.noOfItemsInCart = sale.cart?.length ?? 0
      scope.getCartTotalQuantityAndAmount()
      scope.changeModeParams.mode = sale.mode ?? ''
      void scope.getLoyaltyCards(sale.customer_id)
      sale.amount_tendered = ''
      if (!scope.isReceiptMode) scope.payment_type = 'Cash'
    },

    clearSalesTxnData: () => scope.makeRoom(),
    makeRoom() {
      if (!isCurrent(own)) return
      scope.clearDeliveryTxnData()
      const leadsOn = isServing(own)
      own.isDone = true
      if (leadsOn) void go('app.restaurant')
    },

    cancelSale() {
      const order = currentOrder()
      return scope.changeSale(
        () => salesServerApis.cancelSalesApi(),
        (sale) => {
          delete order.kotToEdit
          delete order.customer_id
          scope.syncServerResult(sale)
          if (isServing(order) && rootState.currentState !== 'app.takeOrder') void go('app.takeOrder')
        },
      )
    },

    newItemQuestion: (text) =>
      `Item with this Barcode is not available in inventory, Do you want to add new item with barcode ${text}?`,

    takeScan(code) {
      if (currentOrder().isBill) refuseScan(code, 'dishes are not added to a bill')
      else scope.searchIteminSalesItems(code)
    },

    showOrderCart() {
      passingNotice.value = undefined
      void go('app.restkotcart')
    },

    async confirmDelete({ line, stockKey }) {
      const question = 'Are you sure you want to delete this Item from cart?'
      if (await showPopup('DELETE', question, popupButtons.cancelOrOk))
        scope.DeleteItemFromCart(line, stockKey)
    },
  }
}
