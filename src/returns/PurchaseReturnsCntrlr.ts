import type { RootState } from '@/state/rootState'
import { returnPages } from './returnPages'
import { salesReturnsDataSvc } from './salesReturnsDataSvc'

/** Goods that go back to their supplier. */
export const PurchaseReturnsCntrlr = (screen: RootState) =>
  returnPages(screen, {
    returnObj: salesReturnsDataSvc.purchaseReturnDataObj,
    returnType: 'purchase',
    finder: 'app.purchasereturns',
    cart: 'app.purchasereturnscart',
  })
