import { inBackground } from '@/api/inBackground'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { CartLine, SaleState } from '@/documents/openSale'
import { isOn } from '@/documents/settingsDocument'
import { stillInFront } from '@/frame/dialogs/modals'
import { oneAtATime } from '@/frame/inTurn'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { withoutNoise } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'
import { cartUse } from './cartUse'
import { emptyCart } from './currentSale'
import { mayGiveUp } from './givenUp'
import { changesOf } from './typedChanges'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends CartLines {}
}

/** What can be done with a line that is in the cart. */
export interface CartLines {
  /** The line in the edit dialog: the mirrored one itself, so that what is typed shows in the cart at once. */
  salesEditStruct?: CartLine
  /** A stored one that was opened again: it stays the same one when nothing is left of it. */
  readonly isStoredSale: boolean
  /** `mode` is the sale's; "return" counts down from zero. */
  changeModeParams: { mode: string; stock_location?: string }

  OpenSalesEditModal(line: CartLine): void
  CloseSalesEditModal(): void
  /** For callers to come: opens a line's details. */
  makeEditTrue(line: CartLine, isOpen: boolean, index: number): void
  saleItemEdit(line: CartLine | CartLine[]): unknown
  /** Answers to earlier taps may have changed the line since it was shown: only what was typed goes onto it. */
  saveTyped(line: CartLine, typed: Partial<CartLine>): Promise<boolean>
  saveItemEditSuss(sale: SaleState): void
  /** One of its goods; the line goes with the last one. */
  removeitemFromCart(line: CartLine): Promise<boolean>
  DeleteItemFromCart(lineNumber: number): Promise<boolean>
  deleteLine(line: CartLine): Promise<boolean>
  modeChangeHandler(mode: string): void
}

const nothingLeft =
  'Nothing would be left on this bill, and what was ordered would stay as it was. To change that, add what is wanted instead first.'

export const isSameLine = (a?: CartLine, b?: CartLine): boolean =>
  a?.item_id === b?.item_id &&
  a?.stockKey === b?.stockKey &&
  a?.serialnumber === b?.serialnumber &&
  String(a?.imeiNumbers) === String(b?.imeiNumbers)

/** The number of each line that went, as it was then: those below it have moved up. */
const gone: number[] = []
const after = (line: number, other: number) => (line === other ? 0 : line - Number(other < line))

/** Taken when a line is tapped or opened, its number stays right: the same goods can stand on several lines. */
export function follow<Line extends Pick<CartLine, 'line'>>(shown: Line): Line {
  const [{ line }, seen] = [shown, gone.length]
  return {
    ...shown,
    get line() {
      return gone.slice(seen).reduce(after, line)
    },
  }
}

