import { watch } from 'vue'
import { serverInUse } from '@/api/kassaroServerDetails'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import { unansweredWish, type SentWish } from '@/api/requestId'
import { answerTo } from '@/api/restClient'
import { salesServerApis } from '@/api/salesServerApis'
import type { PurchaseState } from '@/documents/openPurchase'
import type { SaleState } from '@/documents/openSale'
import { lastingDialog } from '@/frame/dialogs/lastingDialog'
import { openPopups, popupButtons, showPopup, type Popup } from '@/frame/dialogs/popups'
import { moneyText } from '@/frame/writing/moneyText'
import { receiptCommon } from '@/receipts/receiptCommon'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { setCartUse } from './cartUse'
import { whatIsLost } from './givenUp'
import { emptyMirror, salesDataSvc } from './salesDataSvc'

/** Sales and purchases call what is due by different names. */
type OpenCart = { cart?: unknown[]; amount_due?: number; amountDue?: number }

interface Kind {
  keys: RegExp
  /** What the server holds until it is completed. */
  open?(): Promise<OpenCart | string>
  /** A cart that is not paid is refused: asking for the lost answer does not complete it. */
  needsPayment?: boolean
  /** Where it stands when it was stored. */
  place?: string
  showReceipt?(stored: object): void
}

function showSaleReceipt(salesData: object): void {
  const receipt = lastingDialog(() => import('@/screens/Common/receipt.vue'))
  const host = { serverSalesDataClone: { salesData: salesData as SaleState }, closeReceipt: receipt.close }
  const paper = install(createScope(rootState), host)
  receiptCommon.receiptCommonFunc(paper)
  void receipt.open(paper)
}

function showPurchaseReceipt(receiveData: object): void {
  const receipt = lastingDialog(() => import('@/screens/Receivings/receiptReceivings.vue'))
  const host = {
    serverReceiveDataClone: { receiveData: receiveData as PurchaseState },
    closeReceipt: receipt.close,
  }
  void receipt.open(install(createScope(rootState), host))
}

const openSale = () => salesServerApis.getSalesApi()

const kinds = {
  sale: {
    keys: /^sales\/(complete(?!Return)|quickSale)/,
    open: openSale,
    needsPayment: true,
    showReceipt: showSaleReceipt,
  },
  'home delivery': { keys: /^sales\/saveDelivery/, open: openSale, place: 'among the home deliveries' },
  'counter order': { keys: /^sales\/saveTwoTerminal/, open: openSale, place: 'at the payment counter' },
  'suspended sale': { keys: /^sales\/suspendSale/, open: openSale, place: 'among the suspended sales' },
  purchase: {
    keys: /^receivings\/completeReceive/,
    open: () => receivingsServerApis.getReceivingsApi(),
    needsPayment: true,
    showReceipt: showPurchaseReceipt,
  },
  return: { keys: /\/completeReturn$/ },
  'credit payment': { keys: /\/make(Customer)?CreditPayment/ },
} satisfies Record<string, Kind>

type KindName = keyof typeof kinds
const kindNames = Object.keys(kinds) as KindName[]

/** What is told while its receipt is awaited. */
export const onItsWay = (kind: KindName, total = 0) =>
  `The ${kind} of ${moneyText(total)} is still on its way to the server. Please wait for its receipt before you enter it again.`

/** A checkout to which no answer came. */
export interface LostCheckout {
  kind: KindName
  total?: number
  employee?: string
  server?: string
  /** What the person was told so far. */
  complaint?: Popup
  wish: SentWish
  /** What of it stood in the cart alone, for when nothing is left. */
  goods?: string
}

export function lostCheckout(kind: KindName, total?: number): LostCheckout | undefined {
  const wish = unansweredWish(kinds[kind].keys)
  const server = serverInUse.details?.kassaroServerUrl
  const { loggedInEmployeeId: employee } = rootState
  const goods = (kinds[kind] as Kind).open === openSale ? whatIsLost() : undefined
  return wish && { kind, total, employee, server, wish, goods, complaint: openPopups.at(-1) }
}

/** The finished sale or purchase when the server stored it. To be asked only while nothing there could be completed. */
export async function storedAnyway<State extends object>(lost?: LostCheckout): Promise<State | undefined> {
  const reply = lost && (await answerTo(lost.wish).catch(() => undefined))
  if (typeof reply !== 'object' || !reply || 'error' in reply) return undefined
  if (lost?.complaint && openPopups.includes(lost.complaint)) lost.complaint.close()
  return reply as State
}

