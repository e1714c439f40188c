import { reactive } from 'vue'
import { newQueue } from '@/frame/inTurn'
import { searchText } from '@/frame/finding/searchText'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { sameLogin } from '@/state/sameLogin'
import type { TappedGoods } from './goodsUnderWay'
import { setCartUse } from './cartUse'
import { noteAnswer } from './typedFields'
import {
  salesServerApis,
  type Add2CartParams,
  type EditedSale,
  type PaymentParams,
  type Takings,
} from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'

/** The sale as the server last sent it, with the amount that is being typed; between sales it is empty. */
export type CurrentSale = Partial<SaleState> & { amount_tendered?: number | '' }

/** The mirror of the one sale that the server holds for this login. */
export interface ServerSalesDataClone {
  salesData: CurrentSale
  /** Lines. */
  noOfItemsInCart: number
  /** The sum of their quantities. */
  totalItems: number
  underWay: TappedGoods[]
  /** A payment waits for the changes before it. */
  isPaying?: boolean
  totalValue?: number
  loyaltyAmt4sale?: number
  salesHistory?: Takings['manageData']
  payment_summary?: unknown
}

/** What was tapped counts before the server has answered to it. */
export const hasGoods = ({
  noOfItemsInCart,
  underWay,
}: Pick<ServerSalesDataClone, 'noOfItemsInCart' | 'underWay'>): boolean =>
  noOfItemsInCart > 0 || underWay.length > 0

const newMirror = (): ServerSalesDataClone => ({
  salesData: {},
  noOfItemsInCart: 0,
  totalItems: 0,
  underWay: [],
  isPaying: undefined,
})

/** Between two sales: what is under way already is for the next one. */
export const emptyMirror = (mirror: ServerSalesDataClone): void =>
  void Object.assign(mirror, { noOfItemsInCart: 0, totalItems: 0, salesData: {} })

const atStart = {
  serverSalesDataClone: newMirror,
  tmpInvoiceCustomerDetails: () => ({
    saleDateTime: '' as string | Date,
    invoiceCustomerName: '',
    invoiceCustomerNumber: '',
    comment: '',
    chequeNo: '',
  }),
  paymentParams: (): PaymentParams => ({ payment_type: '', amount_tendered: '' }),
  add2CartParams: (): Add2CartParams => ({ item: '' }),
  changeModeParams: () => ({ mode: '', stock_location: '' }),
  unSuspendParams: () => ({ suspended_sale_id: '' as number | string }),
  salesId: () => ({ saleid: '' as number | string }),
  itemEditStruct: () => ({
    description: '',
    serialnumber: '',
    price: '',
    quantity: '',
    discount: '',
    item_location: '',
    line: '',
  }),
}

type Holders = { [name in keyof typeof atStart]: ReturnType<(typeof atStart)[name]> }

const startValues = () =>
  Object.fromEntries(Object.entries(atStart).map(([name, start]) => [name, start()])) as Holders

const holders: Holders = reactive(startValues())

