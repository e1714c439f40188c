import { watch } from 'vue'
import { salesServerApis } from '@/api/salesServerApis'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { closedWithLogin, lostWithBill, unfinishedSale } from './givenUp'
import { hasLostCheckout } from './lostCheckout'
import { orderInTill, serveOrder, type OrderHandOver } from './orderHandOver'
import { salesDataSvc } from './salesDataSvc'

interface RememberedSale {
  employee?: string
  /** Whose bill it is. */
  order?: OrderHandOver
  /** What is said when the sale is no longer open. */
  lost?: string
}

const lastSale = remembered<RememberedSale>('openSale')

function saleInTill(): string | undefined {
  const { billAsOpened, loggedInEmployeeId: employee, sale_id: edited } = rootState
  const { salesData } = salesDataSvc.getAllSaleData()
  const write = (sale: RememberedSale) => JSON.stringify({ employee, ...sale })
  if (billAsOpened) {
    const lost = lostWithBill()
    return write({ order: orderInTill(), lost: lost && closedWithLogin(lost) })
  }
  // Finished and stored sales stay what they are.
  const isOpen = !edited && !salesData.sale_id && salesData.cart?.length
  return isOpen ? write({ lost: unfinishedSale(salesData, employee) }) : undefined
}

async function goOnWith({ employee, order, lost }: RememberedSale): Promise<void> {
  const sale = await salesServerApis.getSalesApi().catch(() => undefined)
  // A table's dishes are shown elsewhere.
  if (typeof sale !== 'object' || rootState.takeOrderCartInfo) return
  if (!sale.cart.length || employee !== rootState.loggedInEmployeeId) {
    lastSale.write(undefined)
    if (lost) void showPopup('Sales', lost, popupButtons.ok)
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
    // What became of its checkout is told in its place.
    if (sale && hasLostCheckout()) delete sale.lost
    if (sale) void salesDataSvc.inTurn(() => goOnWith(sale))
  })
}
