import { watch } from 'vue'
import { isUnanswered } from '@/api/http'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { messageOf } from '@/frame/writing/errorMessage'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { popupButtons, showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { go, stillHere } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { cartUse, isAtTable, setCartUse, type CartUse, type StoredSale } from './cartUse'
import { goneWithLogin, listed, titleOf, unfinishedOrderOf, whatIsLost } from './givenUp'
import { linesUnderWay } from './goodsUnderWay'
import { lostCheckoutOf } from './lostCheckout'
import { salesDataSvc } from './salesDataSvc'

const giveUpOrNot: PopupButton[] = [
  { text: 'Give It Up', answer: true },
  { text: 'Go Back', answer: false, isMain: true },
]

const screenOf = ({ is }: CartUse): StateName =>
  is === 'ticket' ? 'app.takeOrder' : is === 'tableBill' ? 'app.restaurantCart' : 'app.sales'

/** `text` is what would be lost, if anything. */
export const mayGiveUp = async ({ title = titleOf(cartUse()), text }: { title?: string; text?: string }) =>
  !text || !!(await showPopup({ title, text }, giveUpOrNot))

/** "Go Back" leads to what is open. */
async function mayLeave(use = cartUse()): Promise<boolean> {
  if (await mayGiveUp({ text: whatIsLost(use) })) return true
  const isShown = !isAtTable(use) && moduleOf(rootState.currentState) === 'Sales'
  // The end of a login closes the question, too.
  if (rootState.isLoggedIn && !isShown) await go(screenOf(use))
  return false
}

/** What the cart was used for last is still in it when this is set: nothing else goes in before it has succeeded. */
let clear: (() => Promise<unknown>) | undefined

async function makeRoom(): Promise<void> {
  await clear?.()
  clear = undefined
}

export function saleOrError(reply: SaleReply): SaleState {
  if (typeof reply === 'string') throw reply
  return reply
}

/** A sale at the counter waits among the suspended ones, with what was typed about it. */
async function putAside(use: CartUse, comment: string): Promise<void> {
  const { cart } = saleOrError(await salesServerApis.getSalesApi())
  if (!cart.length) return void (await salesServerApis.cancelSalesApi())
  // Somebody who was deleted meanwhile is refused.
  if (use.is === 'order') await salesServerApis.addCustomer2SaleApi({ customer_id: use.customer_id })
  saleOrError(await salesServerApis.suspendSalesApi(comment ? { comment } : undefined))
  showPassingNotice('The last sale waits among the suspended sales')
}

/** To be called in its turn. */
export function emptyCart(): Promise<void> {
  clear = () => salesServerApis.cancelSalesApi()
  return makeRoom()
}

/** Sales at the counter can wait, everything else is given up. */
const isLostWith = (use: CartUse): boolean => !!use.opened || isAtTable(use)

function leave(use: CartUse, comment: string): Promise<void> {
  if (isLostWith(use)) return emptyCart()
  clear = () => putAside(use, comment)
  return makeRoom()
}

/** Sends what changes the cart, in its turn. What was still to be sent for a use that was dropped is not. */
export async function inCart(use: CartUse, request: () => Promise<SaleReply>): Promise<SaleReply> {
  if (use.isDropped) return salesServerApis.getSalesApi()
  await makeRoom()
  return request()
}

/** The bill of an order that the server shows again with all that was done to it, or the dishes of the same order. */
function isOpenAlready(present: CartUse, next: CartUse): boolean {
  if (present.isDone) return false
  if (present.is === 'orderBill' && next.is === 'orderBill' && next.kind !== 'appointment')
    return present.kind === next.kind && present.sale_id === next.sale_id
  if (present.is !== 'ticket' || next.is !== 'ticket') return false
  const [one, other] = [present.order, next.order]
  const { order_no } = other.currentTableOrder
  return (
    one.currentTableNo === other.currentTableNo && !!order_no && order_no === one.currentTableOrder.order_no
  )
}

/** Back to what could not make room, or did not reach the kitchen. What was chosen since then is not sent. */
export function returnTo(use: CartUse): Promise<void> {
  clear = undefined
  cartUse().isDropped = true
  setCartUse({ ...use })
  return go(screenOf(use))
}

function keepOpen(use: CartUse, refusal: unknown): Promise<void> {
  void showPopup({ title: titleOf(use), text: messageOf(refusal) }, popupButtons.ok)
  return returnTo(use)
}

/** What is in the cart may be what somebody orders, unless it is somebody else's. */
function goesAlong(present: CartUse, next: CartUse): boolean {
  if (next.is !== 'order' || (present.is !== 'order' && present.is !== 'counterSale')) return false
  const { customer_id } = present.is === 'order' ? present : salesDataSvc.getAllSaleData().salesData
  return !customer_id || customer_id === next.customer_id
}

/**
 * The one door to another use of the cart. `load` leaves in it what it is used for; without that it is empty, or its goods
 * go along. False when somebody wants to go on with what is open, or has gone on to something else: then nothing has
 * changed. It rejects with what the server refuses.
 */
export async function useCartFor(next: CartUse, load?: () => Promise<SaleReply>): Promise<boolean> {
  const isHere = stillHere()
  await knownSinceLogin
  const present = cartUse()
  const isOpen = isOpenAlready(present, next)
  // The till shows whatever is open, but for what others have ordered.
  if (!load && (isOpen || (next.is === 'counterSale' && !isAtTable(present) && present.is !== 'order')))
    return true
  const staysFull = isOpen || (!load && goesAlong(present, next))
  const { comment } = salesDataSvc.custTempInfoObj.tmpInvoiceCustomerDetails
  if (!staysFull && isLostWith(present) && !(await mayLeave(present))) return false

  if (!load) {
    setCartUse(next)
    if (staysFull) return true
    // What is chosen for the next one waits until the cart is free.
    void salesDataSvc
      .inTurn(async () => next.isDropped || leave(present, comment))
      .catch((error: unknown) => (isUnanswered(error) ? undefined : keepOpen(present, error)))
    salesDataSvc.openWith()
    return true
  }
  return salesDataSvc.inTurn(async () => {
    if (!isHere()) return false
    if (isOpen) await makeRoom()
    else {
      await leave(present, comment)
      // Should it be refused, a waiter still stands at the table.
      setCartUse('order' in present ? { is: 'ticket', order: present.order } : undefined)
      salesDataSvc.openWith()
      // The server may load it although no answer comes.
      clear = () => salesServerApis.cancelSalesApi()
    }
    const sale = saleOrError(await load())
    if (!isHere()) {
      await makeRoom()
      return false
    }
    clear = undefined
    const isKept = next.is !== 'counterSale'
    setCartUse({ ...next, opened: isOpen ? present.opened : isKept ? structuredClone(sale) : undefined })
    salesDataSvc.openWith(sale)
    return true
  })
}

/** Opens a stored sale to be corrected. */
export const correctSale = (sale: StoredSale): Promise<boolean> => {
  const { sale_id: saleId, num, prefix, invoiceCheckpoint } = sale
  return useCartFor({ is: 'storedSale', sale }, () =>
    salesServerApis.initEditSale({ saleId, num, prefix, invoiceCheckpoint }),
  )
}

/** False leads back to what the cart has: it ends with the login. */
export async function mayLeaveCart(): Promise<boolean> {
  // After a reload nobody may have looked at it yet.
  if (!salesDataSvc.mirrorOf(cartUse()).salesData.cart) {
    const sale = await salesServerApis.getSalesApi().catch(String)
    if (typeof sale !== 'string') salesDataSvc.openWith(sale)
  }
  return mayLeave()
}

interface RememberedUse {
  employee?: string
  use: CartUse
  /** What would be lost with it. */
  lost?: string
  /** Goods to which no answer had come. */
  unanswered: string
}

/** Until then only the server knows what the cart has. */
let knownSinceLogin: Promise<unknown> = Promise.resolve()

/** The server keeps the cart over a reload, but only this browser knows what it is for. */
const lastUse = remembered<RememberedUse>('openCart')

function textOfUse(): string | undefined {
  const use = cartUse()
  const lost = whatIsLost(use)
  if (use.isDone || (use.is === 'counterSale' && !lost)) return undefined
  const unanswered = listed(linesUnderWay(salesDataSvc.mirrorOf(use).underWay))
  return JSON.stringify({
    employee: rootState.loggedInEmployeeId,
    use,
    lost,
    unanswered,
  } satisfies RememberedUse)
}

const later: PopupButton[] = [
  { text: 'Later', answer: false },
  { text: 'Go On', answer: true, isMain: true },
]

/** Whoever opens the till from the menu sells over the counter. */
async function goOnFilling(order: Extract<CartUse, { is: 'order' }>): Promise<void> {
  if (
    !(await showPopup({ title: titleOf(order), text: `${unfinishedOrderOf(order)}. Go on with it?` }, later))
  )
    return
  setCartUse(order)
  await go('app.sales')
}

async function goOnWith({ employee, use, lost, unanswered }: RememberedUse): Promise<void> {
  const sale = await salesServerApis.getSalesApi().catch(() => undefined)
  // What somebody has begun meanwhile stays.
  if (typeof sale !== 'object' || cartUse().is !== 'counterSale') return
  const tell = (text: string) => void showPopup({ title: titleOf(use), text }, popupButtons.ok)
  if (!sale.cart.length || employee !== rootState.loggedInEmployeeId) {
    lastUse.write(undefined)
    if (lost) tell(`${lost} ${goneWithLogin(use, employee)}`.trim())
    return
  }
  if (use.is !== 'order') setCartUse(use)
  salesDataSvc.openWith(sale)
  if (use.is === 'order') void goOnFilling(use)
  if (unanswered) tell(`No answer came for ${unanswered}. Please look at the bill, and add what is missing.`)
}

/** Whoever logs in goes on with the last login's cart, or hears what became of it: money may have been taken for it. */
export function startOpenCart(): void {
  watch(textOfUse, lastUse.write)
  listen('employeeLogginSuccess', () => {
    const last = lastUse.read()
    if (!last) return
    // What became of a checkout is told once.
    const checkout = lostCheckoutOf('sale')
    if (checkout) checkout.goods = last.lost
    knownSinceLogin = salesDataSvc.inTurn(() => goOnWith(checkout ? { ...last, lost: undefined } : last))
  })
}
