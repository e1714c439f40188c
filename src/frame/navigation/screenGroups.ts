import { navigationStates, type StateName } from './navigationStates'

/** Each group of modules has a quiet colour of its own; what sells keeps the brand's. */
const groups = {
  'of-goods': ['Items', 'ItemKits', 'UpdateStock', 'Bom', 'ProductionPlanning'],
  'of-buying': ['Suppliers', 'Receivings', 'Placeorder'],
  'of-people': ['Customers', 'Employees', 'Loyality', 'Loyalty', 'Promo'],
  'of-figures': ['Reports', 'iotTemplates'],
  'of-shop': ['Settings', 'AppSettingConfig', 'Feedback', 'Notes', 'demoAppTemplates'],
}

const tints = new Map(
  Object.entries(groups).flatMap(([tint, modules]) => modules.map((module) => [module, tint])),
)

/** Selling needs the room that the open menu would take. */
const selling = ['Sales', 'SalesReturns', 'Restaurant', 'CounterOrder', 'Saloon']

/** The module that a screen belongs to. */
export const moduleOf = (state: StateName | undefined): string => (state && navigationStates[state]) ?? ''

export const tintOf = (state: StateName | undefined): string | undefined => tints.get(moduleOf(state))

export const isSelling = (state: StateName | undefined): boolean => selling.includes(moduleOf(state))
