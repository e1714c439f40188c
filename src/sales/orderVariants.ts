import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import { isUnanswered } from '@/api/http'
import { inBackground } from '@/api/inBackground'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { oneAtATime } from '@/frame/inTurn'
import { go, goFromHere } from '@/frame/navigation/navigation'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { whileUnanswered } from '@/frame/dialogs/whileUnanswered'
import { lastingDialog } from '@/frame/dialogs/lastingDialog'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { rootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { checkoutDetailsOf } from './checkout'
import { clearFinished } from './currentSale'
import { cartUse, finishUse, setCartUse, type CartUse } from './cartUse'
import { saleOrError } from './freeCart'
import { differencesTo, mayGiveUp, whatIsLost } from './givenUp'
import { stay } from './openCart'
import { orderOfBill, type BilledOrder } from './orderKinds'
import { paperOf } from './receiptDialogs'
import type { CurrentSale } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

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
  /** By default that of the mirrored sale. */
  showhomeDeliveryReceipt(sale?: CurrentSale): void
  closehomeDeliveryReceipt(): void

  sendOrder4PaymentcounterOrder(): void
  confirmCompleteSale4counterOrder(): Promise<void>
  completeSale4CounterOrder(): void

  /** Before the open sale is completed: one that is being filled for somebody is sold to them. */
  sellToOrderer(): Promise<void>
  /** The order whose bill is open; none for other sales. */
  billedOrder(): BilledOrder | undefined
  /**
   * Sends what pays or completes the open sale. The bill of an order that was closed elsewhere is given up, that of one
   * that was changed there is opened again, and this said.
   */
  payIfOpen(request: () => Promise<SaleReply>): Promise<SaleReply>
  /** The open sale as the server holds it now; the same is said about its order. */
  lookAtSale(): Promise<SaleReply>
}

const closedElsewhere =
  'This order is no longer open: it was billed already, or deleted. Please look into the detailed sales report before you sell it again.'

const changedElsewhere = 'Somebody else has changed this order meanwhile'
const orderUnderWay =
  'The order is still on its way to the server. It goes on its list as soon as that answers.'

