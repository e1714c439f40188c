import type { SaleScreen } from '@/sales/saleScreen'
import type { RestaurantScreen } from '../tables/restaurantScreen'

/** The view model of every screen that serves a table order. As in `SaleScreen`, each file adds what it installs. */
export interface TakeOrderScreen extends SaleScreen, RestaurantScreen {}
