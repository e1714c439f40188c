import { newRequestId } from '@/api/requestId'
import { takeOrderServerApis, type KotRequest } from '@/api/takeOrderServerApis'
import type { Kot } from '@/documents/table'
import { messageOf } from '@/frame/commonControllerValidationSvc'
import { go } from '@/frame/navigation/navigation'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { salesDataSvc } from '@/sales/salesDataSvc'
import {
  intoCart,
  makeRoom,
  mayClearCart,
  notSent,
  returnTo,
  servedOrder,
  currentOrder,
  tableTitle,
} from './servedOrder'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import type { TakeOrderScreen } from './takeOrderScreen'
import { deliverTicket, noteTicket } from './ticketDelivery'

declare module './takeOrderScreen' {
  interface TakeOrderScreen extends SendTicket {}
}

/** From the cart to the kitchen. */
export interface SendTicket {
  /** The cart holds a ticket that the kitchen has already. */
  readonly isOpenKotEdit: boolean

  sendKOTconfirm(): Promise<void>
  sendKOT(): void
  openEditKot(kot: Kot): Promise<void>
  editSaveKOTconfirm(): Promise<void>
  editSaveKOT(): void
}

/** Before the new login has put anything else into the cart. */
function afterLogin(act: () => void): void {
  const stop = listen('employeeLogginSuccess', () => {
    stop()
    act()
  })
}

export function sendTicket(scope: TakeOrderScreen): SendTicket {
  /** The waiter goes on at once. What comes next waits for the ticket, because the server makes it of the cart. */
  function send(details: Partial<KotRequest>): void {
    const order = currentOrder()
    const { order_no, guests, reservation_id, order_desc } = servedOrder()
    const ticket = {
      request_id: newRequestId(),
      table_no: order.currentTableNo,
      order_no,
      guests,
      reservation_id,
      order_desc,
      isNewOrder: false,
      isItEditKot: false,
      ...details,
    }
    const lost = notSent()
    async function deliver(): Promise<void> {
      try {
        await deliverTicket(ticket, { order, lost })
      } catch (error) {
        // The end of a login closes the question.
        const isForgotten =
          rootState.isLoggedIn && (await mayClearCart(`${messageOf(error)}. ${lost}`, tableTitle(order)))
        if (!rootState.isLoggedIn) afterLogin(() => void salesDataSvc.inTurn(deliver))
        else if (!isForgotten) await returnTo(order)
      }
    }
    noteTicket(ticket, { order, lost })
    void salesDataSvc.inTurn(deliver)
    order.isDone = true
    scope.clearDeliveryTxnData()
  }

  return {
    get isOpenKotEdit() {
      return !!currentOrder().kotToEdit
    },

    async sendKOTconfirm() {
      if (await showPopup('Send Kot', 'Confirm this order to Kitchen', popupButtons.cancelOrOk))
        scope.sendKOT()
    },
    sendKOT() {
      const order = currentOrder()
      const leadsBack = !!order.currentTableOrder.reservation_id && order.goBacktoreservationmain
      const { noOfItemsInCart, underWay } = scope.serverSalesDataClone
      if (noOfItemsInCart || underWay.length)
        send({ guests: servedOrder().guests || 1, isNewOrder: !!order.newOrder4table })
      void go(leadsBack ? 'app.reservationsMain' : 'app.restaurant')
    },

    async openEditKot({ sale_id, sale_time }) {
      scope.closekotdetails()
      scope.closeKOTs()
      if (!(await makeRoom())) return
      const order = currentOrder()
      order.kotToEdit = { sale_id, sale_time }
      scope.clearDeliveryTxnData()
      // The screen that opens reads the cart after the ticket has been loaded.
      void scope
        .changeSale(intoCart(() => takeOrderServerApis.loadKotToCartApi({ sale_id })))
        .then((isLoaded) => isLoaded || delete order.kotToEdit)
      void go('app.takeOrder')
    },

    async editSaveKOTconfirm() {
      const whole = scope.serverSalesDataClone.noOfItemsInCart ? '' : ' All its dishes are cancelled.'
      const question = `Are you sure you want to Save the KOT?${whole}`
      if (await showPopup('Save Kot', question, popupButtons.cancelOrOk)) return scope.editSaveKOT()
      // Its dishes must not reach the kitchen a second time.
      delete currentOrder().kotToEdit
      await scope.clearCartB4Enter()
    },
    editSaveKOT() {
      const { kotToEdit } = currentOrder()
      send({
        isItEditKot: true,
        sales_id4kot: kotToEdit?.sale_id,
        kotSaleTime: kotToEdit?.sale_time,
        noOfKos: servedOrder().Kots?.length,
        deleteKOT: scope.serverSalesDataClone.noOfItemsInCart ? undefined : true,
      })
      void go('app.restaurant')
    },
  }
}