export function cartLines(scope: SaleScreen): CartLines {
  const lineAt = (lineNumber: number) => scope.sale.cart?.find(({ line }) => line === lineNumber)
  /** The line as it is by now. Another tab may have taken some off, too. */
  function currentOf(line: CartLine): CartLine | undefined {
    const alike = scope.sale.cart?.filter((other) => line.line && isSameLine(line, other))
    return alike?.find((other) => other.line === line.line) ?? alike?.[0]
  }
  const isLastUnit = ({ quantity }: CartLine) =>
    scope.changeModeParams.mode === 'return' ? quantity >= -1 : quantity <= 1
  const askOnce = oneAtATime()

  function oneLess(line: CartLine): Promise<SaleReply> {
    const { item_id: item, stockKey, quantity } = line
    const hasTwins = scope.sale.cart!.filter((other) => isSameLine(line, other)).length > 1
    if (!hasTwins) return inBackground(() => salesServerApis.removeItemfromCartApi({ item, stockKey }))
    // Portions at prices of their own: the server would take from the last one.
    const less = { ...line, quantity: withoutNoise(quantity - 1) }
    return salesServerApis.saveItemEditApi(less).then(({ data }) => data)
  }

  /**
   * Takes a line off, or one of its goods. What that leaves is known in its turn, after the answers to earlier taps: people
   * are asked before money, or the bill of an order, goes with the last line.
   */
  async function takeOff(shown: CartLine, isWhole = false): Promise<boolean> {
    const tapped = follow(shown)
    let isAsked = false
    let going = 0
    const isDone = await scope.changeSale(
      async () => {
        const line = currentOf(tapped)
        if (!line) return salesServerApis.getSalesApi()
        if (!isWhole && !isLastUnit(line)) return oneLess(line)
        const { cart = [], payments = [] } = scope.sale
        going = line.line
        if (cart.length > 1 || scope.isStoredSale)
          return salesServerApis.DeleteItemFromCartApi({ item: going, stockKey: line.stockKey })
        isAsked = cartUse().is === 'orderBill' || (payments.length > 0 && !scope.billedOrder())
        // An emptied sale begins anew.
        return isAsked ? (scope.sale as SaleState) : emptyCart()
      },
      (sale) => {
        if (isAsked) return
        if (going) gone.push(going)
        scope.syncServerResult(sale)
      },
    )
    if (!isAsked) return isDone
    await askOnce(async () => {
      if (cartUse().is !== 'orderBill') await scope.clearCart()
      // What is sold next would be nobody's order.
      else if (await mayGiveUp({ text: nothingLeft })) await scope.changeSale(emptyCart)
    })
    return false
  }
  let before: CartLine | undefined
  const edit = screenDialog(() => import('@/screens/Sales/salesEdit.vue'), scope)

  return {
    get isStoredSale() {
      return cartUse().is === 'storedSale'
    },
    changeModeParams: { mode: '' },

    OpenSalesEditModal(line) {
      before = follow(line)
      scope.salesEditStruct = line
      void edit.open()
    },
    CloseSalesEditModal() {
      // Saved, the line has been replaced; what was only typed is gone.
      if (scope.salesEditStruct && before) Object.assign(scope.salesEditStruct, before)
      before = undefined
      void edit.close()
    },

    makeEditTrue(line, isOpen, index) {
      line.price ||= 0
      scope.EditTrue = isOpen
      scope.cartIndex = index
    },

    async saleItemEdit(line) {
      scope.EditTrue = false
      scope.cartIndex = -1
      if (Array.isArray(line)) {
        const save = async () => (await salesServerApis.saveItemEditApi(scope.sale.cart ?? line)).data
        return void scope.changeSale(save, scope.saveItemEditSuss)
      }
      const shown = line === scope.salesEditStruct ? before : undefined
      const isInFront = stillInFront()
      const isSaved = await scope.saveTyped(shown ?? line, changesOf(line, shown ?? currentOf(line) ?? line))
      if (isSaved && shown && isInFront()) scope.CloseSalesEditModal()
    },
    saveTyped(line, typed) {
      const tapped = follow(line)
      return scope.changeSale(async () => {
        const current = currentOf(tapped)
        if (!current) return 'This line is no longer in the sale'
        return (await salesServerApis.saveItemEditApi({ ...current, ...typed, line: current.line })).data
      }, scope.saveItemEditSuss)
    },

    saveItemEditSuss(sale) {
      scope.syncServerResult(sale)
      const warns = isOn(rootState.ConfigurationsData?.itemSettings.enableLowInventoryNotification)
      if (sale.warning && warns) void scope.editQtyAlertPopUp(sale.warning)
    },

    removeitemFromCart: (line) => takeOff(line),
    async DeleteItemFromCart(lineNumber) {
      const line = lineAt(lineNumber)
      return !!line && scope.deleteLine(line)
    },
    deleteLine: (line) => takeOff(line, true),

    modeChangeHandler(mode) {
      scope.changeModeParams.mode = mode
      void scope.changeSale(() => salesServerApis.onChangeSaleModeApi(scope.changeModeParams))
    },
  }
}
