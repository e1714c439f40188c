import { isUnanswered } from '@/api/http'
import { inBackground } from '@/api/inBackground'
import { receivingsServerApis, type PurchaseReply } from '@/api/receivingsServerApis'
import { gstUtils } from '@/connection/gstUtils'
import type { PurchaseState } from '@/documents/openPurchase'
import { purchaseOnCredit, type Payment } from '@/documents/trade'
import { changesInTurn } from '@/frame/inTurn'
import { go, goFromHere } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { showPopup } from '@/frame/dialogs/popups'
import { shopClock } from '@/frame/writing/shopClock'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import { isPaidAsBefore, keepTyped, proposedAmount, type TypedFields } from '@/sales/typedFields'
import { rootState } from '@/state/rootState'
import { isSameDiscount, shownDiscount } from './discount'
import type { PurchaseScreen } from './purchaseScreen'
import { forgetEdit } from './rememberedEdit'
import {
  forgetPurchaseDetails,
  receivingDataSvc,
  type CurrentPurchase,
  type PurchaseDetails,
  type ServerReceiveDataClone,
} from './receivingDataSvc'

declare module '@/state/rootState' {
  interface RootState {
    /** A stored purchase is to be edited as soon as the screen for it opens. */
    editSales?: boolean
    /** The stored purchase that is being edited. */
    receiving_id?: number | string | null
    /** What had been bought on credit with it. */
    editRecvCredit?: number
    /** When it was made. A purchase that has another time, or none, is not the one that is edited. */
    editRecvTime?: number | string
  }
}

declare module './purchaseScreen' {
  interface PurchaseScreen extends CurrentPurchaseMembers {}
}

/** The purchase as the server holds it: every reply replaces all but what people have typed. */
export interface CurrentPurchaseMembers {
  serverReceiveDataClone: ServerReceiveDataClone
  /** The mirrored purchase itself. */
  readonly purchase: CurrentPurchase
  paymentParams: PurchaseDetails
  /** Stands above every screen of a purchase that edits a stored one: a new delivery must not be merged into it. */
  readonly editTitle?: string
  /** "return": goods go back to the supplier. */
  readonly mode: PurchaseState['mode']

  /**
   * Sends one change after the other. The supplier's state decides the taxes, which the server then works out anew:
   * only that reply is shown. False when the server refused.
   */
  changePurchase(
    request: () => Promise<PurchaseReply>,
    take?: (purchase: PurchaseState) => unknown,
  ): Promise<boolean>
  /** For changes that leave the taxes as they are: an edited line, a checkout. */
  changeWithoutTaxes: PurchaseScreen['changePurchase']
  /** The one door through which purchases come in. */
  syncServerResult(purchase: PurchaseState): void
  initSalesCart(): void
  /** What was typed before wins over what the server knows. */
  takeDetails(purchase: CurrentPurchase): void
  /** That of the stored purchase, or now, unless another one is typed in. */
  takeTime(): void
  /** They belong to one purchase. */
  forgetDetails(): void
  loadPurchase(): Promise<boolean>
  modeChangeHandler(mode: PurchaseState['mode']): void
  clearCart(): Promise<void>
  cancelSale(): Promise<boolean>
  /** A finished purchase is closed. */
  clearSalesTxnData(): void
  /** Clears a purchase whose screen was left: whoever has gone on stays there, but nobody pays a finished one. */
  makeRoom(): void
}

const creditOf = (payments: readonly Payment[]) =>
  payments.findLast(({ payment_type }) => payment_type === purchaseOnCredit)

const payingStates: (StateName | undefined)[] = ['app.cartReceive', 'app.recpayment']

const backToItems = async (): Promise<void> => {
  if (payingStates.includes(rootState.currentState)) await go('app.receivings')
}

/** True when a stored purchase was being edited: the report that it came from opens. */
function endEdit(leadOn = go): boolean {
  if (!forgetEdit()) return false
  receivingDataSvc.endCart()
  void leadOn('app.recdetailedrep')
  return true
}

/** "" for a supplier whose GST number is wrong: the purchase then counts as one from another state. */
function stateOfSupplier(supplierId: string): { state: string; hasGstin: boolean } | undefined {
  const { gstin_number, state_name } = supplierDataSvc.getSupplierById(supplierId) ?? {}
  if (!gstin_number) return state_name ? { state: state_name, hasGstin: false } : undefined
  const found = gstUtils.validateGSTIN(gstin_number)
  return { state: typeof found === 'string' ? '' : found.state, hasGstin: true }
}

const typedFields: TypedFields<CurrentPurchase> = {
  amount_tendered: isPaidAsBefore,
  discount: isSameDiscount,
}

/** Once a purchase is enough: it would come again with every item and on every screen. */
let warnedOf: string | undefined

