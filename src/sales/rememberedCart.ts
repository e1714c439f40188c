import { shallowRef, watch } from 'vue'
import { answerTo } from '@/api/restClient'
import { salesServerApis } from '@/api/salesServerApis'
import { untilAnswered } from '@/api/untilAnswered'
import { go } from '@/frame/navigation/navigation'
import { popupButtons, showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { cartUse, setCartUse, type CartUse } from './cartUse'
import { saleOrError } from './freeCart'
import { goneWithLogin, listed, titleOf, unfinishedOrderOf, whatIsLost } from './givenUp'
import { linesUnderWay } from './goodsUnderWay'
import { lostCheckoutOf } from './lostCheckout'
import { leadBack } from './openCart'
import { salesDataSvc } from './salesDataSvc'

interface RememberedUse {
  employee?: string
  use: CartUse
  /** What would be lost with it. */
  lost?: string
  /** Goods to which no answer had come. */
  unanswered?: string
}

/** The server keeps the cart over a reload, but only this browser knows what it is for. */
const lastUse = remembered<RememberedUse>('openCart')

/** Of the last login: kept until that is told, should this one end, too. */
const untold = shallowRef<RememberedUse>()

function useToRemember(): RememberedUse | undefined {
  const [use, lost] = [cartUse(), whatIsLost()]
  if (use.is === 'finished' || (use.is === 'counterSale' && !lost)) return undefined
  const unanswered = listed(linesUnderWay(salesDataSvc.getAllSaleData().underWay))
  return { employee: rootState.loggedInEmployeeId, use, lost, unanswered }
}

const later: PopupButton[] = [
  { text: 'Later', answer: false },
  { text: 'Go On', answer: true, isMain: true },
]

/** "Later" leaves the order open: whoever sells over the counter puts it aside. */
async function goOnFilling(order: Extract<CartUse, { is: 'order' }>): Promise<void> {
  const text = `${unfinishedOrderOf(order)}. Go on with it?`
  if (await showPopup({ title: titleOf(order), text }, later)) await go('app.sales')
}

/** The kitchen has the ticket that was on its way. To be asked while the cart is empty. */
const isDelivered = (id: string): Promise<boolean> =>
  untilAnswered(() => answerTo({ method: 'POST', key: 'sales/saveTableOrderRestApi', id })).then(
    () => true,
    () => false,
  )

async function goOnWith({ employee, use, lost, unanswered }: RememberedUse): Promise<void> {
  const sale = saleOrError(await untilAnswered(() => salesServerApis.getSalesApi()))
  const isOwn = employee === rootState.loggedInEmployeeId
  const sent = use.is === 'ticket' ? use.sent : undefined
  const isStored = !!sent && isOwn && !sale.cart.length && (await isDelivered(sent))
  untold.value = undefined
  const tell = (text: string) => void showPopup({ title: titleOf(use), text }, popupButtons.ok)
  // The server answers nobody else what became of it.
  if (sent && !isOwn)
    return tell(`No answer came to the last ticket of ${employee}. Please look whether the table has it.`)
  if (!sale.cart.length || !isOwn) {
    if (lost && !isStored) tell(`${lost} ${goneWithLogin(use, employee)}`.trim())
    return
  }
  salesDataSvc.openWith(sale)
  // Where the page ended before the answer, nothing has been changed yet.
  if (use.is === 'storedSale' || use.is === 'orderBill' || use.is === 'tableBill')
    use.opened ??= structuredClone(sale)
  setCartUse(use.is === 'ticket' ? { ...use, sent: undefined } : use)
  if (use.is === 'order') void goOnFilling(use)
  const missing =
    unanswered && `No answer came for ${unanswered}. Please look at the bill, and add what is missing.`
  const isUnsent = !!sent && !!lost
  if (isUnsent || missing) tell([isUnsent && lost, missing].filter(Boolean).join(' '))
  if (isUnsent) leadBack()
}

/** Whoever logs in goes on with the last login's cart, or hears what became of it: money may have been taken for it. */
export function startOpenCart(): void {
  watch(
    () => JSON.stringify(untold.value ?? useToRemember()),
    (text) => lastUse.write(text),
  )
  listen('employeeLogginSuccess', () => {
    const last = (untold.value = lastUse.read())
    if (!last) return
    // What became of a checkout is told once; what was opened since is something else.
    const isTold = !!last.lost && lostCheckoutOf('sale')?.goods === last.lost
    void salesDataSvc.inTurn(() => goOnWith(isTold ? { ...last, lost: undefined } : last)).catch(() => {})
  })
}
