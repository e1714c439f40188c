import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { onScan, refuseGoods, refuseScan } from '@/frame/keys/scans'
import { itemWithCode, labelledItem, labelledLines } from '@/items/labels/readLabel'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { asUnit, numbersOf } from '@/sharedRules/uniqueUnits'
import type { ReturnLine, returnKinds } from './returnKinds'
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

const numbersOn = (unit: object): string[] => numbersOf(asUnit(unit))
const hasNumber = (unit: object, code: string): boolean =>
  numbersOn(unit).some((number) => number.toLowerCase() === code.toLowerCase())

/** A barcode stands for all lines of its item, a label of the shop for those of one variant. */
function linesOf(code: string, lines: readonly ReturnLine[]): ReturnLine[] {
  const item = itemWithCode(code)
  const ofItem = lines.filter(({ item_id }) => item_id === item?.item_id)
  if (!item?.hasVariants || labelledItem(code) !== item) return ofItem
  const labelled = labelledLines(code, item).map(({ stockKey }) => stockKey)
  return ofItem.filter(({ stockKey }) => labelled.includes(stockKey))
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

  /** Of goods with numbers of their own, the very piece that was scanned comes back; false when none has this number. */
  function takeUnit(code: string): boolean {
    const { returnArray } = scope.salesReturnData
    const isMeant = (unit: object) => hasNumber(unit, code)
    const isIn = (line: ReturnLine) => (line.uniqueDetails ?? [line]).some(isMeant)
    const sold = scope.parent!.lines.find((line) => line.quantity_purchased > 0 && isIn(line))
    if (!sold) return false
    const returned = returnArray.find(({ line }) => line === sold.line)
    const unit = sold.uniqueDetails?.find(isMeant)
    if (returned && isIn(returned)) refuseScan(code, 'it is on this return already')
    else if (!returned)
      scope.addItemToReturnCart(unit ? { ...sold, quantity_purchased: 1, uniqueDetails: [unit] } : sold)
    else if (unit) {
      returned.uniqueDetails!.push(unit)
      returned.quantity_purchased++
      scope.computeReturn()
    }
    return true
  }

  function takeScan(code: string): void {
    if (!scope.parent) return void findBill(code)
    // The refund begins anew with each change of what comes back.
    if (scope.returnStep === scope.stateArray.returnPayment && scope.paymentsView.length)
      return refuseScan(code, 'this return is being refunded. Go back to add more')
    if (takeUnit(code)) return
    const { returnArray } = scope.salesReturnData
    const returned = new Map(returnArray.map((line) => [line.line, line.quantity_purchased]))
    const [line, ...others] = linesOf(code, scope.parent.lines).filter(
      ({ line, quantity_purchased: left }) => left > (returned.get(line) ?? 0),
    )
    if (others.length && line && numbersOn(line).length)
      refuseScan(code, 'please scan the number of this one, or choose it')
    else if (others.some(({ stockKey }) => stockKey !== line?.stockKey))
      refuseScan(code, 'this bill has more than one kind of it. Please choose which')
    else if (line) scope.addItemToReturnCart(line, Math.min(1, line.quantity_purchased))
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