export function currentPurchase(scope: PurchaseScreen): CurrentPurchaseMembers {
  const change = changesInTurn<PurchaseState>(
    receivingDataSvc.inTurn,
    {
      handleError(error) {
        scope.handleError(error)
        if (!isUnanswered(error)) lookForEdit()
      },
    },
    (reason) => {
      scope.showError({ text: reason })
      lookForEdit()
    },
  )
  /** What was refused may have been meant for an edit that has ended elsewhere. */
  function lookForEdit(): void {
    const isSame = receivingDataSvc.sameCart()
    void receivingDataSvc.inTurn(async () => {
      if (!rootState.receiving_id || !isSame()) return
      const purchase = await inBackground(() => receivingsServerApis.getReceivingsApi()).catch(
        () => undefined,
      )
      if (typeof purchase === 'object' && isSame()) scope.syncServerResult(purchase)
    })
  }
  const serverReceiveDataClone = receivingDataSvc.getReceivingsCartDataStruct()
  const { receiving_id: edited } = rootState

  function isFromThisState({ supplier_id }: PurchaseState): boolean {
    if (!supplier_id) warnedOf = undefined
    const own = rootState.mergedConfigurationsData?.ownersInfo as { state?: string } | undefined
    const supplier = supplier_id && own?.state ? stateOfSupplier(supplier_id) : undefined
    if (!supplier || supplier.state === own!.state) return true
    if (!supplier.hasGstin && warnedOf !== supplier_id) {
      const text = `Supplier's State is ${supplier.state}. But Supplier's GSTIN is not given.`
      scope.showAlert({ title: 'Warning', text })
      warnedOf = supplier_id
    }
    return false
  }

  const emptyMirror = () =>
    Object.assign(scope.serverReceiveDataClone, { noOfItemsInCart: 0, totalItems: 0, receiveData: {} })

  async function withTaxes(purchase: PurchaseReply): Promise<PurchaseReply> {
    if (typeof purchase === 'string') return purchase
    const bLocalTax = isFromThisState(purchase)
    try {
      return await inBackground(() => receivingsServerApis.setLocalTax({ params: { bLocalTax } }))
    } catch (error) {
      scope.handleError(error)
      return { ...purchase, bLocalTax }
    }
  }

  return {
    serverReceiveDataClone,
    get purchase() {
      return scope.serverReceiveDataClone.receiveData
    },
    paymentParams: receivingDataSvc.getpaymentParamsStruct(),
    get editTitle() {
      return rootState.receiving_id ? `Edit Purchase ${rootState.receiving_id}` : undefined
    },
    get mode() {
      return scope.purchase.mode ?? 'receive'
    },

    changePurchase: (request, take = scope.syncServerResult) =>
      change(async () => withTaxes(await request()), take, receivingDataSvc.sameCart()),
    changeWithoutTaxes: (request, take = scope.syncServerResult) => change(request, take),

    syncServerResult(purchase) {
      const shown = scope.purchase
      scope.serverReceiveDataClone.receiveData = { ...purchase, discount: shownDiscount(purchase) }
      scope.initSalesCart()
      keepTyped(shown, scope.purchase, typedFields)
      if (scope.hasTypedDiscount) scope.calculateDiscountByMethod()
    },

    initSalesCart() {
      const { purchase, serverReceiveDataClone } = scope
      const { cart = [], supplier_id } = purchase
      serverReceiveDataClone.noOfItemsInCart = cart.length
      serverReceiveDataClone.totalItems = cart.reduce((sum, { quantity }) => sum + Math.trunc(quantity), 0)
      scope.checkIfTaxChanged(cart)
      // What was typed for another purchase, perhaps by somebody else.
      if (!cart.length) scope.forgetDetails()
      scope.takeDetails(purchase)
      purchase.amount_tendered = proposedAmount(purchase.amountDue, serverReceiveDataClone)
      if (supplier_id) void scope.getPendingPaymentsForSupplier(supplier_id)
    },

    takeDetails({ comment = '', invoice_number = '', checkNo = '', print_after_sale }) {
      const typed = scope.paymentParams
      scope.takeTime()
      Object.assign(typed, {
        comment: typed.comment ?? comment,
        invoiceNumber: typed.invoiceNumber ?? invoice_number,
        checkNo: scope.enableCheckNoField ? (typed.checkNo ?? checkNo) : '',
        print_after_sale: typed.print_after_sale ?? print_after_sale,
      })
    },
    takeTime() {
      if (scope.editDateAndTime) return
      const { receiving_time } = scope.purchase
      const hasTime = receiving_time && receiving_time !== 'Invalid date'
      scope.paymentParams.purchaseDateTime = hasTime
        ? new Date(receiving_time)
        : new Date(new Date(shopClock.now()).setSeconds(0, 0))
    },
    forgetDetails: forgetPurchaseDetails,

    async loadPurchase() {
      const { editSales, receiving_id: receivingId } = rootState
      if (!editSales || !receivingId)
        return scope.changePurchase(() => receivingsServerApis.getReceivingsApi())
      rootState.editSales = false
      const isLoaded = await scope.changePurchase(
        () => receivingsServerApis.initEditPurchase({ receivingId }),
        (purchase) => {
          rootState.editRecvCredit = creditOf(purchase.payments)?.payment_amount ?? 0
          rootState.editRecvTime = purchase.receiving_time
          scope.forgetDetails()
          scope.syncServerResult(purchase)
        },
      )
      if (!isLoaded) endEdit()
      return isLoaded
    },

    modeChangeHandler(mode) {
      void scope.changePurchase(() => receivingsServerApis.onChangeReceivingsModeApi({ mode }))
    },

    async clearCart() {
      const question = 'Are you sure want to Clear The Cart?'
      if (await showPopup({ title: 'Clear Cart', text: question })) await scope.cancelSale()
    },
    cancelSale() {
      const go = goFromHere()
      return scope.changePurchase(
        () => receivingsServerApis.cancelReceivingsApi(),
        (purchase) => {
          scope.forgetDetails()
          if (endEdit(go)) return
          scope.forgetTaxes()
          scope.syncServerResult(purchase)
          void backToItems()
        },
      )
    },

    clearSalesTxnData() {
      if (scope.isLeft) return scope.makeRoom()
      emptyMirror()
      if (!endEdit()) void backToItems()
    },
    makeRoom() {
      emptyMirror()
      if (rootState.receiving_id === edited) forgetEdit()
      void backToItems()
    },
  }
}
