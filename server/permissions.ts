import { permissionModules, type ModuleRights, type UserEntitlements } from '@/documents/entitlements'

const register = ['create', 'view', 'update', 'delete']

/** `everything`, or of each named module the listed actions; a module without actions is named with an empty list. */
export function permissionTree(granted: 'everything' | Record<string, string[]>): UserEntitlements {
  const entries = Object.entries<{ desc: string; actions: readonly string[] }>(permissionModules).map(
    ([module, { desc, actions }]): [string, ModuleRights] => {
      const all = granted === 'everything'
      const own = all ? actions : granted[module]
      const allowed = actions.map((action) => [action, { allowed: !!own?.includes(action) }])
      const entry: ModuleRights = {
        desc,
        // A module without actions is allowed as a whole.
        allowAll: !!own && own.length === actions.length,
        allowNone: !own,
        viewOnMenu: !!own,
        ...Object.fromEntries(allowed),
      }
      if (module === 'sales') {
        // The sales screens read the right to see past sales one level further down.
        const history = !!own?.includes('salesHistory')
        entry.salesHistory = { allowed: history, view: { allowed: history } }
      }
      return [module, entry]
    },
  )
  const tree = Object.fromEntries(entries)
  const { orderCounter, paymentCounter } = tree
  tree.restaurant = { ...tree.tables!, desc: 'Restaurant', orderCounter, paymentCounter }
  return tree
}

const counter = {
  home: [],
  sales: ['makeSale', 'salesHistory'],
  takeAway: ['makeSale'],
  tables: ['takeOrder', 'takePayment'],
  tableReservations: [],
  orderCounter: [],
  paymentCounter: [],
  homeDelivery: [],
  hotel: [],
  items: ['view'],
  customers: ['create', 'view', 'update'],
  payments: [],
}

/** The profiles that the employee editor offers: the administrator's first, what a new employee starts with second. */
export const profiles: Record<string, UserEntitlements> = {
  adminProfile: permissionTree('everything'),
  salesProfile: permissionTree(counter),
  managerProfile: permissionTree({
    ...counter,
    loyality: [],
    items: register,
    itemKits: [],
    itemManagement: [],
    placeorder: [],
    purchases: [],
    customers: register,
    suppliers: register,
    reports: [],
  }),
}
