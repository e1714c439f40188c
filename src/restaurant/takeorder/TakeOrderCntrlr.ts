import { onScopeDispose } from 'vue'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { salesControllerCommonSvc } from '@/sales/salesControllerCommonSvc'
import { listen } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { installAll } from '@/state/scope'
import { restaurantControllerCommonSvc } from '../tables/restaurantControllerCommonSvc'
import { orderCart } from './orderCart'
import { orderCustomer } from './orderCustomer'
import { sendTicket } from './sendTicket'
import { sentTickets } from './sentTickets'
import { cartUse, isAtTable, isSent } from '@/sales/cartUse'
import { claimCart, useCartFor } from '@/sales/openCart'
import { currentOrder } from './servedOrder'
import { tableBill } from './tableBill'
import { takeOrderDataSvc } from './takeOrderDataSvc'
import type { TakeOrderScreen } from './takeOrderScreen'

const stepBack: Partial<Record<StateName, StateName>> = {
  'app.restkotcart': 'app.takeOrder',
  'app.showkotdets': 'app.takeOrder',
  'app.restaurantCart': 'app.takeOrder',
  'app.restaurantpayment': 'app.takeOrder',
  'app.restaurantcheckOut': 'app.restaurantpayment',
}

const ordering: readonly (StateName | undefined)[] = ['app.takeOrder', 'app.restkotcart']
const paying: readonly (StateName | undefined)[] = [
  'app.restaurantCart',
  'app.restaurantpayment',
  'app.restaurantcheckOut',
]

/** Every screen of a table order, from the first dish to the receipt. What lasts from one to the next stands in `currentOrder()`. */
export function TakeOrderCntrlr(screen: RootState): TakeOrderScreen {
  restaurantControllerCommonSvc.getRestaurantCommonfunctions(screen)
  salesControllerCommonSvc.getSalesCartfunctions(screen, {
    serverSalesDataClone: takeOrderDataSvc.getserverCart(),
    searchText: takeOrderDataSvc.getsearchText(),
  })
  const scope = installAll<TakeOrderScreen>(screen, [
    orderCart,
    sendTicket,
    sentTickets,
    orderCustomer,
    tableBill,
  ])
  const { currentState } = rootState
  const order = currentOrder()

  rootState.goBack = async () => {
    const next = stepBack[currentState!] ?? 'app.permitted_modules'
    // Where dishes are chosen, the bill makes room for them.
    if (next !== 'app.takeOrder' || (await useCartFor({ is: 'ticket', order }))) await go(next)
  }

  // The browser's own buttons lead to screens of orders that were sent or paid, and of bills that were left.
  const use = cartUse()
  if (!isAtTable(use) || isSent(use)) void go('app.restaurant')
  else if (use.is === 'ticket' && paying.includes(currentState)) void go('app.takeOrder')
  else if (use.is === 'tableBill' && ordering.includes(currentState)) void claimCart({ is: 'ticket', order })

  const look = () => scope.changeSale(() => scope.lookAtSale())
  void look().then(() => scope.addingItemFromSales())
  // Whatever was asked for as the connection broke may have been done.
  onScopeDispose(listen('backInTouch', () => scope.isReceiptMode || void look()))
  return scope
}
