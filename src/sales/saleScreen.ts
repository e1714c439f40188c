import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import type { RootState } from '@/state/rootState'

/**
 * The view model of every screen that sells: the till, table orders, order counters. Each file beside this one adds the
 * members that it installs, and finds all others here, never by import, so that a screen can replace any of them:
 *
 *   declare module './saleScreen' { interface SaleScreen extends Payments {} }
 *   export interface Payments { addPayment(type: string, amount: number): void }
 *   export const payments = (scope: SaleScreen): Payments => ({ … })
 */
export interface SaleScreen extends RootState, CommonToolkit {}

/** The files' members by name; the last one installed wins. */
export type Installer = (scope: SaleScreen) => object
