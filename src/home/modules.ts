/*
 * Decides which ways into the modules somebody is offered, and which of them belongs to the shown
 * screen. The tables of rows are built once, on loading; app type, rights and network are read
 * from rootState whenever a list is asked for, so whatever depends on them has to be a function.
 * One filter turns rows into entries for both the grouped side menu and the flat home list. The
 * way back, from the current screen to an entry, compares screens and modules and uses the key
 * that changeState recorded last.
 */
import {
  albumsOutline,
  bagCheckOutline,
  barChartOutline,
  bedOutline,
  bicycleOutline,
  calendarOutline,
  cardOutline,
  cartOutline,
  cashOutline,
  chatbubblesOutline,
  clipboardOutline,
  cubeOutline,
  fileTrayStackedOutline,
  giftOutline,
  medkitOutline,
  megaphoneOutline,
  peopleOutline,
  personAddOutline,
  pricetagsOutline,
  receiptOutline,
  restaurantOutline,
  settingsOutline,
  storefrontOutline,
  walletOutline,
} from 'ionicons/icons'
import { crmEntries } from '@/crm/crmEntries'
import { moduleOf, tintOf } from '@/frame/navigation/screenGroups'
import { mayOpen } from '@/frame/navigation/screenRights'
import { hasRight, maySell, type PermissionModule } from '@/documents/entitlements'
import { isSalon } from '@/documents/settingsDocument'
import { appointmentDataSvc } from '@/intake/salon/appointmentDataSvc'
import { rootState } from '@/state/rootState'
import { screenOf } from './changeState'

/** One way into a module, in the side menu or on the home list. */
export interface ModuleEntry {
  label: string
  /**
   * What changeState takes and screenOf resolves. It also tells apart entries that open the same
   * screen.
   */
  key: string
  icon: string
  /** The colour of its group. */
  tint?: string
}

/**
 * Groups without entries are dropped, so a heading always has at least one below it.
 */
export interface MenuGroup {
  heading: string
  entries: ModuleEntry[]
}

interface ModuleRow {
  /**
   * A function where the name depends on the kind of shop, which may change after the table was
   * built.
   */
  label: string | (() => string)
  key: string
  icon: string
  /** The module of the permission tree whose `viewOnMenu` decides. */
  right?: PermissionModule
  /**
   * A row without this function has no such condition, but one whose function returns undefined is
   * hidden.
   */
  when?: () => boolean | undefined
}

/**
 * An app type that is not set matches none, so a negated check such as hasTill is then true.
 */
const isApp = (...types: string[]) => types.includes(rootState.appType ?? '')
/** A new salon makes its first chair among them. */
const takesAppointments = () =>
  isSalon(rootState.ConfigurationsData) || appointmentDataSvc.getAllResource().length > 0
/** Whoever only installs updates has nothing to set. */
const maySet = () => hasRight(rootState.userEntitlements, 'applicationSettings.*')
const itemsLabel = () => (isApp('restaurant') ? 'Menu Items' : 'Items')
const kitsLabel = () => (isApp('restaurant') ? 'Combos' : 'ItemKits')

/**
 * "satisfies" checks each row and still keeps the names of the rows known, so a misspelt rows.x
 * does not compile. The lists below share these rows or spread them into copies; a "when" given in
 * a copy replaces the row's own and is not added to it.
 */
