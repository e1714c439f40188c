/*
 * Takes an order from its bill through payments to check-out and receipt. Loading the bill gives
 * the cart the use tableBill, on which the later steps rely; quick payment loads the same bill and
 * pays it in one go. Several members replace those of the general sale screen, so that its shared
 * steps, such as finishing a sale, reach the table's own requests and screens. What happens after
 * completion distinguishes whether this screen's order is still the current one.
 */
import { salesServerApis } from '@/api/salesServerApis'
import { takeOrderServerApis } from '@/api/takeOrderServerApis'
import type { SaleState } from '@/documents/openSale'
import { go } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { showingErrors } from '@/frame/dialogs/showingErrors'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { cartUse } from '@/sales/cartUse'
import { completionOf } from '@/sales/checkout'
import { listed, takenOff } from '@/sales/givenUp'
import { useCartFor } from '@/sales/openCart'
import { openedAnew } from '@/sales/orderKinds'
import { paymentOf } from '@/sales/payments'
import type { SaleScreen } from '@/sales/saleScreen'
import { rootState } from '@/state/rootState'
import { restaurantDataSvc } from '../tables/restaurantDataSvc'
import { isCurrent, orderKey, servedOrder, currentOrder } from './servedOrder'
import type { TakeOrderScreen } from './takeOrderScreen'

declare module './takeOrderScreen' {
  interface TakeOrderScreen extends TableBill {}
}

/** The whole order, from its bill to the receipt. */
export interface TableBill {
  loadAllOrderItemBeforeCheckOut(): Promise<void>
  makeQuickPayment(): Promise<void>
  noItemsToBillAlertPopup(): void

  /** Takes a payment back; it is named by its type. */
  deletePayment4Sales(type: string): void
  confirmCompleteSale(): Promise<void>
  completeSale(): Promise<void>

  /** For callers to come: shows and prints what an order comes to so far. It stays open. */
  getBillForOrder(table_no: number, order_no: number): Promise<void>
  /** For callers to come: prints it once more. */
  reprintBill(bill: SaleState): void
}

type Replaced = Pick<
  SaleScreen,
  | 'addPayment'
  | 'afterPayment2CheckOut'
  | 'goToNextScreeen'
  | 'quickPayConfirmed'
  | 'billedOrder'
  | 'afterCompleteSale'
  | 'cancelCheckout'
  | 'isCheckoutEnable'
  | 'closeInvoice'
>

