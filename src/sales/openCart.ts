import { isUnanswered } from '@/api/http'
import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import { untilAnswered } from '@/api/untilAnswered'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { openPopups, popupButtons, showPopup } from '@/frame/dialogs/popups'
import { lastOnly } from '@/frame/inTurn'
import { go, goFromHere, stillHere } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { rootState } from '@/state/rootState'
import { sameLogin } from '@/state/sameLogin'
import { cartUse, isAtTable, isSent, setCartUse, type CartUse, type StoredSale } from './cartUse'
import { canWait, freeCart, saleOrError } from './freeCart'
import { complaint, mayGiveUp, titleOf, whatIsLost } from './givenUp'
import { salesDataSvc } from './salesDataSvc'

const newWish = lastOnly()

/** For whoever goes on with what is open: nothing else opens that was tapped before. */
export const stay = (): void => void newWish()

const isAsked = () => openPopups.some(({ buttons }) => buttons.length > 1)

/** People wait for what they tapped last, and only where they tapped it. A question is about what they see. */
function awaited(): () => boolean {
  const [stays, isLast] = [stillHere(), newWish()]
  return () => stays() && isLast() && !isAsked()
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
    void showPopup({ title, text: complaint(error) }, popupButtons.ok).then(() => {
      // What the server does not put aside has to be looked after.
      if (!isUnanswered(error) && whatIsLost()) leadBack()
    })
    return false
  } finally {
    if (loadingOverlay.opening === sign) loadingOverlay.opening = undefined
  }
}

const screenOf = ({ is }: CartUse): StateName =>
  is === 'ticket' ? 'app.takeOrder' : is === 'tableBill' ? 'app.restaurantCart' : 'app.sales'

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

/** Goods that people see may be what somebody orders, unless they are somebody else's, or paid. */
function goesAlong(last: CartUse, next: CartUse): boolean {
  if (next.is !== 'order' || (last.is !== 'order' && last.is !== 'counterSale')) return false
  const { salesData: sale } = salesDataSvc.getAllSaleData()
  const { customer_id } = last.is === 'order' ? last : sale
  return customer_id ? customer_id === next.customer_id : !!sale.cart && !sale.payments?.length
}

/** The till shows what would be lost otherwise, but for what others have ordered; an order goes on with its dishes. */
function isOpenAlready(last: CartUse, next: CartUse): boolean {
  if (next.is === 'counterSale')
    return last.is === 'counterSale' || (last.is !== 'order' && !isAtTable(last) && !!whatIsLost())
  if (last.is !== 'ticket' || next.is !== 'ticket') return false
  const [one, other] = [last.order, next.order]
  const { order_no } = other.currentTableOrder
  const isSameNumber = !!order_no && order_no === one.currentTableOrder.order_no
  // One that begins with its first ticket has no number yet.
  return one === other || (one.currentTableNo === other.currentTableNo && isSameNumber)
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
