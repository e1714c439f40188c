import type { SaleId } from '@/api/salesServerApis'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { CartLine, SaleState } from '@/documents/openSale'
import type { Payment } from '@/documents/trade'
import { popupButtons, showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { figureText, moneyText } from '@/frame/writing/moneyText'
import { rootState } from '@/state/rootState'
import { salesDataSvc, type CurrentSale } from './salesDataSvc'

const goodsOf = ({ item_id, stockKey, quantity, price, discount, appointmentData }: CartLine): string =>
  [item_id, stockKey, quantity, price, discount, appointmentData?.start].join()

/** The lines of one bill that another one has not. */
function linesBeyond(cart: readonly CartLine[], other: readonly CartLine[]): CartLine[] {
  const known = other.map(goodsOf)
  return cart.filter((line) => {
    const at = known.indexOf(goodsOf(line))
    if (at >= 0) known.splice(at, 1)
    return at < 0
  })
}

/** What an order does not know of its bill. */
export function changesOf(
  { cart = [], globalDiscountInfo }: CurrentSale,
  opened: SaleState,
): string | undefined {
  const added = linesBeyond(cart, opened.cart)
  const isChanged = ({ item_id }: CartLine) => added.some((line) => line.item_id === item_id)
  const removed = linesBeyond(opened.cart, cart).filter((line) => !isChanged(line))
  const { percent = 0, amt = 0 } = globalDiscountInfo ?? {}
  const isDiscounted = Math.abs(percent - opened.globalDiscountInfo.percent) > 0.001
  const changes = [
    ...added.map(
      (line) => `${figureText(line.quantity)} ${line.name} for ${moneyText(line.discounted_total)}`,
    ),
    ...removed.map(({ quantity, name }) => `without ${figureText(quantity)} ${name}`),
    ...(isDiscounted ? [`a discount of ${moneyText(amt)}`] : []),
  ]
  return changes.length
    ? `This stands on the bill alone, not with the order: ${changes.join(', ')}.`
    : undefined
}

/** What would be lost with the bill that is open in the till. What was paid stays with its order. */
export const lostWithBill = (): string | undefined =>
  rootState.billAsOpened && changesOf(salesDataSvc.getAllSaleData().salesData, rootState.billAsOpened)

const giveUpOrNot: PopupButton[] = [
  { text: 'Give It Up', answer: true },
  { text: 'Go Back', answer: false, isMain: true },
]

/** Before another sale takes the place of the bill. */
export async function mayLeaveBill(title: string): Promise<boolean> {
  const lost = lostWithBill()
  return !lost || !!(await showPopup(title, lost, giveUpOrNot))
}

/** The question whether something is given up names the money that was taken for it. */
export function askToGiveUp(title: string, question: string, payments: readonly Payment[] = []) {
  const taken = payments.map(
    ({ payment_type, payment_amount }) => `${payment_type} ${moneyText(payment_amount)}`,
  )
  const text = taken.length ? `${question} Taken for it so far: ${taken.join(', ')}.` : question
  return showPopup(title, text, popupButtons.cancelOrOk)
}

type Waiting = { sales_info: { payments?: Payment[] } }

/** The same before a suspended sale or an order is deleted. */
export async function askToDelete(title: string, question: string, sale_id: SaleId) {
  const copy = kassaroPouchSvc.getThisLocalPouchDB('maindb')
  const waiting = await copy?.get<Waiting>(`suspendedSale_${sale_id}`).catch(() => undefined)
  return askToGiveUp(title, question, waiting?.sales_info.payments)
}
