import type { CommonToolkit } from '@/frame/commonToolkit'
import type { RootState } from '@/state/rootState'

/** What the floor and the screens of a table order share. As in `SaleScreen`, each file adds what it installs. */
export interface RestaurantScreen extends RootState, CommonToolkit {}
