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

/** "items.create": one action of a module. "reports": anything in that module. */
export type Right = { [M in PermissionModule]: M | `${M}.${ActionOf<M>}` }[PermissionModule]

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

/** What the server lets somebody do: an action of a module, or anything in it. */
export function hasRight(rights: UserEntitlements | undefined, right: Right): boolean {
  const [module, action] = right.split('.') as [PermissionModule, string?]
  const entry = rights?.[module]
  if (!entry) return false
  if (!action) return entry.allowAll || entry.viewOnMenu
  return entry.allowAll || !!(entry[action] as { allowed?: boolean } | undefined)?.allowed
}