const rows = {
  restaurant: { label: 'Restaurant', key: 'iRestaurant', icon: restaurantOutline, right: 'tables' },
  hotel: { label: 'Hotel', key: 'hotel', icon: bedOutline, right: 'hotel' },
  takeAway: { label: 'Take Away', key: 'iTakeAway', icon: bagCheckOutline, right: 'takeAway' },
  reservations: {
    label: 'Reservations',
    key: 'iReservation',
    icon: calendarOutline,
    right: 'tableReservations',
  },
  customers: { label: 'Customers', key: 'iCustomers', icon: peopleOutline, right: 'customers' },
  doctors: { label: 'Doctors', key: 'iDoctors', icon: medkitOutline, when: () => isApp('pharmacy') },
  items: { label: itemsLabel, key: 'iItems', icon: cubeOutline, right: 'items' },
  itemKits: { label: kitsLabel, key: 'iItemKits', icon: albumsOutline, right: 'itemKits' },
  placeOrders: {
    label: 'Place Orders',
    key: 'ItemstoBordered',
    icon: fileTrayStackedOutline,
    right: 'placeorder',
  },
  suppliers: { label: 'Suppliers', key: 'iSuppliers', icon: storefrontOutline, right: 'suppliers' },
  reports: { label: 'Reports', key: 'iReports', icon: barChartOutline, right: 'reports' },
  purchases: { label: 'Purchases', key: 'iRecevings', icon: receiptOutline, right: 'purchases' },
  sales: { label: 'Sales', key: 'iSales', icon: cartOutline, right: 'sales' },
  appointments: {
    label: 'Appointments',
    key: 'app.appointments',
    icon: calendarOutline,
    right: 'sales',
    // Seeing sales on the menu is not enough here: the user must also be allowed to sell.
    when: () => takesAppointments() && maySell(rootState.userEntitlements),
  },
  payments: { label: 'Payments', key: 'payments', icon: cardOutline, right: 'payments' },
  homeDelivery: { label: 'Home Delivery', key: 'iHomeDelivery', icon: bicycleOutline, right: 'homeDelivery' },
  orderCounter: {
    label: 'Order Counter',
    key: 'orders4Payment',
    icon: clipboardOutline,
    right: 'orderCounter',
  },
  paymentCounter: {
    label: 'Payment Counter',
    key: 'PaymentsPending',
    icon: cashOutline,
    right: 'paymentCounter',
  },
  employees: { label: 'Employees', key: 'iEmployees', icon: personAddOutline, right: 'employees' },
  loyalty: { label: 'Loyalty', key: 'icustomersLoyality', icon: giftOutline, right: 'loyality' },
  itemManagement: {
    label: 'Item Management',
    key: 'appSettingConfig',
    icon: pricetagsOutline,
    right: 'itemManagement',
  },
  storeConfig: {
    label: 'StoreConfig',
    key: 'iStoreConfig',
    icon: settingsOutline,
    right: 'applicationSettings',
    when: maySet,
  },
  feedback: {
    label: 'Feedback',
    key: 'feedback-main',
    icon: chatbubblesOutline,
    right: 'applicationSettings',
    when: maySet,
  },
  crm: { label: 'CRM', key: 'promo', icon: megaphoneOutline },
} satisfies Record<string, ModuleRow>

/**
 * This flag and the app type are separate conditions. With the flag set and the type "lodging",
 * the side menu offers Hotel as well as Sales; with the type "restaurant", Sales is left out.
 */
const inRestaurants = () => rootState.restaurant
const hasTill = () => !isApp('restaurant')

/** The order of the entries is that of the menu; a heading stands over each run of them. */
const sideMenu: Record<string, ModuleRow[]> = {
  Service: [
    { ...rows.restaurant, when: inRestaurants },
    { ...rows.reservations, when: inRestaurants },
    { ...rows.hotel, when: inRestaurants },
    { ...rows.takeAway, when: inRestaurants },
  ],
  People: [rows.customers, rows.doctors],
  Goods: [rows.items, rows.itemKits, rows.placeOrders, rows.suppliers],
  Business: [
    rows.reports,
    rows.purchases,
    { ...rows.sales, when: hasTill },
    rows.appointments,
    rows.payments,
    rows.homeDelivery,
    rows.orderCounter,
    rows.paymentCounter,
  ],
  Team: [rows.employees, rows.loyalty],
  Shop: [rows.itemManagement, rows.storeConfig, rows.feedback],
}

/**
 * Takes the place of the whole side menu in a crm shop, so equal headings in the two tables never
 * meet.
 */
const crmMenu: Record<string, ModuleRow[]> = {
  People: crmEntries.people,
  Campaigns: [...crmEntries.days, ...crmEntries.campaigns],
  Shop: crmEntries.settings,
}

/**
 * A network that is not known counts as none, and neither that nor wifi is away. With showIOT set,
 * "cellular" is.
 */
const isAwayFromShop = () =>
  !!rootState.showIOT && !['wifi', 'none'].includes(rootState.Network_type ?? 'none') && !isApp('crm')

/** Each with the right that opens the same in the shop. */
const remoteDashboard: ModuleRow[] = Object.entries({
  iotHome: 'reports',
  iotReports: 'reports',
  iotCustomers: 'customers',
  iotItems: 'items',
  iotItemKits: 'itemKits',
  iotEmployees: 'employees',
  iotSuppliers: 'suppliers',
  iotGiftCards: 'loyality',
} as const).map(([key, right]) => ({ label: key, key, icon: walletOutline, right, when: isAwayFromShop }))

