import { installCommonToolkit } from '@/frame/commonToolkit'
import type { RootState } from '@/state/rootState'
import { installAll } from '@/state/scope'
import type { RestaurantScreen } from './restaurantScreen'
import { tableForms } from './tableForms'
import { tableOrders } from './tableOrders'

export const restaurantControllerCommonSvc = {
  /** Makes a screen one of the restaurant's; what it installs afterwards stands in place of these members. */
  getRestaurantCommonfunctions: (screen: RootState): RestaurantScreen =>
    installAll<RestaurantScreen>(installCommonToolkit(screen), [tableForms, tableOrders]),
}
