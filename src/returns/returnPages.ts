import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { onScan, refuseGoods, refuseScan } from '@/frame/keys/scans'
import { itemDataSvc } from '@/items/itemDataSvc'
import { itemWithBarcode } from '@/items/labels/readLabel'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { returnKinds } from './returnKinds'
import { salesReturnCommonCnt } from './salesReturnCommonCnt'
import type { ReturnRecord } from './salesReturnsDataSvc'

export type ReturnPagesScope = ReturnType<typeof returnPages>

interface Pages {
  returnObj: ReturnRecord
  returnType: keyof typeof returnKinds
  finder: StateName
  /** Phones have a page for the cart alone. */
  cart: StateName
}

/** The screens on which a return is made: finding the bill and choosing what comes back, then the refund. */
export function returnPages(screen: RootState, { returnObj, returnType, finder, cart }: Pages) {
  const scope = install(salesReturnCommonCnt.getSalesReturnCommonCnt(screen, returnObj, returnType), {
    returnType,
    get returnTitle() {
      const isTakeAway = returnType === 'sales' && rootState.appType === 'restaurant'
      return isTakeAway ? 'TakeAway Returns' : scope.returnKind.title
    },
    gotoSalesReturnsCart: () => go(cart),
  })

  /** Without a bill, it is the number of one; with it, one piece of what is on it. */
  async function findBill(number: string): Promise<void> {
    if (refuseGoods(number, 'choose the bill first')) return
    await scope.getSaleDataByIdFunc(number)
    if (scope.salesIdNotFound) refuseScan(number, 'no bill has this number')
    else if (rootState.currentState === cart) await go(finder)
  }

  function takeScan(code: string): void {
    if (!scope.parent) return void findBill(code)
    const item = itemWithBarcode(code) ?? itemDataSvc.getItemByItemCode(code)
    const { returnArray } = scope.salesReturnData
    const returned = new Map(returnArray.map((line) => [line.line, line.quantity_purchased]))
    const line = scope.parent.lines.find(
      ({ item_id, line, quantity_purchased: left }) =>
        item_id === item?.item_id && left > (returned.get(line) ?? 0),
    )
    if (line) scope.addItemToReturnCart(line, Math.min(1, line.quantity_purchased))
    else refuseScan(code, 'nothing of it is left on this bill')
  }
  onScan(takeScan)

  rootState.goBack = () => {
    const { returnCart, returnPayment } = scope.stateArray
    if (scope.returnStep === returnPayment) return scope.changeStep(returnCart)
    return go(rootState.currentState === cart ? finder : 'app.permitted_modules')
  }
  scope.getRecentBills().catch(loggerSvc.error)
  return scope
}