/** What was typed at checkout; it outlives the till's screens until the sale is finished. */
const custTempInfoObj = {
  /** Fields that were emptied: what the server knows of them does not come back. */
  emptied: new Set<string>(),
  get tmpInvoiceCustomerDetails() {
    return holders.tmpInvoiceCustomerDetails
  },
  /** Without the fields that nobody has touched. */
  get typed(): Partial<Holders['tmpInvoiceCustomerDetails']> {
    const fields = Object.entries(holders.tmpInvoiceCustomerDetails)
    return Object.fromEntries(fields.filter(([field, value]) => value || custTempInfoObj.emptied.has(field)))
  },
  /** For callers to come: all of it. */
  getCusTempinfo: () => holders.tmpInvoiceCustomerDetails,

  setSaleDateTime(value: string | Date) {
    holders.tmpInvoiceCustomerDetails.saleDateTime = value
  },
  setInvoiceCustomerName(name: string) {
    holders.tmpInvoiceCustomerDetails.invoiceCustomerName = name
  },
  setInvoiceCustomerNumber(number: string) {
    holders.tmpInvoiceCustomerDetails.invoiceCustomerNumber = number
  },
  setComment(comment: string) {
    holders.tmpInvoiceCustomerDetails.comment = comment
  },
  setChequeNo(chequeNo: string) {
    holders.tmpInvoiceCustomerDetails.chequeNo = chequeNo
  },
  /** For callers to come: several details at once. */
  setCusTempinfo(details: Partial<Holders['tmpInvoiceCustomerDetails']>) {
    for (const field of ['saleDateTime', 'invoiceCustomerName', 'comment'] as const)
      if (field in details) Object.assign(holders.tmpInvoiceCustomerDetails, { [field]: details[field] })
  },

  /** A new record: whoever still shows the finished sale keeps the old one. */
  resetCusttempInfo() {
    custTempInfoObj.emptied.clear()
    holders.tmpInvoiceCustomerDetails = atStart.tmpInvoiceCustomerDetails()
  },
}

/** For callers to come: requests that are filled in by several screens. */
const sharedRequests = {
  getpaymentParamsStruct: () => holders.paymentParams,
  getadd2CartParamsStruct: () => holders.add2CartParams,
  getchangeModeParamsStruct: () => holders.changeModeParams,
  getunSuspendParamsStruct: () => holders.unSuspendParams,
  getsalesIdStruct: () => holders.salesId,
  getitemEditStructStruct: () => holders.itemEditStruct,
}

/** A new one for each use, and for each login. */
let cart = {}

/** The records that all sale screens share: every getter hands out the one instance, never a copy. */
export const salesDataSvc = {
  /** What changes the open sale, of which the server keeps one for each login, whatever kind of screen shows it. */
  inTurn: newQueue(),
  getAllSaleData: () => holders.serverSalesDataClone,
  getSeachText: () => searchText,
  ...sharedRequests,
  custTempInfoObj,

  /** Taken when something is chosen for the cart: tells in its turn whether that still is the same one. */
  sameCart(): () => boolean {
    const [chosenFor, isSameLogin] = [cart, sameLogin()]
    return () => cart === chosenFor && isSameLogin()
  },

  /** The screens of the next use open with this sale, and with nothing that was typed for the last one. */
  openWith(salesData: CurrentSale = {}): void {
    cart = {}
    const { cart: lines = [] } = salesData
    const totalItems = lines.reduce((sum, { quantity }) => sum + quantity, 0)
    Object.assign(holders.serverSalesDataClone, newMirror(), {
      salesData,
      noOfItemsInCart: lines.length,
      totalItems,
    })
    noteAnswer(salesData)
    custTempInfoObj.resetCusttempInfo()
    for (const value of ofOneSale) delete rootState[value]
  },

  saveEditSales(sale: EditedSale) {
    const sale_date = sale.sale_time === null ? '' : sale.sale_time
    return salesServerApis.saveEditSalesApi(Object.assign(sale, { sale_date, submit: 'Submit' }))
  },
}

/** What the screens of the till leave for each other on `rootState`. */
const ofOneSale = ['sales_address', 'g_paymentType', 'printsReceipt', 'tempPres'] as const

/** In place, because screens hold the records. */
function emptyHolders(): void {
  for (const [name, values] of Object.entries(startValues())) {
    const record: object = holders[name as keyof Holders]
    Object.assign(record, values)
    for (const field of Object.keys(record)) if (!(field in values)) Reflect.deleteProperty(record, field)
  }
  searchText.searchObj = { searchField: '' }
  salesDataSvc.inTurn = newQueue()
  cart = {}
  for (const value of ofOneSale) delete rootState[value]
  setCartUse()
}

/** The next employee's sale must not begin with the last one's customer. A session can end without a logout. */
export function startSalesDataSvc(): void {
  listen('appLogOut', emptyHolders)
  listen('employeeLogginSuccess', emptyHolders)
}
