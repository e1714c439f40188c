import { newRequestId } from '@/api/requestId'
import { takeOrderServerApis, type KotRequest } from '@/api/takeOrderServerApis'
import type { Kot } from '@/documents/table'
import { messageOf } from '@/frame/writing/errorMessage'
import { go } from '@/frame/navigation/navigation'
import { showingErrors } from '@/frame/dialogs/showingErrors'
import { showPopup } from '@/frame/dialogs/popups'
import { hasGoods, salesDataSvc } from '@/sales/salesDataSvc'
import { cartUse, setCartUse } from '@/sales/cartUse'
import { tableTitle, whatIsLost } from '@/sales/givenUp'
import { emptyCart, mayGiveUp, placeInCart, returnTo, useCartFor } from '@/sales/openCart'
import { servedOrder, currentOrder } from './servedOrder'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import type { TakeOrderScreen } from './takeOrderScreen'
import { deliverTicket, noteTicket, type SentTicket } from './ticketDelivery'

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

function editedKot() {
  const use = cartUse()
  return use.is === 'ticket' ? use.edited : undefined
}

export function sendTicket(scope: TakeOrderScreen): SendTicket {
  const orError = showingErrors(() => scope)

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
    const use = cartUse() as SentTicket['use']
    const sent = { use, lost: whatIsLost(use) ?? '' }
    async function deliver(hasPlace = placeInCart()): Promise<void> {
      try {
        await deliverTicket(ticket, sent, hasPlace)
      } catch (error) {
        // The end of a login closes the question.
        const isForgotten =
          rootState.isLoggedIn &&
          (await mayGiveUp({ title: tableTitle(order), text: `${messageOf(error)}. ${sent.lost}` }))
        if (!rootState.isLoggedIn) afterLogin(() => void salesDataSvc.inTurn(() => deliver()))
        else if (isForgotten) await emptyCart(use).catch(scope.handleError)
        else await returnTo(use)
      }
    }
    noteTicket(ticket, sent)
    const hasPlace = placeInCart()
    void salesDataSvc.inTurn(() => deliver(hasPlace))
    setCartUse()
    scope.clearDeliveryTxnData()
    scope.serverSalesDataClone.underWay = []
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
      if (hasGoods(scope.serverSalesDataClone))
        send({ guests: servedOrder().guests || 1, isNewOrder: !!order.newOrder4table })
      void go(leadsBack ? 'app.reservationsMain' : 'app.restaurant')
    },

    openEditKot: orError(async ({ sale_id, sale_time }: Kot) => {
      scope.closekotdetails()
      scope.closeKOTs()
      const ticket = { is: 'ticket', order: currentOrder(), edited: { sale_id, sale_time } } as const
      const load = () => takeOrderServerApis.loadKotToCartApi({ sale_id })
      if (await useCartFor(ticket, load)) await go('app.takeOrder')
    }),

    async editSaveKOTconfirm() {
      const whole = scope.serverSalesDataClone.noOfItemsInCart ? '' : ' All its dishes are cancelled.'
      const question = `Are you sure you want to Save the KOT?${whole}`
      if (await showPopup({ title: 'Save Kot', text: question })) return scope.editSaveKOT()
      // Its dishes must not reach the kitchen a second time.
      setCartUse({ is: 'ticket', order: currentOrder() })
      await scope.clearCartB4Enter()
    },
    editSaveKOT() {
      const kotToEdit = editedKot()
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
