/*
 * Turns the cart of the served order into a kitchen ticket and saves it on the server, either as a
 * new one or in place of one that was loaded for a change. Both ways end in send, which takes down
 * the order's data, marks the cart's use as sent and queues the requests, while the screen moves
 * on without waiting. An answer frees the cart for its next use. A refusal takes the mark off
 * again, and the waiter either gives the dishes up or is led back to them.
 */
import { customersServerApis } from '@/api/customersServerApis'
import { inBackground } from '@/api/inBackground'
import { newRequestId } from '@/api/requestId'
import { takeOrderServerApis, type KotRequest } from '@/api/takeOrderServerApis'
import { untilAnswered } from '@/api/untilAnswered'
import type { Kot } from '@/documents/table'
import { go } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { hasGoods, salesDataSvc } from '@/sales/salesDataSvc'
import { beginTicket, cartUse, setCartUse } from '@/sales/cartUse'
import { freeCart } from '@/sales/freeCart'
import { complaint, mayGiveUp } from '@/sales/givenUp'
import { leadBack, useCartFor } from '@/sales/openCart'
import { servedOrder, currentOrder } from './servedOrder'
import { rootState } from '@/state/rootState'
import type { TakeOrderScreen } from './takeOrderScreen'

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

/**
 * Undefined for a new ticket as well as for a cart that holds no ticket, so callers need no check
 * of their own.
 */
function editedKot() {
  const use = cartUse()
  return use.is === 'ticket' ? use.edited : undefined
}

export function sendTicket(scope: TakeOrderScreen): SendTicket {
  /** The waiter goes on at once. What comes next waits for the ticket, because the server makes it of the cart. */
  function send(details: Partial<KotRequest>): void {
    // Both are read before the work is queued: when its turn comes, another table may be the
    // current one.
    const [use, order] = [cartUse(), currentOrder()]
    if (use.is !== 'ticket') return
    const { order_no, guests, reservation_id, order_desc } = servedOrder()
    // The request id is made once, outside the queued work, so a repeated delivery carries the
    // same one. The details are spread last and win over the defaults: sendKOT sets isNewOrder
    // this way.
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
    const deliver = <Reply>(request: () => Promise<Reply>) => untilAnswered(() => inBackground(request))
    use.sent = ticket.request_id
    /** Whoever logs in after this login hears of the ticket then. */
    const isOpen = () => rootState.isLoggedIn && cartUse() === use
    void salesDataSvc.inTurn(async () => {
      if (!isOpen()) return
      try {
        const { customer_id } = order
        // A cart that was emptied has forgotten whose it is.
        if (customer_id) await deliver(() => customersServerApis.addCustomer2OrdersApi({ customer_id }))
        await deliver(() => takeOrderServerApis.saveTableOrderApi(ticket))
        // The login or the cart's use may have changed during the request. The cart then belongs
        // to someone else and must not be reset here.
        if (!isOpen()) return
        setCartUse()
        salesDataSvc.openWith()
      } catch (error) {
        const isGivenUp = isOpen() && (await mayGiveUp({ text: complaint(error) }))
        if (!isOpen()) return
        // Without its mark the use is an unsent ticket again, which has to be so before the waiter
        // is led back to it.
        delete use.sent
        if (isGivenUp) await freeCart().catch(scope.handleError)
        else leadBack()
      }
    })
  }

  return {
    get isOpenKotEdit() {
      return !!editedKot()
    },

    async sendKOTconfirm() {
      if (await showPopup({ title: 'Send Kot', text: 'Confirm this order to Kitchen' })) scope.sendKOT()
    },
    sendKOT() {
      const order = currentOrder()
      const leadsBack = !!order.currentTableOrder.reservation_id && order.goBacktoreservationmain
      // An empty cart sends nothing, yet the screen is left all the same. Guests that are missing
      // or 0 are sent as 1.
      if (hasGoods(scope.serverSalesDataClone))
        send({ guests: servedOrder().guests || 1, isNewOrder: !!order.newOrder4table })
      void go(leadsBack ? 'app.reservationsMain' : 'app.restaurant')
    },

    async openEditKot({ sale_id, sale_time }) {
      scope.closekotdetails()
      scope.closeKOTs()
      // The sale_id and sale_time travel with the cart's use, where editSaveKOT finds them again
      // for its request.
      const ticket = { is: 'ticket', order: currentOrder(), edited: { sale_id, sale_time } } as const
      const load = () => takeOrderServerApis.loadKotToCartApi({ sale_id })
      if (await useCartFor(ticket, load)) await go('app.takeOrder')
    },

    async editSaveKOTconfirm() {
      const whole = scope.serverSalesDataClone.noOfItemsInCart ? '' : ' All its dishes are cancelled.'
      const question = `Are you sure you want to Save the KOT?${whole}`
      if (await showPopup({ title: 'Save Kot', text: question })) return scope.editSaveKOT()
      // Its dishes must not reach the kitchen a second time.
      if (await scope.clearCartB4Enter()) beginTicket(currentOrder())
    },
    editSaveKOT() {
      const kotToEdit = editedKot()
      // With no items left the request asks for the ticket's deletion instead of an empty ticket,
      // in line with the question asked before.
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
