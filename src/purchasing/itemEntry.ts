import { inBackground } from '@/api/inBackground'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import type { UniqueUnit } from '@/documents/stock'
import { isShopArriving } from '@/frame/copyProgress'
import { isOnPhone } from '@/frame/deviceReady'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { refuseScan } from '@/frame/keys/scans'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { awaitGoods } from '@/items/awaitedGoods'
import { createGoodsPicker, type GoodsPicker } from '@/items/goodsPicker'
import { itemDataSvc } from '@/items/itemDataSvc'
import { askForNewItem, requestItem, takeMadeItem } from '@/items/itemRequested'
import type { ItemRecord } from '@/items/itemRecords'
import { itemWithBarcode } from '@/items/labels/readLabel'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { phone } from '@/platform/phone'
import { noteGoods } from '@/sales/goodsUnderWay'
import { rootState } from '@/state/rootState'
import type { PurchaseScreen } from './purchaseScreen'

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchaseItemEntry {}
}

/** Searching, scanning and choosing what was delivered, and putting it into the purchase. */
export interface PurchaseItemEntry {
  picker: GoodsPicker
  /** What a scan can mean, to be chosen from. */
  foundGoods: ItemRecord[]

  addThisItem2Cart(text: string): void
  /** Puts what was scanned into the purchase, from whichever of its screens. */
  takeScan(code: string): void
  addItemFromSelectItemPopUp(item: ItemRecord): void
  closeSelectItem(): void
  scan(): Promise<void>
  /** Every chosen item comes here: some need more to be known of them than others. */
  checkForUIDDatails(item: ItemRecord): void
  addItem2Cart(item: { item_id: number; name: string }, uniqueDetails?: UniqueUnit[]): Promise<boolean>

  /** For a barcode that nobody knows, or from the menu. */
  openNewItemSelect(barcode?: string): void
  /** An item that was created for this purchase. */
  addingItemFromPurchase(): void
}

const notFound =
  'Item with this Name/Barcode/Item Code is not Available,Try Different Search Option or Please Add it to Inventory'

const isBought = ({ ItemType }: { ItemType?: string }): boolean => ItemType !== 'Prepared'

/** All that a typed or scanned text can mean. */
function itemsFor(text: string): ItemRecord[] {
  if (!text) return []
  const byNumber = [itemWithBarcode(text), itemDataSvc.getItemByItemCode(text)]
  return [...new Set([...itemDataSvc.searchItems(text, 'name'), ...byNumber.flatMap((item) => item ?? [])])]
}

export function purchaseItemEntry(scope: PurchaseScreen): PurchaseItemEntry {
  const selectItem = screenDialog(() => import('@/screens/Sales/salesSelectItem.vue'), scope)
  const awaitIt = awaitGoods((text) => scope.addThisItem2Cart(text))

  async function offerNewItem(text: string): Promise<void> {
    if (await askForNewItem(text, notFound)) scope.openNewItemSelect(text)
  }

  return {
    picker: createGoodsPicker(isBought),
    foundGoods: [],

    addThisItem2Cart(text) {
      const [item, another] = itemsFor(text)
      // The tiles show them all.
      if (another) return
      scope.picker.text = ''
      if (item) scope.checkForUIDDatails(item)
      else if (isShopArriving()) awaitIt(text)
      else void offerNewItem(text)
    },

    takeScan(code) {
      const isBeingPaid = rootState.currentState === 'app.recpayment' && scope.purchase.payments?.length
      if (isBeingPaid) return refuseScan(code, 'this purchase is being paid. Go back to add more')
      scope.foundGoods = itemsFor(code)
      // Only what is typed stands above the tiles.
      if (scope.foundGoods.length > 1) void selectItem.open()
      else scope.addThisItem2Cart(code)
    },
    addItemFromSelectItemPopUp(item) {
      void selectItem.close()
      scope.checkForUIDDatails(item)
    },
    closeSelectItem: () => void selectItem.close(),

    async scan() {
      const text = await phone.scanBarcode()
      if (text !== undefined) scope.addThisItem2Cart(text)
    },

    checkForUIDDatails(item) {
      if (hasUniqueNumbers(item)) scope.openUniqueDetailsModal(item)
      else if (item.hasVariants) scope.openItemAttributeModal(item)
      else void scope.addItem2Cart(item)
    },

    addItem2Cart({ item_id, name }, uniqueDetails = []) {
      const isAdded = scope.changePurchase(
        // No overlay: it would swallow the next tap.
        () =>
          inBackground(() =>
            receivingsServerApis.addItem2ReceivingsCartApi({ item: item_id, uniqueDetails }),
          ),
        (purchase) => {
          scope.syncServerResult(purchase)
          if (isOnPhone()) showPassingNotice(`${name} Added to Cart`)
        },
      )
      return noteGoods(scope.serverReceiveDataClone.underWay, name, isAdded)
    },

    openNewItemSelect: (barcode) =>
      void requestItem({ barcode, backTo: rootState.currentState!, isBought: true }),

    addingItemFromPurchase() {
      const item = takeMadeItem()
      if (item && isBought(item)) scope.checkForUIDDatails(item)
      else if (item) scope.showAlert({ title: 'Warning', text: 'Cannot purchase  prepared item' })
    },
  }
}
