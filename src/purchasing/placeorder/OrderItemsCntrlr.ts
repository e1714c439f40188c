/*
 * Runs the screen on which goods that run low are gathered into an order and sent to a supplier by
 * mail or text message. The list itself lives in rootState.OrderItems and is changed through
 * orderList, while the supplier is that of the open purchase, mirrored in receiveData. On entry
 * the purchase is loaded first and the low stock report after it. Sending asks about items without
 * a quantity, then sends, and only after success does finish empty the list and try to free the
 * purchase of its supplier.
 */
import { inBackground } from '@/api/inBackground'
import { placeOrderServerApis } from '@/api/placeOrderServerApis'
import { reportsServerApis } from '@/api/reportsServerApis'
import { receivingsServerApis, type PurchaseReply } from '@/api/receivingsServerApis'
import { supplierServerApis } from '@/api/supplierServerApis'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { moneyText } from '@/frame/writing/moneyText'
import { go, goFromHere, stillHere } from '@/frame/navigation/navigation'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { onScan, refuseScan } from '@/frame/keys/scans'
import { createGoodsPicker } from '@/items/goodsPicker'
import { itemDataSvc } from '@/items/itemDataSvc'
import { itemWithCode } from '@/items/labels/readLabel'
import type { ItemRecord } from '@/items/itemRecords'
import { stockTile } from '@/items/itemTile'
import { phone } from '@/platform/phone'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { receivingDataSvc, type CurrentPurchase } from '../receivingDataSvc'
import { pickSupplierOfPurchase } from '../supplierPick'
import { hasZeroQuantity, isOrdered, orderList, orderText, type OrderEntry } from './orderList'

export type OrderScope = ReturnType<typeof OrderItemsCntrlr>

/**
 * A popup closed without either button gives neither true nor false, and isComplete tells these
 * three outcomes apart.
 */
const editOrNot = [
  { text: 'NO THANKS', answer: false },
  { text: 'YES EDIT', answer: true, isMain: true },
]

/**
 * An item without an ItemType is offered in other shops but not in a restaurant, where the type
 * has to be one of the two named.
 */
const isOffered = ({ ItemType }: ItemRecord): boolean =>
  rootState.appType === 'restaurant'
    ? ItemType === 'Prepared' || ItemType === 'Normal'
    : ItemType !== 'Ingredient'

async function showList(): Promise<void> {
  if (rootState.currentState !== 'app.ItemstoBordered') await go('app.ItemstoBordered')
}

