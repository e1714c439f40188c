import { salesServerApis } from '@/api/salesServerApis'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { go, stillHere } from '@/frame/navigation/navigation'
import { customerDataSvc } from '@/people/customerDataSvc'
import { refuseDuringEdit } from '@/sales/currentSale'
import { mayLeaveBill, withMoney } from '@/sales/givenUp'
import { billedOrder, serveOrder, type OrderHandOver } from '@/sales/orderHandOver'
import { salesDataSvc } from '@/sales/salesDataSvc'
import { rootState } from '@/state/rootState'

/** Opens the till for somebody's order. What is in the cart goes along, unless it is the order of somebody else. */
export async function fillOrder(scope: CommonToolkit, title: string, order: OrderHandOver): Promise<void> {
  if (refuseDuringEdit(title)) return
  const isHere = stillHere()
  const { cart, customer_id, payments } = salesDataSvc.getAllSaleData().salesData
  const idOf = ({ customer_id_4delivery, customer_id_4counterOrder }: OrderHandOver) =>
    customer_id_4delivery ?? customer_id_4counterOrder
  const before = idOf(rootState) ?? customer_id
  const isOthers = !billedOrder() && !!cart?.length && !!before && before !== idOf(order)
  const unsent = `The order of ${customerDataSvc.getCustomerName(before)} is not finished.`
  if (!(await mayLeaveBill(title, isOthers ? withMoney(unsent, payments) : undefined))) return
  const isGivenUp = isOthers || !!billedOrder()
  try {
    if (isGivenUp) await salesDataSvc.inTurn(() => salesServerApis.cancelSalesApi())
  } catch (error) {
    return scope.handleError(error)
  }
  // Whoever went on meanwhile sells to somebody else.
  if (!isHere()) return
  serveOrder(order)
  await go('app.sales')
}
