import type { CommonToolkit } from '@/frame/commonToolkit'
import type { RootState } from '@/state/rootState'

/**
 * The view model of the screens on which goods are bought. As at the till, each file beside this one adds its members and
 * finds all others here, never by import:
 *
 *   declare module './purchaseScreen' { interface PurchaseScreen extends PurchasePayments {} }
 */
export interface PurchaseScreen extends RootState, CommonToolkit {}
