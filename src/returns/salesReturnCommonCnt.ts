/*
 * Assembles the view model shared by sales returns and purchase returns. The given record is first
 * emptied if it belongs to another shop; then the toolkit, the record and the kind of return are
 * installed on the screen, followed by the members of each part. The parts call each other through
 * `scope`, so the steps kept here can start the refund or have the cart computed again. The record
 * lives on after the screen, whereas the step shown starts at the cart each time.
 */
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import type { RootState } from '@/state/rootState'
import { install, installAll } from '@/state/scope'
import { refund } from './refund'
import { returnCart } from './returnCart'
import { returnKinds, type ReturnLine } from './returnKinds'
import { returnParent } from './returnParent'
import type { ReturnScreen } from './returnScreen'
import type { ReturnRecord } from './salesReturnsDataSvc'

declare module './returnScreen' {
  interface ReturnScreen extends Steps {}
}

/**
 * The one set of step objects: code compares `returnStep` with these by identity, so a step has to
 * be taken from here and not copied.
 */
const stateArray = {
  returnCart: { state: 'returnCart', template: () => import('@/screens/SalesReturns/returnCart.vue') },
  returnPayment: {
    state: 'returnPayment',
    template: () => import('@/screens/SalesReturns/returnPayment.vue'),
  },
} as const

type Step = (typeof stateArray)[keyof typeof stateArray]

interface Steps {
  stateArray: typeof stateArray
  /** The step of the return that is shown. */
  returnStep: Step
  changeStep(step: Step): void
  /** To the refund. */
  go2CheckOut(): void
  /** The line whose details are shown, or that is being changed. */
  item2View?: ReturnLine
  /**
   * A copy of the line, unlike `item2View`, which is the line itself.
   */
  returnItem?: ReturnLine

  viewSoldItemDetails(line: ReturnLine): void
  closeSoldItemDetails(): void
  editReturnItem(line: ReturnLine): void
  closeReturnItemEdit(): void
  updateReturnCharges(line: ReturnLine): void
}

function steps(scope: ReturnScreen): Steps {
  const details = screenDialog(() => import('@/screens/SalesReturns/viewSoldItemDetails.vue'), scope)
  const edit = screenDialog(() => import('@/screens/SalesReturns/editReturnItem.vue'), scope)
  return {
    stateArray,
    returnStep: stateArray.returnCart,
    changeStep(step) {
      scope.returnStep = step
    },

    go2CheckOut() {
      // Chosen before the step changes, so that the refund opens with a type of payment already
      // set.
      scope.payment_type = scope.setDefaultPaymentType()
      scope.changeStep(stateArray.returnPayment)
    },

    viewSoldItemDetails(line) {
      scope.item2View = line
      void details.open()
    },
    closeSoldItemDetails: () => void details.close(),

    editReturnItem(line) {
      // Edits go to a copy, so closing the dialog leaves the return as it was. The copy is
      // shallow: nested lists such as `uniqueDetails` are shared until they are replaced.
      scope.returnItem = { ...line }
      void edit.open()
    },
    closeReturnItemEdit: () => void edit.close(),
    updateReturnCharges(changed) {
      const { line, quantity_purchased, uniqueDetails, return_charges_amt, return_charges_percent } = changed
      const charge = { return_charges_amt, return_charges_percent }
      // Found by line number, as `changed` is usually the copy. Fields that are undefined are
      // copied too, which is how a former charge is cleared. A line no longer in the return
      // changes nothing, but the sums are still computed and the dialog closes.
      const returned = scope.salesReturnData.returnArray.find((other) => other.line === line)
      if (returned) Object.assign(returned, { quantity_purchased, uniqueDetails, ...charge })
      scope.computeReturn()
      scope.closeReturnItemEdit()
    },
  }
}

/** Bills have the same numbers in every shop. */
function forgetOtherShop(returnObj: ReturnRecord): void {
  const shop = kassaroPouchSvc.getThisLocalPouchDB('maindb')?.name ?? ''
  // `Object.assign` gives back the record itself, so the reset acts on it; `resetData` leaves
  // `shop` alone, and the new name stays.
  if (returnObj.shop !== shop) Object.assign(returnObj, { shop }).resetData()
}

export const salesReturnCommonCnt = {
  /** Makes a screen one on which goods come back, or go back to their supplier. */
  getSalesReturnCommonCnt(
    screen: RootState,
    returnObj: ReturnRecord,
    returnType: keyof typeof returnKinds,
  ): ReturnScreen {
    // Comes before the parts are installed, so that they never start from another shop's bill.
    forgetOtherShop(returnObj)
    const returnKind = returnKinds[returnType]
    const scope = install(installCommonToolkit(screen), { returnObj, returnKind })
    return installAll<ReturnScreen>(scope, [steps, returnParent, returnCart, refund])
  },
}
