/*
 * Turns the key of a menu entry into a screen and opens it. Campaign keys are looked up first,
 * then the table of screens; a key in neither is taken as the screen's name. The same lookup
 * serves the menus, which use it to check rights and to find the entry of the shown screen.
 * Opening also records the key in rootState, because several keys can share one screen.
 */
import { rootState } from '@/state/rootState'
import { campaignKeys, crmService } from '@/crm/crmService'
import { maySell } from '@/documents/entitlements'
import { go, mayLeaveFor, type StateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { useCartFor } from '@/sales/openCart'

declare module '@/state/rootState' {
  interface RootState {
    /** The key of the menu entry that was chosen last. */
    openedModule?: string
  }
}

type Opening = readonly [state: StateName, params?: StateParams]

/**
 * A screen does not lead back to one key: hotel, iTakeAway and iSales all open app.abstractSales.
 * Two keys may also differ in their parameters alone, as iCustomers and app.customers do.
 */
const screens: Record<string, Opening> = {
  iotHome: ['app.iotHome'],
  iotReports: ['app.iotReports'],
  iotCustomers: ['app.iotCustomers'],
  iotItems: ['app.iotItems'],
  iotSuppliers: ['app.iotSuppliers'],
  iotEmployees: ['app.iotEmployees'],
  iotItemKits: ['app.iotItemKits'],
  iotGiftCards: ['app.iotGiftCards'],
  iDoctors: ['app.doctors'],
  iRestaurant: ['app.restaurant'],
  iReservation: ['app.reservationsMain'],
  // A room is sold like other goods.
  hotel: ['app.abstractSales'],
  iHomeDelivery: ['app.homeDeliveryRetail'],
  iTakeAway: ['app.abstractSales'],
  orders4Payment: ['app.counterOrder'],
  PaymentsPending: ['app.counterPayment'],
  iCustomers: ['app.customers'],
  iItems: ['app.items'],
  iItemKits: ['app.itemKits'],
  iSuppliers: ['app.suppliers'],
  iReports: ['app.reports'],
  iRecevings: ['app.receivings'],
  iSales: ['app.abstractSales'],
  iSalesReturns: ['app.salesreturns'],
  iEmployees: ['app.employees'],
  icustomersLoyality: ['app.customersLoyality'],
  iStoreConfig: ['app.storeConfig'],
  iHome: ['app.iHome'],
  ItemstoBordered: ['app.ItemstoBordered'],
  iNotes: ['app.notes'],
  dbManagersAndTimeMachine: ['app.dbManagersAndTimeMachine'],
  iShops: ['app.servers'],
  appSettingConfig: ['app.appSettingConfig'],
  payments: ['app.payments'],
  promo: ['app.promo'],
  'feedback-main': ['app.feedback-main'],
  'app.storeConfig': ['app.storeConfig', { from: 'app.promo' }],
  'app.customers': ['app.customers', { from: 'app.promo' }],
  promoEmployees: ['app.employees', { from: 'app.promo' }],
}

const campaignModes: Record<string, () => void> = {
  ...campaignKeys,
  'app.campaign': () => crmService.init(),
}

/** A key that no table holds is the name of a screen itself. */
export const screenOf = (key: string): StateName =>
  campaignModes[key] ? 'app.campaign' : (screens[key]?.[0] ?? (key as StateName))

/** Opens the screen of a menu key. */
export async function changeState(key: string): Promise<void> {
  rootState.openedModule = key
  const setMode = campaignModes[key]
  if (setMode) {
    // On the campaign screen itself the mode changes only after the user agrees to leave, so a
    // refusal keeps the old one. The init functions then take the place of navigation.
    const isShown = rootState.currentState === 'app.campaign'
    if (isShown && !(await mayLeaveFor('app.campaign'))) return
    setMode()
    return isShown ? crmService.triggerInitFunctions() : go('app.campaign')
  }
  if (screenOf(key) === 'app.abstractSales') {
    // The cart is made free only for whoever really leaves.
    if (!(await mayLeaveFor('app.abstractSales')) || !(await useCartFor({ is: 'counterSale' }))) return
    rootState.wouldLose = undefined
  }
  // Whoever only looks after past sales gets to those.
  if (key === 'iSales' && !maySell(rootState.userEntitlements)) return go('app.managesales')
  // A key outside the table has no parameters; promoEmployees, for one, hands over where it came
  // from.
  await go(screenOf(key), screens[key]?.[1])
}
