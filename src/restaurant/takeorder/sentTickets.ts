/*
 * Lets the waiter look at the tickets of the served order, in a list and one by one. Table, order
 * and ticket count are getters that read the served order anew at each access, so they follow it
 * when another one is opened. The billed lines are fetched on request and kept on the scope that
 * both dialogs share.
 */
import { takeOrderServerApis, type TicketRow } from '@/api/takeOrderServerApis'
import type { Kot } from '@/documents/table'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import type { ServedOrder } from '@/sales/cartUse'
import { orderKey, servedOrder, currentOrder } from './servedOrder'
import type { TakeOrderScreen } from './takeOrderScreen'

declare module './takeOrderScreen' {
  interface TakeOrderScreen extends SentTickets {}
}

/** What the kitchen has got of this order already. */
export interface SentTickets {
  readonly currentTableNo: number
  readonly currentTabOrder: ServedOrder
  readonly kotnum4Order: number
  /** The ticket that is looked at. */
  Kot?: Kot
  /** With the lines as they are billed; empty until they were asked for. */
  kotsData: TicketRow[]
  getItemsForTableOrder(): Promise<void>

  showKOTDetails(): void
  closeKOTs(): void
  showKOTItems(kot: Kot): void
  closekotdetails(): void
}

export function sentTickets(scope: TakeOrderScreen): SentTickets {
  const list = screenDialog(() => import('@/screens/Restaurant/KOTs.vue'), scope)
  const details = screenDialog(() => import('@/screens/Restaurant/Kotdetails.vue'), scope)

  return {
    get currentTableNo() {
      return currentOrder().currentTableNo
    },
    get currentTabOrder() {
      return servedOrder()
    },
    // Gives 0 for an order that has no tickets yet; the bill is not loaded then.
    get kotnum4Order() {
      return servedOrder().Kots?.length ?? 0
    },

    kotsData: [],
    async getItemsForTableOrder() {
      try {
        const { data } = await takeOrderServerApis.getItemsForTableOrderApi(orderKey())
        // A unit price that is missing or 0 is filled in from otg_price, or with 0 if there is
        // none: 0 and 40 give 40, while 35 stays 35.
        for (const { doc } of data.orderItems)
          for (const line of doc.sales_items) line.item_unit_price ||= line.otg_price ?? 0
        scope.kotsData = data.orderItems
      } catch (error) {
        scope.handleError(error)
      }
    },

    showKOTDetails: () => void list.open(),
    closeKOTs: () => void list.close(),
    showKOTItems(kot) {
      // The ticket is set first, because the dialog works on this same scope.
      scope.Kot = kot
      void details.open()
    },
    closekotdetails: () => void details.close(),
  }
}
