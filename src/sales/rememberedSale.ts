import { watch } from 'vue'
import { salesServerApis } from '@/api/salesServerApis'
import { popupButtons, showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { go } from '@/frame/navigation/navigation'
import { customerDataSvc } from '@/people/customerDataSvc'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { closedWithLogin, lostWithBill, unfinishedSale } from './givenUp'
import { lostCheckoutOf } from './lostCheckout'
import { orderInTill, serveOrder, type OrderHandOver } from './orderHandOver'
import { salesDataSvc } from './salesDataSvc'

interface RememberedSale {
  employee?: string
  /** Whose bill it is. */
  order?: OrderHandOver
  /** What is said when the sale is no longer open. */
  lost?: string
  /** What is asked when goods were being chosen for the order. */
  unsent?: string
}

const lastSale = remembered<RememberedSale>('openSale')

function unsentOrder(): RememberedSale {
  const { iscounterOrderOrder, isHomeDelivery, customer_id_4counterOrder, customer_id_4delivery } = rootState
  if (rootState.bookedDay !== undefined) return { order: orderInTill() }
  if (!iscounterOrderOrder && !isHomeDelivery) return {}
  const id = iscounterOrderOrder ? customer_id_4counterOrder : customer_id_4delivery
  const kind = iscounterOrderOrder ? 'counter order' : 'home delivery'
  const whose = customerDataSvc.getCustomerName(id) ?? 'a customer'
  const unsent = `The ${kind} of ${whose} is not finished. Go on with it?`
  return { order: orderInTill(), unsent }
}

function saleInTill(): string | undefined {
  const { billAsOpened, loggedInEmployeeId: employee, sale_id: edited } = rootState
  const { salesData } = salesDataSvc.getAllSaleData()
  const write = (sale: RememberedSale) => JSON.stringify({ employee, ...sale })
  if (billAsOpened) {
    const lost = lostWithBill()
    return write({ order: orderInTill(), lost: lost && closedWithLogin(lost) })
  }
  if (edited) {
    const { prefix = '', num = edited } = rootState.editSalesInfo ?? {}
    return write({
      lost: `The edit of ${prefix}${num} ended with the last login. That sale is as it was before.`,
    })
  }
  // Finished sales stay what they are.
  const isOpen = !salesData.sale_id && salesData.cart?.length
  return isOpen ? write({ ...unsentOrder(), lost: unfinishedSale(salesData, employee) }) : undefined
}

const later: PopupButton[] = [
  { text: 'Later', answer: false },
  { text: 'Go On', answer: true, isMain: true },
]

async function goOnFilling(order: OrderHandOver, question: string): Promise<void> {
  if (!(await showPopup('Sales', question, later))) return
  serveOrder(order)
  await go('app.sales')
}

async function goOnWith({ employee, order, lost, unsent }: RememberedSale): Promise<void> {
  const sale = await salesServerApis.getSalesApi().catch(() => undefined)
  // A table's dishes are shown elsewhere.
  if (typeof sale !== 'object' || rootState.takeOrderCartInfo) return
  if (!sale.cart.length || employee !== rootState.loggedInEmployeeId) {
    lastSale.write(undefined)
    if (lost) void showPopup('Sales', lost, popupButtons.ok)
  } else if (order && unsent) {
    void goOnFilling(order, unsent)
  } else if (order) {
    salesDataSvc.openWith(sale)
    serveOrder(order)
  }
}

/**
 * The server keeps the open sale over a reload, but only this browser knows whose order's bill it is, and how that was when
 * it was opened. Whoever logs in is told of a sale that is no longer open: money may have been taken for it.
 */
export function startRememberedSale(): void {
  watch(saleInTill, lastSale.write)
  listen('employeeLogginSuccess', () => {
    const sale = lastSale.read()
    const checkout = sale && lostCheckoutOf('sale')
    if (checkout) {
      checkout.goods = sale.lost
      delete sale.lost
    }
    if (sale) void salesDataSvc.inTurn(() => goOnWith(sale))
  })
}
