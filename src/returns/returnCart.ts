/*
 * Keeps the lines that come back and prices them. Lines are added and changed in the return
 * record, within what the bill's own lines still have left, and each change ends in computeReturn,
 * which stores the new totals and resets the payments. Goods with numbers of their own are not
 * counted up or down one by one; the line editor is opened for them instead.
 */
import { money, withoutNoise } from '@/sharedRules/roundOff'
import type { UniqueUnit } from '@/documents/stock'
import { utilsSvc } from '@/frame/utilsSvc'
import { unitName } from '@/sharedRules/uniqueUnits'
import { stockLineOf, type ReturnLine } from './returnKinds'
import type { ReturnScreen } from './returnScreen'

declare module './returnScreen' {
  interface ReturnScreen extends ReturnCart {}
}

/** What comes back, of what is left of the bill. */
export interface ReturnCart {
  readonly returnTotal: number
  readonly returnedItems: number
  /** The lines as every bill shows them. */
  readonly billLines: BillLine[]
  /** Of a line that comes back: how much of it can, and what was paid for as much as does. */
  leftOf(line: ReturnLine): number
  /** Those of them that have numbers of their own: which of them go back is chosen where the line is edited. */
  unitsLeftOf(line: ReturnLine): readonly UniqueUnit[]
  worthOf(line: ReturnLine): number
  /** What the shop keeps of that. */
  chargeOf(line: ReturnLine): number
  /** All that is left of the line, or as much of it. */
  addItemToReturnCart(sold: ReturnLine, quantity?: number): void
  addItem2RCart(line: ReturnLine): void
  removeitemFromRCart(line: ReturnLine): void
  deleteItemFromRCartPrep(line: ReturnLine): void
  /** Prices the return anew; the refund begins again. */
  computeReturn(): void
}

interface BillLine {
  line: number
  name: string
  skuName?: string
  unit: string
  price: number
  quantity: number
  discount: number
  discounted_total: number
  serialnumber?: string
  returned: ReturnLine
}

/**
 * Lines are matched by their number on the bill, not by item, so the same item on two lines stays
 * two separate returns.
 */
const isLine =
  ({ line }: ReturnLine) =>
  (other: ReturnLine) =>
    other.line === line

export const returnCart = (scope: ReturnScreen): ReturnCart => ({
  get returnTotal() {
    return scope.salesReturnData.newCart?.total ?? 0
  },
  get returnedItems() {
    return scope.salesReturnData.newCart?.totalItems ?? 0
  },
  get billLines() {
    return scope.salesReturnData.returnArray.map((returned) => {
      const { line, name, unit, quantity_purchased: quantity, computations } = returned
      const { total: discounted_total = 0, discountPercent: discount = 0 } = computations ?? {}
      // A line without a serialnumber shows the names of its units, joined by commas.
      const { serialnumber = returned.uniqueDetails?.map(unitName).join(', ') } = returned as {
        serialnumber?: string
      }
      const price = scope.returnKind.priceOf(returned)
      const skuName = stockLineOf(returned)?.skuName
      return {
        line,
        name,
        skuName,
        unit,
        price,
        quantity,
        discount,
        discounted_total,
        serialnumber,
        returned,
      }
    })
  },
  // The bill's lines hold what is left of them, so this quantity is the upper limit. Without a
  // bill or a matching line it is 0.
  leftOf: (line) => scope.parent?.lines.find(isLine(line))?.quantity_purchased ?? 0,
  unitsLeftOf: (line) => scope.parent?.lines.find(isLine(line))?.uniqueDetails ?? [],
  // Priced as if it were the only line, without rounding, and on a copy, so that fields set during
  // the computation stay off the line itself.
  worthOf: (line) =>
    scope.returnKind.totals([{ ...line }], { ...scope.parent!.info, round_off_method: 'none' }).total,

  // A percent, even 0, goes before an amount and follows the quantity: 5 percent of a worth of 200
  // is 10. A typed amount stays the same for any quantity, and an empty one counts as 0.
  chargeOf: (line) =>
    line.return_charges_percent === undefined
      ? Number(line.return_charges_amt || 0)
      : money((scope.worthOf(line) * line.return_charges_percent) / 100),

  addItemToReturnCart(sold, quantity = sold.quantity_purchased) {
    const { returnArray } = scope.salesReturnData
    const line = returnArray.find(isLine(sold))
    // A line that is on the return already goes up by one step, whatever quantity was passed.
    if (line) return scope.addItem2RCart(line)
    const uniqueDetails = sold.uniqueDetails?.length ? sold.uniqueDetails.slice(0, quantity) : undefined
    // The new object has a quantity of its own, so later steps leave the bill's line, which leftOf
    // reads as the limit, unchanged.
    returnArray.push({ ...utilsSvc.clone(sold), quantity_purchased: quantity, uniqueDetails })
    scope.computeReturn()
    // Taking 1 of 3 numbered units picks the first one for now, and the editor opens to choose the
    // right one. Taking all 3 leaves nothing to choose.
    if (uniqueDetails && quantity < sold.quantity_purchased) scope.editReturnItem(returnArray.at(-1)!)
  },

  addItem2RCart(line) {
    const left = scope.leftOf(line)
    if (!left) return scope.showError({ title: 'Error', text: 'item not found in sales history' })
    if (line.quantity_purchased >= left)
      return scope.showError({
        title: 'Error',
        text: `Can't return more then ${scope.returnKind.traded} quantity`,
      })
    if (line.uniqueDetails) return scope.editReturnItem(line)
    // Quantities can be fractions: with 2.5 left, a step up from 2 ends at 2.5, not 3.
    line.quantity_purchased = Math.min(withoutNoise(line.quantity_purchased + 1), left)
    scope.computeReturn()
  },

  removeitemFromRCart(line) {
    // Checked before the numbered units, so the last piece, or a fraction such as 0.5, takes the
    // whole line off without opening the editor.
    if (line.quantity_purchased <= 1) return scope.deleteItemFromRCartPrep(line)
    if (line.uniqueDetails) return scope.editReturnItem(line)
    line.quantity_purchased = withoutNoise(line.quantity_purchased - 1)
    scope.computeReturn()
  },

  deleteItemFromRCartPrep(line) {
    const { returnArray } = scope.salesReturnData
    returnArray.splice(returnArray.findIndex(isLine(line)), 1)
    scope.computeReturn()
  },

  computeReturn() {
    const { parent, salesReturnData, returnObj } = scope
    if (!parent) return
    const { returnArray } = salesReturnData
    const totals = scope.returnKind.totals(returnArray, parent.info)
    const charges = money(returnArray.reduce((sum, line) => sum + scope.chargeOf(line), 0))
    // The refundable amount caps the value before the charges come off: a total of 120 with 100
    // refundable and charges of 15 gives 85. Charges above the capped value give 0, never a
    // negative refund.
    const total = Math.max(money(Math.min(totals.total, parent.refundable) - charges), 0)
    // The spread comes first, so total is replaced by the amount to refund, while the other
    // computed sums stay as they are without the charges.
    salesReturnData.newCart = { ...totals, charges, total }
    returnObj.resetPaymentData()
  },
})
