import { salesServerApis, type SaleId, type SaleReply } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { go } from '@/frame/navigation'
import { popupButtons, showPopup } from '@/frame/popups'
import { screenDialog } from '@/frame/screenDialog'
import { rootState } from '@/state/rootState'
import type { SaleScreen } from './saleScreen'

/** What the order screens hand over when they open the till. */
declare module '@/state/rootState' {
  interface RootState {
    /** A counter order is taken, for this customer. */
    iscounterOrderOrder?: boolean
    customer_id_4counterOrder?: string
    /** This counter order is billed. */
    showPaymentCounter?: boolean
    Saleid4counterOrder?: SaleId
    /** `isHomeDelivery`: a delivery is filled for this customer, or this one is billed. */
    customer_id_4delivery?: string
    deliverySaleid?: SaleId
  }
}

declare module './saleScreen' {
  interface SaleScreen extends OrderVariants {}
}

/** Home deliveries and counter orders go through the till and end otherwise than sales. */
export interface OrderVariants {
  /** The bill of the delivery, which is no longer the open sale. */
  homeDeliveryTotal: number

  sendDeliveryconfirm(): Promise<void>
  send4Deliver(): void
  confirmDeliveryCompleteSale(): Promise<void>
  completeDeliverySale(): void
  showhomeDeliveryReceipt(): void
  closehomeDeliveryReceipt(): void

  sendOrder4PaymentcounterOrder(): void
  confirmCompleteSale4counterOrder(): Promise<void>
  completeSale4CounterOrder(): void
  closeCounterOrderReceipt(): void
}

/** The screen keeps the mode in which it was opened. */
type Modes = Pick<SaleScreen, 'isHomeDelivery' | 'iscounterOrderOrder' | 'showPaymentCounter'>

export function orderVariants(scope: SaleScreen): OrderVariants & Modes {
  const deliveryReceipt = screenDialog('Common/homeDeliveryreceipt', scope, () =>
    scope.closehomeDeliveryReceipt(),
  )

  /** The typed details and the address belonged to this order. */
  const finish = (request: () => Promise<SaleReply>, take: (sale: SaleState) => unknown) =>
    void scope.changeSale(request, (sale) => {
      scope.isReceiptMode = true
      take(sale)
      scope.resetCheckoutDetails()
      scope.resetAddress()
    })

  const isCheckOutMeant = () =>
    showPopup('Confirm Check Out', 'Are you sure you want to checkOut?', popupButtons.cancelOrOk)

  return {
    isHomeDelivery: !!rootState.isHomeDelivery,
    iscounterOrderOrder: !!rootState.iscounterOrderOrder,
    showPaymentCounter: !!rootState.showPaymentCounter,
    homeDeliveryTotal: 0,

    async sendDeliveryconfirm() {
      if (await showPopup('Send Deliver', 'Are you sure you want to Deliver?', popupButtons.cancelOrOk))
        scope.send4Deliver()
    },
    send4Deliver() {
      if (!scope.serverSalesDataClone.noOfItemsInCart) return
      const customer_id = rootState.customer_id_4delivery ?? ''
      finish(
        () => salesServerApis.saveDeliveryRetailApi({ customer_id }),
        (delivery) => {
          scope.homeDeliveryTotal = scope.sale.total ?? 0
          scope.syncServerResult(delivery)
          scope.showhomeDeliveryReceipt()
        },
      )
    },

    async confirmDeliveryCompleteSale() {
      if (await isCheckOutMeant()) scope.completeDeliverySale()
    },
    completeDeliverySale() {
      const sale_id = rootState.deliverySaleid ?? ''
      finish(
        () => salesServerApis.completeDeliverySaleApi({ sale_id }),
        () => {
          scope.homeDeliveryTotal = scope.sale.total ?? 0
          scope.setReceiptFlags()
          scope.showhomeDeliveryReceipt()
        },
      )
    },
    showhomeDeliveryReceipt: () => void deliveryReceipt.open(),
    closehomeDeliveryReceipt() {
      scope.clearDeliveryTxnData()
      void deliveryReceipt.close()
      void go('app.homeDeliveryRetail')
    },

    sendOrder4PaymentcounterOrder() {
      if (!scope.serverSalesDataClone.noOfItemsInCart) return
      const customer_id = rootState.customer_id_4counterOrder ?? ''
      finish(
        () => salesServerApis.saveOrder4PaymentcounterOrderApi({ customer_id }),
        (newSale) => {
          scope.syncServerResult(newSale)
          void scope.clearCartB4Enter()
          void go('app.counterOrder')
        },
      )
    },

    async confirmCompleteSale4counterOrder() {
      if (await isCheckOutMeant()) scope.completeSale4CounterOrder()
    },
    completeSale4CounterOrder() {
      const sale_id = rootState.Saleid4counterOrder ?? ''
      finish(
        () => salesServerApis.completeSale4CounterOrderApi({ sale_id }),
        (sale) => {
          scope.syncServerResult(sale)
          scope.setReceiptFlags()
          void scope.createReceiptModalInstance()
        },
      )
    },
    closeCounterOrderReceipt() {
      scope.clearDeliveryTxnData()
      rootState.showPaymentCounter = false
      void go('app.counterPayment')
    },
  }
}
