import type { SaleId } from '@/api/salesServerApis'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { creditKinds, isOnCredit } from '@/credit/creditRules'
import type { CartLine, SaleState } from '@/documents/openSale'
import type { Payment } from '@/documents/trade'
import { popupButtons, showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { figureText, moneyText } from '@/frame/writing/moneyText'
import { getFormattedDateTimeForReportDisplay } from '@/frame/writing/shopDates'
import { rootState } from '@/state/rootState'
import { salesDataSvc, type CurrentSale } from './salesDataSvc'

const goodsOf = ({ item_id, stockKey, quantity, price, discount, ...line }: CartLine): string =>
  [item_id, stockKey, quantity, price, discount, JSON.stringify(line.appointmentData)].join()

/** The lines of one bill that another one has not. */
function linesBeyond(cart: readonly CartLine[], other: readonly CartLine[]): CartLine[] {
  const known = other.map(goodsOf)
  return cart.filter((line) => {
    const at = known.indexOf(goodsOf(line))
    if (at >= 0) known.splice(at, 1)
    return at < 0
  })
}

/** What has become of a bill since it was opened. */
export function differencesTo(
  { cart = [], globalDiscountInfo, customer, customer_id, payments, bLocalTax = true }: CurrentSale,
  opened: SaleState,
): string[] {
  const added = linesBeyond(cart, opened.cart)
  const isChanged = ({ item_id }: CartLine) => added.some((line) => line.item_id === item_id)
  const removed = linesBeyond(opened.cart, cart).filter((line) => !isChanged(line))
  const { percent = 0, amt = 0 } = globalDiscountInfo ?? {}
  // Who owes for an order stands with it.
  const isOthers = customer_id !== opened.customer_id && !isOnCredit(creditKinds.sale, payments)
  const isDiscounted = Math.abs(percent - opened.globalDiscountInfo.percent) > 0.001
  return [
    ...added.map(
      (line) => `${figureText(line.quantity)} ${line.name} for ${moneyText(line.discounted_total)}`,
    ),
    ...removed.map(({ quantity, name }) => `without ${figureText(quantity)} ${name}`),
    ...(isDiscounted ? [`a discount of ${moneyText(amt)}`] : []),
    ...(isOthers ? [`for ${customer || 'no customer'}`] : []),
    ...(bLocalTax !== opened.bLocalTax ? [bLocalTax ? 'a local sale' : 'an interstate sale'] : []),
  ]
}

/** What an order does not know of its bill. */
export function onBillAlone(sale: CurrentSale, opened: SaleState): string | undefined {
  const changes = differencesTo(sale, opened)
  return changes.length
    ? `This stands on the bill alone, not with the order: ${changes.join(', ')}.`
    : undefined
}

/** The server has forgotten the bill. */
export const closedWithLogin = (lost: string): string => `The bill was closed with the last login. ${lost}`

/** What would be lost with the bill that is open in the till. What was paid stays with its order. */
export const lostWithBill = (): string | undefined =>
  rootState.billAsOpened && onBillAlone(salesDataSvc.getAllSaleData().salesData, rootState.billAsOpened)

const giveUpOrNot: PopupButton[] = [
  { text: 'Give It Up', answer: true },
  { text: 'Go Back', answer: false, isMain: true },
]

/** Before another sale takes the place of the bill. */
export async function mayLeaveBill(title: string, lost = lostWithBill()): Promise<boolean> {
  return !lost || !!(await showPopup(title, lost, giveUpOrNot))
}

/** Whoever loses something hears of the money that was taken for it. */
export function withMoney(text: string, payments: readonly Payment[] = []): string {
  const taken = payments.map(
    ({ payment_type, payment_amount }) => `${payment_type} ${moneyText(payment_amount)}`,
  )
  return taken.length ? `${text} Taken for it so far: ${taken.join(', ')}.` : text
}

export const askToGiveUp = (title: string, question: string, payments?: readonly Payment[]) =>
  showPopup(title, withMoney(question, payments), popupButtons.cancelOrOk)

/** It may have been put aside, or stored with an answer that got lost. */
export function unfinishedSale({ cart = [], payments, customer }: CurrentSale, employee = ''): string {
  const goods = cart.map(({ quantity, name, appointmentData }) => {
    const time = appointmentData && ` on ${getFormattedDateTimeForReportDisplay(appointmentData.start)}`
    return `${figureText(quantity)} ${name}${time ?? ''}`
  })
  const whose = customer ? ` to ${customer}` : ''
  const sale = `The last sale of ${employee}${whose} is no longer open: ${goods.join(', ')}.`
  const what = withMoney(sale, payments)
  return `${what} Please look among the suspended sales, and into the sales report, before you enter it again.`
}

type Waiting = { sales_info: { payments?: Payment[] } }

/** The same before a suspended sale or an order is deleted. */
export async function askToDelete(title: string, question: string, sale_id: SaleId) {
  const copy = kassaroPouchSvc.getThisLocalPouchDB('maindb')
  const waiting = await copy?.get<Waiting>(`suspendedSale_${sale_id}`).catch(() => undefined)
  return askToGiveUp(title, question, waiting?.sales_info.payments)
}
