import { salesServerApis } from '@/api/salesServerApis'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { go, stillHere } from '@/frame/navigation/navigation'
import { refuseDuringEdit } from '@/sales/currentSale'
import { mayLeaveBill } from '@/sales/givenUp'
import { billedOrder, serveOrder, type OrderHandOver } from '@/sales/orderHandOver'
import { salesDataSvc } from '@/sales/salesDataSvc'

/** Opens the till for somebody's order. What is in the cart goes along, unless it is the order of somebody else. */
export async function fillOrder(scope: CommonToolkit, title: string, order: OrderHandOver): Promise<void> {
  if (refuseDuringEdit(title)) return
  const isHere = stillHere()
  if (!(await mayLeaveBill(title))) return
  try {
    if (billedOrder()) await salesDataSvc.inTurn(() => salesServerApis.cancelSalesApi())
  } catch (error) {
    return scope.handleError(error)
  }
  // Whoever went on meanwhile sells to somebody else.
  if (!isHere()) return
  serveOrder(order)
  await go('app.sales')
}