export function tableBill(scope: TakeOrderScreen): TableBill & Replaced {
  // The general versions are taken out before the replacements exist. The members of the same
  // names below call them first and then add their own step; through the scope they would call
  // themselves.
  const { cancelCheckout, closeInvoice } = scope
  // The order this view model was set up for. It is compared after completion, when the waiter may
  // serve another table.
  const own = currentOrder()

  const orError = showingErrors(() => scope)
  const billRequest = () => takeOrderServerApis.loadAllOrderItemBeforeCheckOutApi(orderKey())

  /** Resolves with true when the cart holds the bill, and the waiter still waits for it. */
  async function loadBill(): Promise<boolean> {
    // An order without tickets has nothing to bill, so the cart is left as it is and a popup tells
    // why.
    if (scope.kotnum4Order) return useCartFor({ is: 'tableBill', order: currentOrder() }, billRequest)
    scope.noItemsToBillAlertPopup()
    return false
  }

  return {
    async loadAllOrderItemBeforeCheckOut() {
      if (await loadBill()) await go('app.restaurantCart')
    },
    makeQuickPayment: orError(async () => {
      if (!(await loadBill())) return
      // The loaded bill is applied to the screen before its amount due is read for the payment.
      scope.syncServerResult(scope.sale)
      await scope.doQuickSale(scope.sale.amount_due ?? 0)
    }),
    noItemsToBillAlertPopup: () =>
      void showPopup({ title: 'No Items to Make Bill', text: "No Kot's Placed" }),

    async addPayment(type, amount, cardNumber, cardAmount, refNo) {
      if (!Number(amount)) scope.checkPaymentAmtTendered()
      const [use, { amount_tendered: typed }] = [cartUse(), scope.sale]
      // Empty while it is on its way: a second tap pays nothing.
      scope.sale.amount_tendered = ''
      const isPaid = await scope.callAddPaymentApi(paymentOf(type, amount, cardNumber, cardAmount, refNo))
      // The typed amount comes back only if the payment failed and the cart still has the same
      // use. The ||= keeps whatever was typed in the meantime.
      if (!isPaid && use === cartUse()) scope.sale.amount_tendered ||= typed
    },
    afterPayment2CheckOut: (sale) => scope.syncServerResult(sale),
    // Spaces are encoded by hand: 'Debit Card' is sent as 'Debit%20Card', while 'Cash' stays
    // 'Cash'.
    deletePayment4Sales(type) {
      // The server decodes it once more than other texts.
      const payment_id = type.replaceAll(' ', '%20')
      void scope.changeSale(() => salesServerApis.deletePayment4SalesApi({ payment_id }))
    },
    goToNextScreeen: () => void go('app.restaurantcheckOut'),

    // True means that the check-out is blocked, contrary to the name: the payments do not cover
    // the total, the cart is empty or the receipt is shown. A covered bill with dishes gives
    // false.
    isCheckoutEnable: () =>
      !scope.sale.payments_cover_total || !scope.sale.cart?.length || scope.isReceiptMode,

    async confirmCompleteSale() {
      // Compares the cart as the bill was opened with the cart now. If 4 portions were served and
      // 2 are left, 2 are named; if nothing was taken off, the text is empty and only the question
      // remains.
      const missing = listed(takenOff(cartUse().opened?.cart, scope.sale.cart))
      const warning = `This was served and is not on this bill: ${missing}. The table closes without it.\n`
      const text = `${missing && warning}Are you sure you want to checkOut?`
      if (await showPopup({ title: 'Confirm Check Out', text })) await scope.completeSale()
    },

    completeSale() {
      // The order is fixed at the tap, whereas the typed details are read inside the callback.
      const order = { ...orderKey(), reservation_id: servedOrder().reservation_id }
      return scope.finishSale(() => {
        // What is typed until its turn counts.
        const { chequeNo: checkNo, comment } = scope.tmpInvoiceCustomerDetails
        const typed = {
          ...completionOf(scope),
          checkNo,
          comment,
          state_name: rootState.sales_address?.state_name,
        }
        return takeOrderServerApis.completeTakeOrderApi({ ...order, ...typed })
      })
    },

    billedOrder() {
      const use = cartUse()
      // Any other use of the cart has no bill to show or to open again.
      if (use.is !== 'tableBill') return undefined
      // Table and order number are held here, so a later load asks for this order even if another
      // one is served by then.
      const { table_no, order_no } = orderKey()
      const openAgain = () => openedAnew(use, billRequest)
      return {
        load: () => restaurantDataSvc.getBillForOrder(table_no, order_no),
        bill: use.opened && { opened: use.opened, openAgain, screen: 'app.restaurantCart' },
      }
    },

    async getBillForOrder(table_no, order_no) {
      try {
        // The bill goes to the receipt and to the printer without completing anything; a failed
        // request reaches neither.
        const bill = await restaurantDataSvc.getBillForOrder(table_no, order_no)
        void scope.showReceipt(bill)
        scope.reprintBill(bill)
      } catch (error) {
        scope.handleError(error)
      }
    },
    reprintBill: (bill) => printHelperSvc.print({ ...bill, print_after_sale: true }),

    quickPayConfirmed: (amount_tendered) =>
      scope.finishSale(() =>
        salesServerApis.quickSaleApi({
          payment_type: 'Cash',
          amount_tendered,
          bQuickOrder: true,
          ...orderKey(),
          ...completionOf(scope),
        }),
      ),

    afterCompleteSale(sale) {
      // If another order is current by now, its check-out details, address and cart must not be
      // overwritten by this answer. The receipt below is still shown, on the scope of the screen
      // that was paid from.
      if (isCurrent(own)) {
        scope.resetCheckoutDetails()
        scope.resetAddress()
        scope.syncServerResult(sale)
      }
      scope.setReceiptFlags(sale)
      scope.recipteDataAfterSales = sale
      void (sale.invoice ? scope.showInvoice(sale) : scope.showReceipt(sale))
      // Such a reply is shown but not printed.
      if (!sale.sale_id || sale.sale_id === 'POS -1') return
      printHelperSvc.print(sale)
      scope.print2pdf()
    },

    /** After Quick Pay the cart holds the bill: the next dishes are not chosen into it. */
    cancelCheckout() {
      // The general step runs first. The cart's use and the screen are looked at afterwards, to
      // decide whether the waiter has to be taken to the bill.
      cancelCheckout()
      const isOrdering = ['app.takeOrder', 'app.restkotcart'].includes(rootState.currentState ?? '')
      if (cartUse().is === 'tableBill' && isOrdering) void go('app.restaurantCart')
    },

    closeInvoice() {
      closeInvoice()
      void salesServerApis
        .setInvoiceNumberEnabledApi({ sales_invoice_number_enabled: false })
        .catch(scope.handleError)
    },
  }
}
