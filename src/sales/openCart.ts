import { reactive, watch } from 'vue'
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
import { hasGoods, salesDataSvc } from './salesDataSvc'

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

/** What people have gone on from: the server's cart still has it. */
interface Left {
  use: CartUse
  comment?: string
  /** It had goods. */
  isFull?: boolean
  /** Its turn has come: nothing else goes in before it is out. */
  isDue?: boolean
}

/** In the order in which it was left. With a new list, nothing is sent any more that was chosen before. */
const behind = reactive({ left: [] as Left[] })

export function saleOrError(reply: SaleReply): SaleState {
  if (typeof reply === 'string') throw reply
  return reply
}

/** Sales at the counter can wait, everything else is given up. */
const isLostWith = ({ is }: CartUse): boolean => is !== 'counterSale' && is !== 'order' && is !== 'booking'

/** What can wait does so among the suspended sales, with what was typed about it. */
async function takeOut({ use, comment }: Left): Promise<void> {
  if (isLostWith(use)) return void (await salesServerApis.cancelSalesApi())
  const { cart } = saleOrError(await salesServerApis.getSalesApi())
  if (!cart.length) return void (await salesServerApis.cancelSalesApi())
  // Somebody who was deleted meanwhile is refused.
  if (use.is === 'order') await salesServerApis.addCustomer2SaleApi({ customer_id: use.customer_id })
  saleOrError(await salesServerApis.suspendSalesApi(comment ? { comment } : undefined))
  showPassingNotice('The last sale waits among the suspended sales')
}

/** Rejects while no answer comes: it is tried again before the next change. What is refused is open again. */
async function makeRoom(): Promise<void> {
  const { left } = behind
  for (let last = left[0]; last?.isDue; last = left[0]) {
    try {
      await takeOut(last)
      left.shift()
    } catch (error) {
      if (isUnanswered(error)) throw error
      // With the login, the cart has ended, too.
      if (left !== behind.left) return
      void showPopup({ title: titleOf(last.use), text: messageOf(error) }, popupButtons.ok)
      return void returnTo(last.use)
    }
  }
}

/** Gives up what the cart has, in its turn. */
export function emptyCart(use: CartUse): Promise<void> {
  behind.left.unshift({ use, isDue: true })
  return makeRoom()
}

/**
 * To be called when something is chosen for the cart. In its turn that has room there; false when people were led back
 * to something else meanwhile.
 */
export function placeInCart(): () => Promise<boolean> {
  const { left } = behind
  const isWanted = () => left === behind.left
  return async () => {
    if (isWanted()) await makeRoom()
    return isWanted()
  }
}

/** The bill of an order that the server shows again with all that was done to it, or the dishes of the same order. */
function isOpenAlready(present: CartUse, next: CartUse): boolean {
  if (present.isDone) return false
  if (present.is === 'orderBill' && next.is === 'orderBill' && next.kind !== 'appointment')
    return present.kind === next.kind && present.sale_id === next.sale_id
  if (present.is !== 'ticket' || next.is !== 'ticket' || next.edited) return false
  const [one, other] = [present.order, next.order]
  const { order_no } = other.currentTableOrder
  return (
    one.currentTableNo === other.currentTableNo && !!order_no && order_no === one.currentTableOrder.order_no
  )
}

/** Back to what could not make room, or did not reach the kitchen. What was chosen since then is not sent. */
export function returnTo(use: CartUse): Promise<void> {
  behind.left = []
  setCartUse({ ...use })
  return go(screenOf(use))
}

/** What is in the cart may be what somebody orders, unless it is somebody else's. */
function goesAlong(present: CartUse, next: CartUse): boolean {
  if (next.is !== 'order' || (present.is !== 'order' && present.is !== 'counterSale')) return false
  const { customer_id } = present.is === 'order' ? present : salesDataSvc.getAllSaleData().salesData
  return !customer_id || customer_id === next.customer_id
}

const typedComment = () => salesDataSvc.custTempInfoObj.tmpInvoiceCustomerDetails.comment

