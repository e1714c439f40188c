/*
 * Begins, continues and cancels the orders of a table. Beginning and continuing hand an opening to
 * serveTable without waiting for it. Cancelling runs from deleteOrderConfirm through
 * deleteOrdersOfTable to deleteTableOrderSuccs, each called through the scope, so that a screen
 * can put its own step in place of one of these.
 */
import { askToGiveUp } from '@/sales/givenUp'
import { serveTable } from '../takeorder/servedOrder'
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

/**
 * The order is looked up for its payments, which the question takes into account. If the table or
 * the order is gone, the question is still asked, with no payments given.
 */
export function askToCancelOrder(table_no: number, order_no: number) {
  const order = restaurantDataSvc.getTable(table_no)?.orders.find((order) => order.order_no === order_no)
  return askToGiveUp({ title: 'Clear Cart', text: 'Are you sure you want to Cancel Order?' }, order?.payments)
}

export const tableOrders = (scope: RestaurantScreen): TableOrders => ({
  createNewOrder: (currentTableNo, guests) =>
    void serveTable({ currentTableNo, currentTableOrder: { guests }, newOrder4table: true }),

  processThisOrder: (currentTableNo, currentTableOrder) =>
    void serveTable({ currentTableNo, currentTableOrder, processOrder: true }),

  async deleteOrderConfirm(table_no, order_no) {
    // A refusal also ends the delete mode.
    if (await askToCancelOrder(table_no, order_no)) await scope.deleteOrdersOfTable(table_no, order_no)
    else scope.deleteScreen = false
  },
  async deleteOrdersOfTable(table_no, order_no) {
    try {
      await restaurantDataSvc.deleteOrdersOfTable(table_no, order_no)
      // Stands inside the try, so it is skipped when the server refuses.
      scope.deleteTableOrderSuccs()
    } catch (error) {
      scope.handleError(error)
    }
  },
  deleteTableOrderSuccs: () => scope.resetFocusToSearch?.(),
})