export function orderVariants(scope: SaleScreen): OrderVariants {
  const deliveryReceipt = lastingDialog(() => import('@/screens/Common/homeDeliveryreceipt.vue'))

  const sendOnce = oneAtATime()

  /** Puts the open sale aside as an order. */
  function keep(request: () => Promise<SaleReply>, take: (sale: SaleState) => unknown): void {
    stay()
    const use = cartUse()
    void sendOnce(() =>
      scope.changeSale(
        () => whileUnanswered(orderUnderWay, request()),
        (sale) => {
          finishUse(use)
          take(sale)
          scope.forgetLastSale()
        },
      ),
    )
  }

  const isCheckOutMeant = async () =>
    scope.knowsDestination() &&
    (await showPopup({ title: 'Confirm Check Out', text: 'Are you sure you want to checkOut?' }))

  /** Resolves with what others have changed when the bill shows it now. */
  async function catchUp({ bill }: BilledOrder, now: unknown): Promise<string | undefined> {
    if (!bill) return undefined
    const changes = differencesTo(now as SaleState, bill.opened)
    if (!changes.length) return undefined
    if (!(await mayGiveUp({ title: changedElsewhere, text: whatIsLost() }))) return undefined
    scope.syncServerResult(saleOrError(await bill.openAgain()))
    void go(bill.screen)
    return `${changedElsewhere}: ${changes.join(', ')}. Please look at the bill again.`
  }

  /** Rejects with what became of the order elsewhere. */
  async function checkOrder(): Promise<void> {
    const use = cartUse()
    const order = rootState.isKassaroServerAvailable ? scope.billedOrder() : undefined
    let isClosed = false
    const now = await order?.load().catch((error: unknown) => void (isClosed = !isUnanswered(error)))
    if (isClosed) {
      await salesServerApis.cancelSalesApi()
      finishUse(use)
      scope.forgetLastSale()
      scope.clearSalesTxnData()
      throw closedElsewhere
    }
    const changes = order && now && (await catchUp(order, now))
    if (changes) throw changes
  }

  return {
    homeDeliveryTotal: 0,

    async sendDeliveryconfirm() {
      if (await showPopup({ title: 'Send Deliver', text: 'Are you sure you want to Deliver?' }))
        scope.send4Deliver()
    },
    send4Deliver() {
      if (!scope.serverSalesDataClone.noOfItemsInCart) return
      const { customer_id_4delivery: customer_id = '' } = rootState
      keep(
        () => salesServerApis.saveDeliveryRetailApi({ customer_id }),
        (delivery) => {
          scope.isReceiptMode = true
          scope.homeDeliveryTotal = scope.sale.total ?? 0
          scope.syncServerResult(delivery)
          scope.showhomeDeliveryReceipt(delivery)
          scope.finishing.finish()
        },
      )
    },

    async confirmDeliveryCompleteSale() {
      if (await isCheckOutMeant()) scope.completeDeliverySale()
    },
    completeDeliverySale() {
      const sale_id = rootState.deliverySaleid ?? ''
      void scope.finishSale(
        () => salesServerApis.completeDeliverySaleApi({ ...checkoutDetailsOf(scope), sale_id }),
        (sale) => {
          scope.forgetLastSale()
          scope.syncServerResult(sale)
          scope.homeDeliveryTotal = sale.total
          scope.setReceiptFlags()
          scope.showhomeDeliveryReceipt(sale)
          printHelperSvc.print(sale)
        },
      )
    },
    showhomeDeliveryReceipt: (sale = scope.sale) =>
      void deliveryReceipt.open(
        install(paperOf(scope, sale), { homeDeliveryTotal: scope.homeDeliveryTotal }),
      ),
    closehomeDeliveryReceipt() {
      deliveryReceipt.close()
      if (!scope.finishing.goesOn()) return
      const hasNext = clearFinished(scope)
      setCartUse()
      void go(hasNext ? 'app.sales' : 'app.homeDeliveryRetail')
    },

    sendOrder4PaymentcounterOrder() {
      if (!scope.serverSalesDataClone.noOfItemsInCart) return
      const { customer_id_4counterOrder: customer_id = '' } = rootState
      const go = goFromHere()
      keep(
        async () => {
          const newSale = await salesServerApis.saveOrder4PaymentcounterOrderApi({ customer_id })
          // In the same turn: what was tapped meanwhile stays.
          if (typeof newSale !== 'string') await salesServerApis.cancelSalesApi().catch(() => {})
          return newSale
        },
        (newSale) => {
          scope.syncServerResult(newSale)
          const isServing = scope.serverSalesDataClone.underWay.length > 0
          if (scope.finishing.goesOn()) return void go(isServing ? 'app.sales' : 'app.counterOrder')
          scope.makeRoom()
          showPassingNotice('The order was sent for payment')
        },
      )
    },

    async confirmCompleteSale4counterOrder() {
      if (await isCheckOutMeant()) scope.completeSale4CounterOrder()
    },
    completeSale4CounterOrder() {
      const sale_id = rootState.Saleid4counterOrder ?? ''
      void scope.finishSale(
        () => salesServerApis.completeSale4CounterOrderApi({ ...checkoutDetailsOf(scope), sale_id }),
        (sale) => {
          scope.forgetLastSale()
          scope.syncServerResult(sale)
          scope.setReceiptFlags()
          void scope.createReceiptModalInstance(sale)
          printHelperSvc.print(sale)
        },
      )
    },

    async sellToOrderer() {
      const use = cartUse()
      if (use.is !== 'order') return
      const { kind, customer_id } = use
      if (kind === 'counterOrder')
        return void saleOrError(await salesServerApis.addCustomer2SaleApi({ customer_id }))
      // Only the bill of a delivery is sold as one.
      const { sale_id } = saleOrError(await salesServerApis.saveDeliveryRetailApi({ customer_id }))
      const { data: opened } = await homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi({
        sale_id: sale_id!,
      })
      // Whoever waits for the answer knows it by the same record.
      Object.assign(use, { is: 'orderBill', sale_id, opened } satisfies Partial<CartUse>)
    },

    billedOrder: orderOfBill,

    async payIfOpen(request) {
      const reply = await request().catch((error: unknown) => ({ error }))
      if (typeof reply === 'object' && !('error' in reply)) return reply
      await checkOrder()
      if (typeof reply === 'string') return reply
      throw reply.error
    },
    async lookAtSale() {
      const look = () => salesServerApis.getSalesApi()
      // People go on with what they see already.
      const sale = await (scope.sale.cart ? inBackground(look) : look())
      // Without its order a bill is an empty sale.
      const isVanished = typeof sale === 'object' && !sale.cart.length && !!scope.sale.cart?.length
      if (!isVanished || !scope.billedOrder()) return sale
      await checkOrder()
      // Looking for the order may have opened its bill again.
      return salesServerApis.getSalesApi()
    },
  }
}
