import type { CheckoutDetails } from '@/api/salesServerApis'
import { shopClock } from '@/frame/writing/shopClock'
import { rootState } from '@/state/rootState'
import { paidBy } from './currentSale'
import { salesDataSvc, type CurrentSale } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends CheckoutDetailsMembers {}
}

/** What is typed about a sale before it is completed. The holder of `salesDataSvc` carries it from screen to screen. */
export interface CheckoutDetailsMembers {
  tmpInvoiceCustomerDetails: CheckoutDetails
  /** Paid by cheque: its number is asked for. */
  enableCheckNoField: boolean
  /** The walk-in customer's field offers the customers that match. */
  isShowAllCustomerList: boolean

  takeCheckoutDetails(sale: CurrentSale): void
  /** That of the stored sale, or now, unless somebody typed one. */
  takeSaleTime(): void
  /** Something was typed: it stands on this screen and on those that follow. */
  holdCheckoutDetails(details: Partial<CheckoutDetails>): void
  setInvoiceCustomerName(name: string): void
  setChequeNo(chequeNo: string): void
  setSaleDateTime(time: string | Date): void
  setComment(comment: string): void
  /** Everything, here and in the holder. */
  resetCheckoutDetails(): void
  /** The sale has no walk-in customer. */
  resetCustomerdata(): void
}

const thisSecond = (): Date => new Date(new Date(shopClock.now()).setMilliseconds(0))
const thisMinute = (): Date => new Date(new Date(shopClock.now()).setSeconds(0, 0))

const newDetails = (): CheckoutDetails => ({
  saleDateTime: thisSecond(),
  invoiceCustomerName: '',
  invoiceCustomerNumber: '',
  comment: '',
  chequeNo: '',
})

const mayBeEmptied = ['invoiceCustomerName', 'invoiceCustomerNumber', 'comment', 'chequeNo'] as const

export function checkoutDetails(scope: SaleScreen): CheckoutDetailsMembers {
  const holder = salesDataSvc.custTempInfoObj

  return {
    tmpInvoiceCustomerDetails: { ...newDetails(), ...holder.typed },
    enableCheckNoField: false,
    isShowAllCustomerList: false,

    takeCheckoutDetails({ cheQueNo, wcInfo, comment, shippingDetails, state_name, ...sale }) {
      const details = scope.tmpInvoiceCustomerDetails
      if (cheQueNo) details.chequeNo = cheQueNo
      if (wcInfo) {
        details.invoiceCustomerName = wcInfo.name
        details.invoiceCustomerNumber = wcInfo.phone_number
      }
      scope.takeSaleTime()
      if (comment) details.comment = comment
      if (shippingDetails) {
        scope.sale.bLocalTax = false
        const { address, pin } = shippingDetails
        // A finished sale leaves its address to nobody, and what is being typed wins.
        if (!scope.isReceiptMode && !Object.values(rootState.sales_address ?? {}).some(Boolean))
          rootState.sales_address = { shippingAddress: address, state_name: state_name ?? '', pin_code: pin }
      }
      scope.enableCheckNoField = !!paidBy(sale, 'Cheque')
      if (!scope.enableCheckNoField) holder.setChequeNo('')

      // It wins over what the server knows.
      Object.assign(details, holder.typed)
      if (!sale.customer) return
      scope.resetCustomerdata()
      scope.isShowAllCustomerList = false
    },

    takeSaleTime() {
      const { sale_time } = scope.sale
      const hasTime = sale_time && sale_time !== 'Invalid date'
      scope.tmpInvoiceCustomerDetails.saleDateTime =
        holder.typed.saleDateTime ?? (hasTime ? new Date(sale_time).toISOString() : thisMinute())
    },

    holdCheckoutDetails(details) {
      Object.assign(scope.tmpInvoiceCustomerDetails, details)
      Object.assign(holder.tmpInvoiceCustomerDetails, details)
      for (const field of mayBeEmptied)
        if (details[field]) holder.emptied.delete(field)
        else if (field in details) holder.emptied.add(field)
    },
    setInvoiceCustomerName: (invoiceCustomerName) => scope.holdCheckoutDetails({ invoiceCustomerName }),
    setChequeNo: (chequeNo) => scope.holdCheckoutDetails({ chequeNo }),
    setSaleDateTime: (saleDateTime) => scope.holdCheckoutDetails({ saleDateTime }),
    setComment: (comment) => scope.holdCheckoutDetails({ comment }),

    resetCheckoutDetails() {
      holder.resetCusttempInfo()
      scope.tmpInvoiceCustomerDetails = newDetails()
    },
    resetCustomerdata: () =>
      scope.holdCheckoutDetails({ invoiceCustomerName: '', invoiceCustomerNumber: '' }),
  }
}