/** What is chosen for the next use waits until the cart is free. */
function leave(use: CartUse): void {
  const last: Left = { use, comment: typedComment(), isFull: hasGoods(salesDataSvc.mirrorOf(use)) }
  behind.left.push(last)
  salesDataSvc.openWith()
  const makeRoomInTurn = () => {
    last.isDue = true
    return makeRoom()
  }
  void salesDataSvc.inTurn(makeRoomInTurn).catch(() => {})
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
  if (!staysFull && isLostWith(present) && !(await mayLeave(present))) return false
  // While the question was open, its answer may have come to something else.
  if (cartUse() !== present) return false

  if (!load) {
    if (!staysFull) leave(present)
    setCartUse(next)
    return true
  }
  return salesDataSvc.inTurn(async () => {
    const last = cartUse()
    if (!isHere() || (last !== present && isLostWith(last))) return false
    await makeRoom()
    if (!isOpen) await takeOut({ use: last, comment: typedComment() })
    if (cartUse() !== last) return false
    if (!isOpen) {
      // Should it be refused, a waiter still stands at the table.
      setCartUse('order' in last ? { is: 'ticket', order: last.order } : undefined)
      salesDataSvc.openWith()
      // The server may load it although no answer comes, or nobody waits for it any more.
      behind.left = [{ use: next, isDue: true, isFull: true }]
    }
    const sale = saleOrError(await load())
    if (!isHere()) {
      await makeRoom()
      return false
    }
    // What was tapped meanwhile was meant for the last one.
    if (!isOpen) behind.left = []
    const opened = isOpen ? present.opened : isLostWith(next) ? structuredClone(sale) : undefined
    setCartUse({ ...next, opened })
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
  /** What is told of the goods to which no answer had come, though the cart is there. */
  missing?: string
  title: string
}

/** Until then only the server knows what the cart has. */
let knownSinceLogin: Promise<unknown> = Promise.resolve()

/** The server keeps the cart over a reload, but only this browser knows what it is for. */
const lastUse = remembered<RememberedUse>('openCart')

const lookAtBill = 'Please look at the bill, and add what is missing.'

function textOfUse(): string | undefined {
  const shown = cartUse()
  const held = behind.left.find(({ use, isFull }) => isFull && !use.isDone)?.use
  const use = held ?? shown
  const lost = whatIsLost(shown)
  if (use.isDone || (use.is === 'counterSale' && !lost)) return undefined
  const unanswered = listed(linesUnderWay(salesDataSvc.mirrorOf(shown).underWay))
  return JSON.stringify({
    employee: rootState.loggedInEmployeeId,
    use,
    lost,
    missing: held ? lost : unanswered && `No answer came for ${unanswered}. ${lookAtBill}`,
    title: titleOf(shown),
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

async function goOnWith({ employee, use, lost, missing, title }: RememberedUse): Promise<void> {
  const sale = await salesServerApis.getSalesApi().catch(() => undefined)
  // What somebody has begun meanwhile stays.
  if (typeof sale !== 'object' || cartUse().is !== 'counterSale') return
  const tell = (text: string) => void showPopup({ title, text }, popupButtons.ok)
  if (!sale.cart.length || employee !== rootState.loggedInEmployeeId) {
    lastUse.write(undefined)
    if (lost) tell(`${lost} ${goneWithLogin(use, employee)}`.trim())
    return
  }
  if (use.is !== 'order') setCartUse(use)
  salesDataSvc.openWith(sale)
  if (use.is === 'order') void goOnFilling(use)
  if (missing) tell(missing)
}

/** Whoever logs in goes on with the last login's cart, or hears what became of it: money may have been taken for it. */
export function startOpenCart(): void {
  watch(textOfUse, lastUse.write)
  listen('appLogOut', () => (behind.left = []))
  listen('employeeLogginSuccess', () => {
    behind.left = []
    const last = lastUse.read()
    if (!last) return
    // What became of a checkout is told once.
    const checkout = lostCheckoutOf('sale')
    if (checkout) checkout.goods = last.lost
    knownSinceLogin = salesDataSvc.inTurn(() => goOnWith(checkout ? { ...last, lost: undefined } : last))
  })
}