/** What runs low is ordered from the supplier of the purchase that the server holds. */
export function OrderItemsCntrlr(screen: RootState) {
  // Replies replace receiveData as a whole, so it is read through mirror at each use instead of
  // being kept in a variable.
  const mirror = receivingDataSvc.getReceivingsCartDataStruct()

  // A reply that is a string is a refusal and takes the same path as a failed request. Errors are
  // shown here and become false, so callers need no catch of their own.
  const takePurchase = async (request: () => Promise<PurchaseReply>): Promise<boolean> => {
    try {
      const purchase = await request()
      if (typeof purchase === 'string') throw purchase
      mirror.receiveData = purchase
      return true
    } catch (error) {
      scope.handleError(error)
      return false
    }
  }

  /** The goods in hand are what runs low: they belong on the list that is in sight. */
  function takeCode(code: string): void {
    const item = itemWithCode(code)
    if (item && isOffered(item)) scope.addItem2OrderCart(item)
    else refuseScan(code, 'no item of the shop has this number')
  }

  /** Asks whether items without a quantity are meant. None: the question was left open. */
  async function isComplete(): Promise<boolean | undefined> {
    // True means that no quantity is zero, false that the zeros are accepted. Choosing to edit
    // gives undefined like a closed popup, so callers stop and the order has to be sent again from
    // the list.
    if (!hasZeroQuantity(rootState.OrderItems)) return true
    const text = 'Some Items are having order quantity zero, Do you want to edit?'
    const edits = await showPopup({ title: 'Warning', text }, editOrNot)
    if (edits) await showList()
    return edits === false ? false : undefined
  }

  // An empty cart needs no question. With goods in it, anything but a clear yes keeps the
  // supplier.
  async function mayMovePurchase({ cart, supplier }: CurrentPurchase): Promise<boolean> {
    const text = `Goods of ${supplier || 'no supplier'} are being entered in "Purchases": they would be the new supplier's, too.`
    return !cart?.length || !!(await showPopup({ title: 'Purchases', text }))
  }

  /** Goods that are being entered keep their supplier; the next purchase has none yet. */
  function finish(orderedFrom: string | undefined): void {
    orderList.clear()
    // Whoever has gone on sees the purchase itself.
    if (!scope.isLeft) mirror.receiveData.supplier = ''
    // An order without a supplier has nothing to take off the purchase.
    if (!orderedFrom) return
    const look = () => inBackground(() => receivingsServerApis.getReceivingsApi())
    // The purchase may have changed since the order was sent, so it is looked at again. The
    // supplier comes off only if the cart is empty and the supplier is still the one ordered from:
    // after an order from supplier 7, a purchase that now names 9 is left alone. The last look
    // brings the mirror up to date.
    const release = async () => {
      const purchase = await look()
      if (typeof purchase === 'string' || purchase.cart.length || purchase.supplier_id !== orderedFrom) return
      await inBackground(() => supplierServerApis.addSupplier2RecApi({ supplier_id: null }))
      await takePurchase(look)
    }
    // The order went out all the same.
    receivingDataSvc.inTurn(release).catch(() => {})
  }

  /** The phone's own composer opens with the order. False: there is none, or nothing to order. */
  async function composeText(): Promise<boolean> {
    const { composeSms } = globalThis.phoneShell ?? {}
    // Without this check an order of nothing but zeros would open the composer with a heading and
    // no items.
    if (!composeSms || !rootState.OrderItems.some(isOrdered)) return false
    await composeSms(mirror.receiveData.supplier_phone ?? '', orderText(rootState.OrderItems))
    return true
  }

  async function sendMail(): Promise<void> {
    const { email = '', emailPassword = '' } = rootState.ConfigurationsData?.ownersInfo ?? {}
    // Kept before the request, since the mirror may hold another supplier by the time the mail is
    // out.
    const { supplier_id } = mirror.receiveData
    scope.isSending = true
    try {
      await placeOrderServerApis.sendEmailApi({
        Content: orderText(rootState.OrderItems),
        email,
        email_password: emailPassword,
        emailid: mirror.receiveData.supplier_email,
      })
      // Reached only when the mail went out; a failure skips it and leaves the list as it was.
      finish(supplier_id)
      void showPopup({ title: 'Success', text: 'Your order is successfully placed' }).then((isOk) =>
        isOk ? showList() : undefined,
      )
    } catch (error) {
      scope.handleError(error)
    } finally {
      // The success popup is not awaited, so sending counts as over while it is still open.
      scope.isSending = false
    }
  }

  const scope = install(installCommonToolkit(screen), {
    picker: createGoodsPicker(isOffered),
    tileOf: (item: ItemRecord) => ({ ...stockTile(item), price: moneyText(item.purchasePrice ?? 0) }),
    isSending: false,
    /** The server has told what runs low. */
    knowsLowStock: false,
    /** Messages are written on phones only. */
    canText: rootState.clientType !== 'DeskTopApp',
    get supplier() {
      return mirror.receiveData
    },
    get supplierText() {
      return typeof mirror.receiveData.supplier === 'string' ? 'Change Suppliers' : 'Add Supplier'
    },

    addItem2OrderCart(item: ItemRecord): void {
      orderList.addItem(item)
      if (scope.canText) showPassingNotice(`${item.name} Added to Cart`)
    },

    /** Only a text that names one item adds it. */
    addThisItem2Cart(text: string): boolean {
      // Both fields are searched, and the Set makes one of an item found under name and number
      // alike. No match, or two different ones, returns false and leaves the search text standing.
      if (!text) return false
      const fields = ['name', 'item_number'] as const
      const found = fields.flatMap((field) => itemDataSvc.searchItems(text, field)).filter(isOffered)
      const [item, ...others] = new Set(found)
      if (!item || others.length) return false
      scope.picker.searchFor('')
      scope.addItem2OrderCart(item)
      return true
    },
    async scan(): Promise<void> {
      const code = await phone.scanBarcode()
      if (code) takeCode(code)
    },

    selectAllItems(checked: boolean): void {
      for (const entry of rootState.OrderItems) entry.checked = checked
    },
    async confirmDelete(entry: OrderEntry): Promise<void> {
      const question = 'Are you sure you want to delete this Item from cart?'
      // Names are the key of the list: add skips a name that is there already, so this removes
      // just one entry.
      if (await showPopup({ title: 'DELETE', text: question }))
        orderList.remove(({ name }) => name === entry.name)
    },
    async confirmDeleteAll(): Promise<void> {
      const question = 'Are you sure you want to delete these Items from cart?'
      if (await showPopup({ title: 'DELETE', text: question })) orderList.remove(({ checked }) => checked)
    },

    /** To a supplier without an address only the message goes. */
    async sendMailandMsg(): Promise<void> {
      // sendMsgOrder puts the question about zero quantities itself, so it is not asked here
      // first.
      if (!mirror.receiveData.supplier_email) return scope.sendMsgOrder()
      if ((await isComplete()) === undefined) return
      // The message is an extra to the mail: a missing composer or a cancelled message does not
      // hold the mail back.
      if (scope.canText) await composeText().catch(() => {})
      await sendMail()
    },
    async sendEmailOrder(): Promise<void> {
      if ((await isComplete()) !== undefined) await sendMail()
    },
    async sendMsgOrder(): Promise<void> {
      const isWhole = await isComplete()
      if (isWhole === undefined) return
      // Taken before the composer opens, because the user may have moved on by the time it closes.
      const go = goFromHere()
      const { supplier_id } = mirror.receiveData
      // No composer, nothing to order and a failed message all end here, before finish could empty
      // the list.
      if (!(await composeText().catch(() => false)))
        return scope.showAlert({
          title: 'Warning',
          text: 'No text message was sent: the order is still here',
        })
      finish(supplier_id)
      // If zeros were accepted, the user stays on this screen after sending.
      if (isWhole) await go('app.sales')
    },

    /** An order keeps no supplier of its own: it shares that of the open purchase, which may have changed since. */
    async openSupplierSelect(): Promise<void> {
      // The supplier choice opens only if the purchase could be read and the user is still on the
      // screen that asked. mayMovePurchase then has its say on goods already entered.
      const isHere = stillHere()
      const look = () => takePurchase(() => receivingsServerApis.getReceivingsApi())
      if ((await receivingDataSvc.inTurn(look)) && isHere())
        await pickSupplierOfPurchase(scope, mayMovePurchase)
    },
    orderMoreItems: () => go('app.orderItems'),
    showList,
  })

  onScan(takeCode)
  // takePurchase never rejects, so the report is fetched even if the purchase could not be read.
  // If the report fails, knowsLowStock stays false.
  void takePurchase(() => receivingsServerApis.getReceivingsApi())
    .then(() => reportsServerApis.LowInventoryRep({ excel: 0 }))
    .then(({ data }) => {
      orderList.addLowStock(data)
      scope.knowsLowStock = true
    })
    .catch(scope.handleError)
  return scope
}