/** The page may be gone before an answer comes. */
const kept = remembered<LostCheckout>('checkout')
let untold: LostCheckout | undefined
let underWay: LostCheckout | undefined

function keep(): void {
  const lost = underWay ?? untold
  kept.write(lost && JSON.stringify({ ...lost, complaint: undefined }))
}

const idUnderWay = () => kindNames.map((kind) => unansweredWish(kinds[kind].keys)?.id).find(Boolean)

/** The server does not answer at all: what it has done is told when it is there again, or after the next login. */
export function tellLater(lost?: LostCheckout): void {
  untold = lost ?? untold
  keep()
}

const isOwn = ({ employee, server }: LostCheckout): boolean =>
  employee === rootState.loggedInEmployeeId && server === serverInUse.details?.kassaroServerUrl

/** What became of it is told soon. */
export function lostCheckoutOf(part: 'sale' | 'purchase'): LostCheckout | undefined {
  const lost = untold ?? underWay
  const open = lost && (kinds[lost.kind] as Kind).open
  return lost && isOwn(lost) && open === kinds[part].open ? lost : undefined
}

/** A receipt has told it. */
export function nothingToTell(): void {
  untold = undefined
  keep()
}

interface Outcome {
  /** The question would complete what is open, which may be the next one. */
  isUnknown?: boolean
  isOpen?: boolean
  stored?: { sale_id?: string; total?: number }
}

/** None while the server does not answer. */
async function outcomeOf(lost: LostCheckout): Promise<Outcome | undefined> {
  const { keys, open, needsPayment }: Kind = kinds[lost.kind]
  const atServer = open ? await open().catch(() => undefined) : {}
  if (typeof atServer !== 'object') return undefined
  const { cart, amountDue = 0, amount_due: due = amountDue } = atServer
  const isOpen = !!cart?.length
  if (isOpen && !(needsPayment && due > 0)) return { isUnknown: true }
  const stored = await storedAnyway(lost)
  return stored || !unansweredWish(keys) ? { isOpen, stored } : undefined
}

async function tell(): Promise<void> {
  const lost = untold
  if (!lost || !isOwn(lost)) return
  const isSale = (kinds[lost.kind] as Kind).open === openSale
  // Nothing may be scanned into the empty cart meanwhile.
  const outcome = await salesDataSvc.inTurn(async () => {
    // A login and a connection that is back may both ask.
    const found = lost === untold ? await outcomeOf(lost) : undefined
    if (lost !== untold) return undefined
    if (found) nothingToTell()
    // It is what the till still shows: what comes next is a new sale.
    const shown = salesDataSvc.getAllSaleData()
    if (found?.stored && !found.isOpen && isSale && shown.salesData.cart?.length) {
      emptyMirror(shown)
      setCartUse()
    }
    return found
  })
  if (!outcome) return
  const { isOpen, isUnknown, stored } = outcome
  const { showReceipt, place = 'into the detailed report' }: Kind = kinds[lost.kind]
  // What is put aside is answered with the next, empty sale.
  const total = lost.total || stored?.total
  const what = `The last ${lost.kind}${total ? ` of ${moneyText(total)}` : ''}`
  if (stored) {
    const text = `${what} was stored${stored.sale_id ? `: ${stored.sale_id}` : ''}, though no answer came.`
    const buttons = [
      { text: 'Show Receipt', answer: true },
      { text: 'OK', answer: false, isMain: true },
    ]
    const wantsReceipt = await showPopup(
      { title: 'Check Out', text },
      showReceipt ? buttons : popupButtons.ok,
    )
    if (wantsReceipt) showReceipt?.(stored)
    return
  }
  const lookFirst = `Please look ${place} before you enter it again.`
  const notStored = isOpen
    ? 'was not stored: it is still open.'
    : `was not stored. ${lost.goods ?? lookFirst}`
  void showPopup(
    { title: 'Check Out', text: `${what} ${isUnknown ? `got no answer. ${lookFirst}` : notStored}` },
    popupButtons.ok,
  )
}

export function startLostCheckouts(): void {
  untold = kept.read()
  const follow = () => {
    underWay = kindNames.map((kind) => lostCheckout(kind)).find(Boolean)
    keep()
  }
  watch(idUnderWay, follow, { flush: 'sync' })
  listen('employeeLogginSuccess', () => {
    // Whoever sent it no longer waits for it.
    untold ??= underWay
    void tell()
  })
  listen('backInTouch', () => void tell())
}
