/** Every module that rights can be given for, with its own actions. */
export const permissionModules = {
  home: { desc: 'Home', actions: [] },
  sales: { desc: 'Sales', actions: ['makeSale', 'salesHistory'] },
  takeAway: { desc: 'Take away', actions: ['makeSale'] },
  tables: { desc: 'Tables', actions: ['takeOrder', 'takePayment'] },
  tableReservations: { desc: 'Table reservations', actions: [] },
  orderCounter: { desc: 'Order counter', actions: [] },
  paymentCounter: { desc: 'Payment counter', actions: [] },
  homeDelivery: { desc: 'Home delivery', actions: [] },
  hotel: { desc: 'Hotel', actions: [] },
  items: { desc: 'Items', actions: ['create', 'view', 'update', 'delete'] },
  itemKits: { desc: 'Item kits', actions: [] },
  itemManagement: { desc: 'Item management', actions: [] },
  placeorder: { desc: 'Place order', actions: [] },
  purchases: { desc: 'Purchases', actions: [] },
  customers: { desc: 'Customers', actions: ['create', 'view', 'update', 'delete'] },
  suppliers: { desc: 'Suppliers', actions: ['create', 'view', 'update', 'delete'] },
  employees: { desc: 'Employees', actions: ['create', 'view', 'update', 'delete'] },
  payments: { desc: 'Payments', actions: [] },
  loyality: { desc: 'Loyalty', actions: [] },
  reports: { desc: 'Reports', actions: [] },
  applicationSettings: { desc: 'Store settings', actions: ['installUpdate'] },
} as const satisfies Record<string, { desc: string; actions: readonly string[] }>

type Modules = typeof permissionModules

export type PermissionModule = keyof Modules
export type ActionOf<Module extends PermissionModule> = Modules[Module]['actions'][number]

/** "items.create": one action of a module. "items": anything in that module. "items.*": all of it. */
export type Right = { [M in PermissionModule]: M | `${M}.${ActionOf<M> | '*'}` }[PermissionModule]

/** One module of the permission tree; beside these stand its actions, each with `allowed`. */
export interface ModuleRights {
  desc: string
  allowAll: boolean
  allowNone: boolean
  viewOnMenu: boolean
  [action: string]: unknown
}

export type UserEntitlements = Record<string, ModuleRights | undefined>

/** `allowed` of an action; a missing module or action counts as not allowed. */
export const isAllowed = <Module extends PermissionModule>(
  rights: UserEntitlements | undefined,
  module: Module,
  action: ActionOf<Module>,
): boolean => !!(rights?.[module]?.[action] as { allowed?: boolean } | undefined)?.allowed

const isTicked = (entry: ModuleRights, action: string): boolean =>
  !!(entry[action] as { allowed?: boolean } | undefined)?.allowed

/** Whoever may do each single thing in a module may do all of it; but installing updates is a small part of the settings. */
function isWhole(module: string, entry: ModuleRights): boolean {
  const actions: readonly string[] = permissionModules[module as PermissionModule]?.actions ?? []
  const isAllThereIs = !!actions.length && module !== 'applicationSettings'
  return entry.allowAll || (isAllThereIs && actions.every((action) => isTicked(entry, action)))
}

/** What the server lets somebody do: an action of a module, anything in it, or all of it. */
export function hasRight(rights: UserEntitlements | undefined, right: Right): boolean {
  const [module, action] = right.split('.') as [PermissionModule, string?]
  const entry = rights?.[module]
  if (!entry) return false
  if (!action) return entry.allowAll || entry.viewOnMenu
  if (action === '*') return isWhole(module, entry)
  return entry.allowAll || isTicked(entry, action)
}

export const hasRestaurant = (appType: string | undefined): boolean =>
  appType === 'restaurant' || appType === 'lodging'

/** Any one of them is enough to sell and to be paid. */
export const sellers: Right[] = [
  'sales.makeSale',
  'takeAway.makeSale',
  'tables.takePayment',
  'paymentCounter',
  'homeDelivery',
  'hotel',
]

export const maySell = (rights: UserEntitlements | undefined): boolean =>
  sellers.some((right) => hasRight(rights, right))

/** Besides modules, trees hold "restaurant": what its screens read, in one place. */
const ofRestaurants = ['restaurant', 'takeAway', 'tables', 'tableReservations', 'hotel']
const ofCrm = ['home', 'customers', 'employees', 'loyality', 'reports', 'applicationSettings']

function isHere(module: string, appType: string | undefined): boolean {
  if (appType === 'crm') return ofCrm.includes(module)
  // A restaurant sells at its tables, as take-away and at its counters.
  if (appType === 'restaurant') return module !== 'sales'
  return hasRestaurant(appType) || !ofRestaurants.includes(module)
}

/** What a tree says of modules that this kind of shop has: the rest allows nothing, and hinders nobody. */
export const rightsHere = (tree: UserEntitlements, appType: string | undefined): UserEntitlements =>
  Object.fromEntries(Object.entries(tree ?? {}).filter(([module]) => isHere(module, appType)))

/** "items", "items.create" and so on: all that a permission tree allows, under whatever names it brings. */
function allowedIn(tree: UserEntitlements): string[] {
  return Object.entries(tree ?? {}).flatMap(([module, entry]) => {
    if (!entry || typeof entry !== 'object') return []
    const { allowAll, viewOnMenu, ...more } = entry
    const actions = Object.entries(more).filter(
      ([, action]) => (action as { allowed?: unknown } | null)?.allowed,
    )
    const named = [...(allowAll ? ['*'] : []), ...actions.map(([name]) => name)]
    return [...(allowAll || viewOnMenu ? [module] : []), ...named.map((action) => `${module}.${action}`)]
  })
}

/** The first right of the tree that whoever has these rights could not give, because they lack it themselves. */
export const lackingRight = (rights: UserEntitlements, wanted: UserEntitlements): string | undefined =>
  allowedIn(wanted).find((right) => !hasRight(rights, right as Right))