/**
 * In the order of the home list, which differs from the side menu. Restaurant and TakeAway ask for
 * the app type here, not for the flag, so a lodging shop finds them in its side menu alone. Store
 * Config changes only its label and keeps its condition.
 */
const homeList: ModuleRow[] = [
  { ...rows.restaurant, when: () => isApp('restaurant') },
  { ...rows.takeAway, label: 'TakeAway', when: () => isApp('restaurant') },
  rows.customers,
  rows.doctors,
  rows.items,
  rows.itemKits,
  rows.suppliers,
  rows.reports,
  rows.crm,
  { ...rows.placeOrders, label: 'Place Order' },
  rows.purchases,
  { ...rows.sales, when: hasTill },
  rows.appointments,
  rows.homeDelivery,
  rows.employees,
  rows.loyalty,
  rows.payments,
  rows.itemManagement,
  { ...rows.storeConfig, label: 'Store Config' },
]

/**
 * A row has to pass three checks: its right is visible on the menu, its condition holds, and its
 * screen may be opened. One without a right skips the first, so for CRM the last check alone
 * decides. Right and condition are then left behind, and the label is settled.
 */
const offered = (list: ModuleRow[]): ModuleEntry[] =>
  list
    .filter(
      ({ key, right, when }) =>
        (!right || rootState.userEntitlements?.[right]?.viewOnMenu) &&
        (!when || when()) &&
        mayOpen(screenOf(key), rootState.userEntitlements, true),
    )
    .map(({ label, key, icon }) => ({
      label: typeof label === 'string' ? label : label(),
      key,
      icon,
      tint: tintOf(screenOf(key)),
    }))

/**
 * The remote dashboard is spread in last and so ends the menu; a crm shop does not get it.
 */
export const sideMenuGroups = (): MenuGroup[] =>
  Object.entries(isApp('crm') ? crmMenu : { ...sideMenu, 'Away from the shop': remoteDashboard })
    .map(([heading, list]) => ({ heading, entries: offered(list) }))
    .filter(({ entries }) => entries.length)

/**
 * Leaves out rows that name no right, such as Doctors and CRM: they can show for somebody who was
 * granted no module.
 */
const byRight = (list: ModuleRow[]) => offered(list.filter(({ right }) => right))
const entriesOf = (menu: Record<string, ModuleRow[]>) => Object.values(menu).flat()

/**
 * Counters, reservations and others stand in the side menu alone, which opens on every screen but this one. Whoever has
 * nothing else finds them here.
 */
export function homeEntries(): ModuleEntry[] {
  if (isApp('crm')) return offered(entriesOf(crmMenu))
  const own = offered(homeList)
  // Somebody in a lodging shop with the right to the hotel alone has nothing by right on the home
  // list and gets Hotel from the side menu. What the home list still offers in that case names no
  // right, and what is added does, so no entry comes twice.
  return byRight(homeList).length ? own : [...own, ...byRight(entriesOf(sideMenu))]
}

/** The menu entry of the shown screen; where several open the same one, that which was chosen last. */
export function currentEntry(entries: ModuleEntry[]): ModuleEntry | undefined {
  const { currentState, openedModule } = rootState
  // Same module, though perhaps another of its screens; the next step narrows this to the very
  // screen.
  const near = entries.filter(({ key }) => moduleOf(screenOf(key)) === moduleOf(currentState))
  const exact = near.filter(({ key }) => screenOf(key) === currentState)
  const chosen = (those: ModuleEntry[]) => those.find(({ key }) => key === openedModule)
  // On app.abstractSales, Hotel, Take Away and Sales all match exactly: with iTakeAway chosen last
  // it is Take Away, with an unrelated key the first in the list. Without an exact match a single
  // neighbour is taken, but among several only the chosen one, else none.
  return chosen(exact) ?? exact[0] ?? (near.length > 1 ? chosen(near) : near[0])
}

/** What people call the part of the app that is shown. */
export function currentModuleName(): string {
  // The side menu comes first, so its wording wins where the lists differ: "Take Away" before
  // "TakeAway".
  const entries = [...sideMenuGroups().flatMap((group) => group.entries), ...homeEntries()]
  const module = moduleOf(rootState.currentState)
  // An entry in both lists counts as two neighbours, so currentEntry may find none on a further
  // screen of its module. The first entry of that module then gives the name, and without one the
  // module's own name is shown.
  const entry = currentEntry(entries) ?? entries.find(({ key }) => moduleOf(screenOf(key)) === module)
  return entry?.label ?? module
}
