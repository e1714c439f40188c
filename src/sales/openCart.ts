import { isUnanswered } from '@/api/http'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import { untilAnswered } from '@/api/untilAnswered'
import type { SaleState } from '@/documents/openSale'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { popupButtons, showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { lastOnly } from '@/frame/inTurn'
import { go, goFromHere, stillHere } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { messageOf } from '@/frame/writing/errorMessage'
import { rootState } from '@/state/rootState'
import { sameLogin } from '@/state/sameLogin'
import { cartUse, isAtTable, isSent, setCartUse, type CartUse, type StoredSale } from './cartUse'
import { differencesTo, titleOf, whatIsLost } from './givenUp'
import { salesDataSvc } from './salesDataSvc'

const giveUpOrNot: PopupButton[] = [
  { text: 'Give It Up', answer: true },
  { text: 'Go Back', answer: false, isMain: true },
]

const screenOf = ({ is }: CartUse): StateName =>
  is === 'ticket' ? 'app.takeOrder' : is === 'tableBill' ? 'app.restaurantCart' : 'app.sales'

/** `text` is what would be lost, if anything. */
export async function mayGiveUp({ title = titleOf(cartUse()), text }: { title?: string; text?: string }) {
  if (!text) return true
  loadingOverlay.opening = undefined
  return !!(await showPopup({ title, text }, giveUpOrNot))
}

const newWish = lastOnly()

/** To what is open. Nobody waits any more for what was tapped before. */
export function leadBack(): void {
  newWish()
  const isShown = !isAtTable(cartUse()) && moduleOf(rootState.currentState) === 'Sales'
  // The end of a login closes questions, too.
  if (rootState.isLoggedIn && !isShown) void go(screenOf(cartUse()))
}

async function mayLeave(): Promise<boolean> {
  const isGivenUp = await mayGiveUp({ text: whatIsLost(!isSent(cartUse())) })
  if (!isGivenUp) leadBack()
  return isGivenUp
}

/** What went wrong, and what the cart still has. */
export function complaint(error: unknown): string {
  const reason = isUnanswered(error) ? 'The shop server does not answer' : messageOf(error)
  return [reason, whatIsLost()].filter(Boolean).join('. ')
}

export function saleOrError(reply: SaleReply): SaleState {
  if (typeof reply === 'string') throw reply
  return reply
}

/** Among the suspended sales, or in the calendar; everything else is given up. */
const canWait = (use: CartUse): boolean =>
  use.is === 'counterSale' || use.is === 'order' || use.is === 'booking' || use.is === 'finished'

/** Keeps a sale for whoever ordered it, and with what was typed about it. Resolves with the next one. */
export async function putAside(): Promise<SaleState> {
  const use = cartUse()
  const { tmpInvoiceCustomerDetails, emptied } = salesDataSvc.custTempInfoObj
  const { comment } = tmpInvoiceCustomerDetails
  // Somebody who was deleted meanwhile is refused.
  if (use.is === 'order')
    saleOrError(await salesServerApis.addCustomer2SaleApi({ customer_id: use.customer_id }))
  const isTyped = comment || emptied.has('comment')
  return saleOrError(await salesServerApis.suspendSalesApi({ comment: isTyped ? comment : undefined }))
}

const isUntouched = (sale: SaleState): boolean =>
  sale.mode === 'sale' && !sale.payments.length && !sale.comment && !differencesTo(sale, {}).length

async function keepWaiting({ cart }: SaleState): Promise<SaleState> {
  const next = await putAside()
  // The server lists sales with times as appointments.
  const isBooked = cart.some(({ appointmentData }) => appointmentData)
  const place = isBooked ? 'appointment stands in the calendar' : 'sale waits among the suspended sales'
  showPassingNotice(`The last ${place}`)
  return next
}

/** Leaves the server's cart empty, unless people go back to what is in it before anything has happened to that. */
export async function freeCart(isAwaited = () => true): Promise<void> {
  const [use, isSame] = [cartUse(), salesDataSvc.sameCart()]
  let sale = canWait(use) ? saleOrError(await salesServerApis.getSalesApi()) : undefined
  if (!isSame() || !isAwaited()) return
  if (sale?.cart.length) sale = await keepWaiting(sale)
  else if (!sale || !isUntouched(sale)) sale = saleOrError(await salesServerApis.cancelSalesApi())
  // Whoever has logged in meanwhile has a cart of their own.
  if (!isSame()) return
  // A waiter still stands at the table.
  setCartUse('order' in use ? { is: 'ticket', order: use.order } : undefined)
  salesDataSvc.openWith(sale)
}

/** Goods that are there may be what somebody orders, unless they are somebody else's, or paid. */
function goesAlong(last: CartUse, next: CartUse): boolean {
  if (next.is !== 'order' || (last.is !== 'order' && last.is !== 'counterSale')) return false
  const { salesData: sale } = salesDataSvc.getAllSaleData()
  const { customer_id } = last.is === 'order' ? last : sale
  return customer_id ? customer_id === next.customer_id : !sale.payments?.length
}

/** The till shows what would be lost otherwise, but for what others have ordered; an order goes on with its dishes. */
function isOpenAlready(last: CartUse, next: CartUse): boolean {
  if (next.is === 'counterSale')
    return last.is === 'counterSale' || (last.is !== 'order' && !isAtTable(last) && !!whatIsLost())
  if (last.is !== 'ticket' || next.is !== 'ticket') return false
  const [one, other] = [last.order, next.order]
  const { order_no } = other.currentTableOrder
  return (
    one.currentTableNo === other.currentTableNo && !!order_no && order_no === one.currentTableOrder.order_no
  )
}

/** False when nobody waits for it any more. */
async function open(next: CartUse, load: () => Promise<SaleReply>, isAwaited: () => boolean) {
  const isSameLogin = sameLogin()
  let isOpen = false
  setCartUse(next)
  try {
    const sale = saleOrError(await load())
    isOpen = isAwaited()
    if (isOpen) {
      setCartUse({ ...next, opened: canWait(next) ? undefined : structuredClone(sale) })
      salesDataSvc.openWith(sale)
    }
    return isOpen
  } finally {
    // The server may have loaded it although no answer came.
    if (!isOpen && isSameLogin()) await untilAnswered(() => freeCart())
  }
}

/** People wait for what they tapped last, and only where they tapped it. */
function awaited(): () => boolean {
  const [stays, isLast] = [stillHere(), newWish()]
  return () => stays() && isLast()
}

/**
 * The one door to another use of the cart. It opens when the server has answered to all that was done before, and has put
 * the last sale aside; `load` then puts into the cart what that is used for next. False when people stay where they are,
 * and know why: they want to go on with what is open, have gone on to something else, or the server refused.
 */
export async function useCartFor(next: CartUse, load?: () => Promise<SaleReply>): Promise<boolean> {
  const [isAwaited, isSameLogin] = [awaited(), sameLogin()]
  const title = titleOf(next)
  const lastThing = isSent(cartUse()) ? 'the last ticket has reached the kitchen' : 'the shop server answers'
  const sign = (loadingOverlay.opening = `${title} opens when ${lastThing}`)
  const opening = salesDataSvc.inTurn(async () => {
    if (!isAwaited()) return false
    const last = cartUse()
    if (!load && isOpenAlready(last, next)) return true
    if (load || !goesAlong(last, next)) {
      if (!canWait(last) && !(await mayLeave())) return false
      await freeCart(isAwaited)
      if (!isAwaited()) return false
    }
    if (load) return open(next, load, isAwaited)
    setCartUse(next)
    return true
  })
  try {
    return await opening
  } catch (error) {
    if (!isSameLogin()) return false
    void showPopup({ title, text: complaint(error) }, popupButtons.ok)
    // What cannot be put aside has to be looked after.
    if (!isUnanswered(error) && whatIsLost()) leadBack()
    return false
  } finally {
    if (loadingOverlay.opening === sign) loadingOverlay.opening = undefined
  }
}

/** For a screen that the browser's own buttons have opened, whatever the cart is for: without it they lead on to that. */
export async function claimCart(use: CartUse): Promise<boolean> {
  const go = goFromHere()
  const isFree = await useCartFor(use)
  if (!isFree) await go(screenOf(cartUse()))
  return isFree
}

/** Opens a stored sale to be corrected. */
export const correctSale = (sale: StoredSale): Promise<boolean> => {
  const { sale_id: saleId, num, prefix, invoiceCheckpoint } = sale
  return useCartFor({ is: 'storedSale', sale }, () =>
    salesServerApis.initEditSale({ saleId, num, prefix, invoiceCheckpoint }),
  )
}

const patience = 700

/** The cart ends with the login; false leads back to what is in it. */
export async function mayLogOut(): Promise<boolean> {
  const mirror = salesDataSvc.getAllSaleData()
  // After a reload nobody may have looked at it yet.
  if (!mirror.salesData.cart) {
    const sale = await salesServerApis.getSalesApi().catch(String)
    if (typeof sale !== 'string') mirror.salesData = sale
  }
  // What is under way is mostly answered before anybody could read a question about it.
  await Promise.race([salesDataSvc.inTurn(async () => {}), new Promise((go) => setTimeout(go, patience))])
  return mayLeave()
}
