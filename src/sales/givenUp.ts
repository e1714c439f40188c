import { isUnanswered } from '@/api/http'
import type { SaleId } from '@/api/salesServerApis'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { CartLine, SaleState } from '@/documents/openSale'
import { saleOnCredit, type Payment } from '@/documents/trade'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { showPopup, type PopupButton } from '@/frame/dialogs/popups'
import { messageOf } from '@/frame/writing/errorMessage'
import { figureText, moneyText } from '@/frame/writing/moneyText'
import { customerDataSvc } from '@/people/customerDataSvc'
import { isOnCredit } from '@/sharedRules/debts'
import { withoutNoise } from '@/sharedRules/roundOff'
import { asUnit, unitName } from '@/sharedRules/uniqueUnits'
import { cartUse, type CartUse, type StoredSale } from './cartUse'
import { linesUnderWay } from './goodsUnderWay'
import { salesDataSvc, type CurrentSale } from './salesDataSvc'

type Goods = Pick<CartLine, 'name' | 'quantity'>
const named = ({ name, quantity }: Goods): string => `${figureText(quantity)} ${name}`
export const listed = (goods: readonly Goods[]): string => goods.map(named).join(', ')

const goodsOf = ({ item_id, stockKey, quantity, price, discount, ...line }: CartLine): string =>
  [
    item_id,
    stockKey,
    unitName(asUnit(line)),
    quantity,
    price,
    discount,
    JSON.stringify(line.appointmentData),
  ].join()

/** The lines of one bill that another one has not. */
function linesBeyond(cart: readonly CartLine[], other: readonly CartLine[]): CartLine[] {
  const known = other.map(goodsOf)
  return cart.filter((line) => {
    const at = known.indexOf(goodsOf(line))
    if (at >= 0) known.splice(at, 1)
    return at < 0
  })
}

const isSameGoods = (one: CartLine, other: CartLine) =>
  one.item_id === other.item_id && one.skuName === other.skuName

/** The same may stand on several lines, as each kitchen ticket brings its own. */
const countOf = (lines: readonly CartLine[], goods: CartLine) =>
  withoutNoise(
    lines.filter((line) => isSameGoods(line, goods)).reduce((sum, { quantity }) => sum + quantity, 0),
  )

/** Goods that a bill has lost, or has fewer of. */
export function takenOff(before: readonly CartLine[] = [], cart: readonly CartLine[] = []): Goods[] {
  return before
    .filter((line, at) => before.findIndex((other) => isSameGoods(line, other)) === at)
    .map((line) => ({
      name: [line.name, line.skuName].filter(Boolean).join(' '),
      quantity: withoutNoise(countOf(before, line) - countOf(cart, line)),
    }))
    .filter(({ quantity }) => quantity > 0)
}

/** What has become of a bill since it was opened. */
export function differencesTo(
  { cart = [], globalDiscountInfo, customer, customer_id = '', payments, ...sale }: CurrentSale,
  opened: Partial<SaleState>,
): string[] {
  const { cart: before = [], bLocalTax = true } = opened
  const isLeft = (line: CartLine) =>
    countOf(cart, line) < countOf(before, line) &&
    before.some((whole) => goodsOf({ ...whole, quantity: line.quantity }) === goodsOf(line))
  const added = linesBeyond(cart, before).filter((line) => !isLeft(line))
  const { percent = 0, amt = 0 } = globalDiscountInfo ?? {}
  // Who owes for an order stands with it.
  const isOthers = customer_id !== (opened.customer_id ?? '') && !isOnCredit(payments, saleOnCredit)
  const isDiscounted = Math.abs(percent - (opened.globalDiscountInfo?.percent ?? 0)) > 0.001
  const isLocal = sale.bLocalTax ?? true
  const prescribed = (state: CurrentSale) => JSON.stringify(state.prescriptionDetails ?? {})
  return [
    ...added.map((line) => `${named(line)} for ${moneyText(line.discounted_total)}`),
    ...takenOff(before, cart).map((goods) => `without ${named(goods)}`),
    ...(isDiscounted ? [`a discount of ${moneyText(amt)}`] : []),
    ...(isOthers ? [`for ${customer || 'no customer'}`] : []),
    ...(isLocal !== bLocalTax ? [isLocal ? 'a local sale' : 'an interstate sale'] : []),
    ...(prescribed(sale) !== prescribed(opened) ? ['a prescription'] : []),
  ]
}

const paid = ({ payment_type, payment_amount }: Payment) => `${payment_type} ${moneyText(payment_amount)}`
const isSamePayment = (one: Payment, other: Payment) => paid(one) === paid(other)

/** What the cart has, and nothing else: goods, discount, customer, kind of sale, prescription, comment. */
function standsInCartAlone(use: CartUse): string[] {
  const { salesData: sale, underWay } = salesDataSvc.getAllSaleData()
  // What was tapped counts before the server has answered to it.
  const coming = linesUnderWay(underWay).map(named)
  const { comment } = salesDataSvc.custTempInfoObj.tmpInvoiceCustomerDetails
  const said = comment && comment !== use.opened?.comment ? [`the comment "${comment}"`] : []
  if (use.opened) {
    const money = use.is === 'storedSale' ? newPayments(sale, use.opened) : []
    const changes = sale.cart ? differencesTo(sale, use.opened) : []
    return [...changes, ...coming, ...said, ...money]
  }
  const goods = [...(sale.cart ?? []).map(named), ...coming]
  return goods.length ? [...goods, ...differencesTo({ ...sale, cart: [] }, {}), ...said] : []
}

