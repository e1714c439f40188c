import type { RootState } from '@/state/rootState'
import { returnPages } from './returnPages'
import { salesReturnsDataSvc } from './salesReturnsDataSvc'

/** Goods that customers bring back. */
export const SalesReturnsCntrlr = (screen: RootState) =>
  returnPages(screen, {
    returnObj: salesReturnsDataSvc.salesReturnDataObj,
    returnType: 'sales',
    finder: 'app.salesreturns',
    cart: 'app.returnscart',
  })
