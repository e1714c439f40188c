import type { SaleState } from '@/documents/openSale'
import type { CommonToolkit } from '@/frame/commonToolkit'
import type { SearchText } from '@/frame/finding/searchText'
import type { RootState } from '@/state/rootState'
import type { ServerSalesDataClone } from './salesDataSvc'

/** What outlives the screens: the open sale, which all share, and a search text for each kind of them. */
export interface SharedRecords {
  /** The open sale as the server last sent it. */
  serverSalesDataClone: ServerSalesDataClone
  searchText: SearchText
}

/**
 * The view model of every screen that sells: the till, table orders, order counters. Each file beside this one adds the
 * members that it installs, and finds all others here, never by import, so that a screen can replace any of them:
 *
 *   declare module './saleScreen' { interface SaleScreen extends Payments {} }
 *   export interface Payments { addPayment(type: string, amount: number): void }
 *   export const payments = (scope: SaleScreen): Payments => ({ … })
 */
export interface SaleScreen extends RootState, CommonToolkit, SharedRecords {
  // These three differ with the kind of screen, which brings its own: the members that are the same for all call them.
  removeCustomer(): void
  /** Pays the whole sale in cash, and finishes it. */
  quickPayConfirmed(amount: number): unknown
  /** What follows a finished sale. */
  afterCompleteSale(sale: SaleState): void
}