/** What was paid for an order stands with it; what is taken for a corrected sale does not. */
const newPayments = ({ payments = [] }: CurrentSale, opened: SaleState): string[] =>
  payments.filter((payment) => !opened.payments.some((known) => isSamePayment(payment, known))).map(paid)

const kindNames = { counterOrder: 'counter order', homeDelivery: 'home delivery', appointment: 'appointment' }

/** As people call a stored sale. */
export const numberOf = ({ prefix = '', num, sale_id }: StoredSale): string => `${prefix}${num ?? sale_id}`

/** What people call that for which the cart is used. */
export function titleOf(use: CartUse): string {
  switch (use.is) {
    case 'ticket':
    case 'tableBill':
      return `Table No ${use.order.currentTableNo}`
    case 'storedSale':
      return `Edit ${numberOf(use.sale)}`
    case 'booking':
      return 'Appointment'
    default:
      return 'Sales'
  }
}

export const unfinishedOrderOf = ({ kind, customer_id }: Extract<CartUse, { is: 'order' }>): string =>
  `The ${kindNames[kind]} of ${customerDataSvc.getCustomerName(customer_id) ?? 'a customer'} is not finished`

/** How each use says what would be lost with it. */
function sentenceOf(use: Exclude<CartUse, { is: 'finished' }>, what: string, isCertain: boolean): string {
  switch (use.is) {
    case 'counterSale':
      return `The last sale is not finished: ${what}.`
    case 'storedSale':
      return `This is not stored yet: ${what}.`
    case 'order':
      return `${unfinishedOrderOf(use)}: ${what}.`
    case 'booking':
      return `The appointment is not saved: ${what}.`
    case 'orderBill':
    case 'tableBill':
      return `This stands on the bill alone, not with the order: ${what}.`
    case 'ticket':
      // The kitchen cooks a ticket as it was: nobody should order all of it again.
      return use.edited
        ? `The kitchen has not been told how the ticket has changed: ${what}.`
        : `These dishes have ${isCertain ? '' : 'perhaps '}not been sent to the kitchen: ${what}.`
  }
}

/** What is added when the server no longer has it. */
export function goneWithLogin({ is }: CartUse, employee = ''): string {
  if (is === 'ticket') return ''
  if (is === 'storedSale') return 'The edit ended with the last login: that sale is as it was before.'
  if (is === 'orderBill' || is === 'tableBill') return 'The bill was closed with the last login.'
  // An appointment without a time stands in no calendar.
  const elsewhere = is === 'booking' ? 'calendar' : 'sales report'
  return `It was closed with the last login of ${employee}: please look among the suspended sales, and into the ${elsewhere}, before you enter it again.`
}

/** What would be lost with the cart; nothing when all of it stands elsewhere, too. */
export function whatIsLost(isCertain = true): string | undefined {
  const use = cartUse()
  if (use.is === 'finished') return undefined
  const { salesData: sale } = salesDataSvc.getAllSaleData()
  if (use.is === 'ticket' && use.edited && sale.cart?.length === 0)
    return 'The kitchen has not been told that the whole ticket is cancelled.'
  const what = standsInCartAlone(use)
  // What was paid for an order stays with it.
  return what.length
    ? withMoney(sentenceOf(use, what.join(', '), isCertain), use.opened ? [] : sale.payments)
    : undefined
}

type Question = { title: string; text: string }

/** Whoever loses something hears of the money that was taken for it. */
const withMoney = (text: string, payments: readonly Payment[] = []): string =>
  payments.length ? `${text} Taken for it so far: ${payments.map(paid).join(', ')}.` : text

export const askToGiveUp = ({ title, text }: Question, payments?: readonly Payment[]) =>
  showPopup({ title, text: withMoney(text, payments) })

type Waiting = { sales_info: { payments?: Payment[] } }

/** Before a suspended sale or an order is deleted: names the money that was taken for it, too. */
export async function askToDeleteSale(question: Question, sale_id: SaleId) {
  const copy = kassaroPouchSvc.getThisLocalPouchDB('maindb')
  const waiting = await copy?.get<Waiting>(`suspendedSale_${sale_id}`).catch(() => undefined)
  return askToGiveUp(question, waiting?.sales_info.payments)
}

const giveUpOrNot: PopupButton[] = [
  { text: 'Give It Up', answer: true },
  { text: 'Go Back', answer: false, isMain: true },
]

/** `text` is what would be lost, if anything. */
export async function mayGiveUp({ title = titleOf(cartUse()), text }: { title?: string; text?: string }) {
  if (!text) return true
  loadingOverlay.opening = undefined
  return !!(await showPopup({ title, text }, giveUpOrNot))
}

/** What went wrong, and what the cart still has. */
export function complaint(error: unknown): string {
  const reason = isUnanswered(error) ? 'The shop server does not answer' : messageOf(error)
  return [reason, whatIsLost()].filter(Boolean).join('. ')
}
