import { hasRight, type Right, type UserEntitlements } from '@/documents/entitlements'
import type { ModuleName, StateName } from './navigationStates'
import { moduleOf } from './screenGroups'

const selling: Right[] = [
  'sales',
  'takeAway',
  'tables',
  'hotel',
  'homeDelivery',
  'orderCounter',
  'paymentCounter',
]

/** By a screen's module: the rights of which any one opens it. Without any, everybody may. */
const rights: Record<ModuleName, Right[]> = {
  Login: [],
  Common: [],
  kassaroServer: [],
  demoAppTemplates: ['applicationSettings.*'],
  Notes: [],
  Promo: ['customers.update'],
  Settings: ['applicationSettings.*'],
  Feedback: ['applicationSettings.*'],
  AppSettingConfig: ['itemManagement'],
  Items: ['items'],
  ItemKits: ['itemKits'],
  UpdateStock: ['items.update'],
  Bom: ['items.update'],
  ProductionPlanning: ['items.update'],
  Placeorder: ['placeorder'],
  Suppliers: ['suppliers'],
  Receivings: ['purchases'],
  Payments: ['payments'],
  Customers: ['customers'],
  Employees: ['employees'],
  Loyality: ['loyality'],
  Loyalty: ['loyality', 'applicationSettings.*'],
  Reports: ['reports'],
  iotTemplates: ['reports'],
  Sales: selling,
  SalesReturns: selling,
  CounterOrder: ['orderCounter', 'paymentCounter'],
  Restaurant: ['tables'],
  Reservations: ['tables', 'tableReservations'],
  HomeDelivery: ['homeDelivery'],
  Saloon: ['sales'],
}

/** Screens that differ from the others of their folder. */
const ownRights: Partial<Record<StateName, Right[]>> = {
  // Every pharmacy shows its doctors.
  'app.doctors': [],
  // It mails the shop's figures to whoever is named.
  'app.autoReporter': ['reports', 'applicationSettings.*'],
  // Waiters who are not paid themselves show the bill.
  'app.restaurantpayment': ['tables.takePayment'],
  'app.restaurantcheckOut': ['tables.takePayment'],
  'app.counterOrder': ['orderCounter'],
  'app.counterPayment': ['paymentCounter'],
  // An owner's phone shows these lists in one way.
  'app.iotCustomers': ['customers'],
  'app.iotItems': ['items'],
  'app.iotItemKits': ['itemKits'],
  'app.iotEmployees': ['employees'],
  'app.iotSuppliers': ['suppliers'],
  'app.iotGiftCards': ['loyality'],
}

/** Registers in which other screens let somebody pick a customer, a supplier or a new item. */
const pickedFrom = ['Customers', 'Suppliers', 'Items']

/** Whether somebody with these rights gets to a screen, asked for by another screen or by its address. */
export function mayOpen(
  state: StateName,
  entitlements: UserEntitlements | undefined,
  byAddress: boolean,
): boolean {
  const module = moduleOf(state) as ModuleName
  if (!byAddress && pickedFrom.includes(module)) return true
  const needed = ownRights[state] ?? rights[module]
  return !needed.length || needed.some((right) => hasRight(entitlements, right))
}
