import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { serveOrder } from '../takeorder/servedOrder'
import { restaurantDataSvc } from './restaurantDataSvc'
import type { RestaurantScreen } from './restaurantScreen'
import type { OrderRecord } from './tableRecord'

declare module './restaurantScreen' {
  interface RestaurantScreen extends TableOrders {}
}

/** The orders of a table begin, go on, and are given up. */
export interface TableOrders {
  createNewOrder(table_no: number, guests?: number): void
  processThisOrder(table_no: number, order: OrderRecord): void
  deleteOrderConfirm(table_no: number, order_no: number): Promise<void>
  deleteOrdersOfTable(table_no: number, order_no: number): Promise<void>
  /** What follows. */
  deleteTableOrderSuccs(): void
}

export const tableOrders = (scope: RestaurantScreen): TableOrders => ({
  createNewOrder: (currentTableNo, guests) =>
    void serveOrder({ currentTableNo, currentTableOrder: { guests }, newOrder4table: true }),

  processThisOrder: (currentTableNo, currentTableOrder) =>
    void serveOrder({ currentTableNo, currentTableOrder, processOrder: true }),

  async deleteOrderConfirm(table_no, order_no) {
    const question = 'Are you sure you want to Cancel Order?'
    if (await showPopup('Clear Cart', question, popupButtons.cancelOrOk))
      await scope.deleteOrdersOfTable(table_no, order_no)
    else scope.deleteScreen = false
  },
  async deleteOrdersOfTable(table_no, order_no) {
    try {
      await restaurantDataSvc.deleteOrdersOfTable(table_no, order_no)
      scope.deleteTableOrderSuccs()
    } catch (error) {
      scope.handleError(error)
    }
  },
  deleteTableOrderSuccs: () => scope.resetFocusToSearch?.(),
})
