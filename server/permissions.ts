import type { ModuleRights, UserEntitlements } from '@/documents/entitlements'

const register = ['create', 'view', 'update', 'delete']

/** Every module that rights can be given for, with its own actions. */
const modules: Record<string, { desc: string; actions?: string[] }> = {
  home: { desc: 'Home' },
  sales: { desc: 'Sales', actions: ['makeSale', 'salesHistory'] },
  takeAway: { desc: 'Take away', actions: ['makeSale'] },
  tables: { desc: 'Tables', actions: ['takeOrder', 'takePayment'] },
  tableReservations: { desc: 'Table reservations' },
  orderCounter: { desc: 'Order counter' },
  paymentCounter: { desc: 'Payment counter' },
  homeDelivery: { desc: 'Home delivery' },
  hotel: { desc: 'Hotel' },
  items: { desc: 'Items', actions: register },
  itemKits: { desc: 'Item kits' },
  itemManagement: { desc: 'Item management' },
  placeorder: { desc: 'Place order' },
  purchases: { desc: 'Purchases' },
  customers: { desc: 'Customers', actions: register },
  suppliers: { desc: 'Suppliers', actions: register },
  employees: { desc: 'Employees', actions: register },
  payments: { desc: 'Payments' },
  loyality: { desc: 'Loyalty' },
  reports: { desc: 'Reports' },
  applicationSettings: { desc: 'Store settings', actions: ['installUpdate'] },
}

/** `everything`, or of each named module the listed actions; a module without actions is named with an empty list. */
export function permissionTree(granted: 'everything' | Record<string, string[]>): UserEntitlements {
  const entries = Object.entries(modules).map(([module, { desc, actions = [] }]): [string, ModuleRights] => {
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
  })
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
  loyality: [],
}

/** The profiles that the employee editor offers: the administrator's first, what a new employee starts with second. */
export const profiles: Record<string, UserEntitlements> = {
  adminProfile: permissionTree('everything'),
  salesProfile: permissionTree(counter),
  managerProfile: permissionTree({
    ...counter,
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
