import { computed, markRaw, ref, watch } from 'vue'
import { inBackground } from '@/api/inBackground'
import { salesServerApis, type Add2CartParams, type SaleId } from '@/api/salesServerApis'
import type { ItemInfo } from '@/documents/item'
import type { CartLine, SaleState } from '@/documents/openSale'
import { isOn } from '@/documents/settingsDocument'
import { isShopArriving } from '@/frame/copyProgress'
import { isOnPhone } from '@/frame/deviceReady'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { popupButtons } from '@/frame/dialogs/popups'
import { refuseScan } from '@/frame/keys/scans'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { awaitGoods } from '@/items/awaitedGoods'
import { itemDataSvc } from '@/items/itemDataSvc'
import { askForNewItem, requestItem, takeMadeItem } from '@/items/itemRequested'
import { itemKitsDataSvc } from '@/items/kits/itemKitsDataSvc'
import { isKit, kitCategoryId, kitsFor, kitWord, type Goods } from '@/items/kits/soldKits'
import { itemWithCode, labelledItem, labelledLines } from '@/items/labels/readLabel'
import { rootState } from '@/state/rootState'
import { isSameLine } from './cartLines'
import { noteGoods } from './goodsUnderWay'
import { numberKey } from './itemSearch'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends ItemEntry {}
}

/** An item on its way into the cart. A cart line will do: one more of the same. */
export type ItemForSale = Pick<ItemInfo, 'name' | 'is_serialized' | 'imeiCount'> &
  Partial<Pick<ItemInfo, 'hasExpiryDate' | 'isPrescriptionMandatory' | 'bOTG' | 'ItemType'>> & {
    item_id: number
  }

/** For callers to come: keys that change what was added last. */
interface LastLineKeys {
  incrementLastItemFrmCart(): void
  decrementLastItemFrmCart(): void
  deleteLastItemFrmCart(): void
}

/** Searching, scanning and choosing items, and putting them into the cart. */
export interface ItemEntry extends LastLineKeys {
  /** The item being added. */
  itemForSale?: ItemForSale
  /** All that the text of the last search can mean. */
  foundGoods: Goods[]
  /** The cards show the categories, or else items: of one category, or all. */
  showCategories: boolean
  selected_cat?: number
  selected_catName: string
  /** The goods of the open category, or all, in which the search text occurs. */
  readonly shownItems: readonly Goods[]

  /** Categories or items: the next sale begins with what was chosen here. */
  toggleView(): void
  showAllItems(): void
  showCategoryView(): void
  showCategoryItems(categoryId: number): void

  addThisItem2Cart(text: string): void
  /** Puts what was scanned on the bill, from whichever of its screens. */
  takeScan(code: string): void
  /** A text that was not typed is a whole code: an item whose number only contains it is asked about. */
  searchIteminSalesItems(text: string, isTyped?: boolean): void
  /**
   * A tile was tapped, or the search left only this. The tiles stay as they are, the searched text included: a second tap
   * on the same place sells the same again.
   */
  sellGoods(goods: Goods): void
  addItemFromSelectItemPopUp(goods: Goods): void
  closeSelectItem(): void
  /** Nobody knows what was searched for. */
  newItemQuestion(text: string): string
  /** For a barcode that nobody knows, or from the menu. */
  openNewItemSelect(barcode?: string): void
  addingItemFromSales(): void

  addItem2Cart(item: ItemForSale, stockKey?: string, unit?: Add2CartParams['uniqueDetails']): Promise<boolean>
  addItemKit2Cart(kitNumber: SaleId): Promise<void>
  QtyAlertPopup(warning: string, index: number, line: CartLine): Promise<void>
  editQtyAlertPopUp(warning: string): Promise<void>
  addAndClearSearch(): void
}

/** The common toolkit calls it after a popup. Never on the phone, where it would open the keyboard. */
function resetFocusToSearch(): void {
  if (!isOnPhone()) document.getElementById('serchItemEle')?.focus()
}

const notFound =
  'Item with this Name/Barcode/Item Code is not Available,  Try Different Search Option or Please Add it to Inventory'

const noIngredients = 'Cannot sale  ingredient item'

/** The bill alone is still the till: on phones it is a page of its own. */
const tillStates = ['app.sales', 'app.abstractSales', 'app.takeAway', 'app.cart', 'app.takeOrder']

const isForSale = ({ ItemType }: { ItemType?: string }): boolean => ItemType !== 'Ingredient'

/** Restaurants keep ingredients for the kitchen. */
const isSold = (goods: Goods): boolean => !rootState.restaurant || isKit(goods) || isForSale(goods)

/** All that a typed text can mean, each once. */
function goodsFor(text: string): Goods[] {
  const withCode = itemDataSvc.getItemByItemCode(text)
  const withName = [...itemDataSvc.searchItems(text, 'name'), ...kitsFor(text)]
  const withNumber = itemDataSvc.searchItems(numberKey(text), 'item_number')
  const found = [...new Set([...withName, ...withNumber, ...(withCode ? [withCode] : [])])]
  const sold = found.filter(isSold)
  return sold.length ? sold : found
}

/** Anything shorter is rather a part of a name. */
const isCode = (text: string): boolean => /^\S{7,}$/.test(text)

/** A scanner types faster than anybody reads: the cards show what was found when the typing has paused this long. */
export const searchPause = 30

let beginsWithCategories = true

export function itemEntry(scope: SaleScreen): ItemEntry & Pick<SaleScreen, 'resetFocusToSearch'> {
  const selectItem = screenDialog(() => import('@/screens/Sales/salesSelectItem.vue'), scope)

  const searchedText = ref('')
  let pause: ReturnType<typeof setTimeout> | undefined
  watch(
    () => scope.searchText.searchObj.searchField,
    (text) => {
      clearTimeout(pause)
      pause = setTimeout(() => {
        if (text) scope.showAllItems()
        searchedText.value = text
      }, searchPause)
    },
    { flush: 'sync' },
  )

  const shownItems = computed((): Goods[] => {
    const { selected_cat } = scope
    const kits = kitsFor(searchedText.value)
    if (selected_cat === kitCategoryId) return kits
    const found = itemDataSvc.searchItems(searchedText.value)
    if (selected_cat !== undefined)
      return found.filter((item) => item.categoryId === selected_cat && isForSale(item))
    return markRaw([...kits, ...(rootState.restaurant ? found.filter(isForSale) : found)])
  })

  /** True when the text names an item, and perhaps one of its batches. */
  function searchByBarcode(text: string): boolean {
    const registered = isCode(text) ? itemDataSvc.getItemByScannedNumber(text) : undefined
    if (registered) {
      scope.sellGoods(registered)
      return true
    }
    const item = labelledItem(text)
    const [batch, ...others] = item ? labelledLines(text, item) : []
    if (!item || !batch) return false
    scope.itemForSale = item
    if (!isSold(item)) scope.sellGoods(item)
    else if (others.length) scope.OpenBatchesModal(item)
    else scope.selectBatch(item, batch)
    return true
  }

  const awaitIt = awaitGoods((text) => scope.searchIteminSalesItems(text))

  async function offerNewItem(text: string): Promise<void> {
    if (await askForNewItem(text, scope.newItemQuestion(text))) scope.openNewItemSelect(text)
  }

  /** A new line that takes the last of the stock is questioned; then goods without a price ask for one. */
  async function examineAddition(
    { cart, warning }: SaleState,
    { item, stockKey }: Add2CartParams,
    before: CartLine[],
  ): Promise<void> {
    const added = cart.at(-1)
    const isNewLine = String(added?.item_id) === String(item) && added?.stockKey === stockKey
    const asks = isOn(rootState.mergedConfigurationsData?.itemSettings.enableLowInventoryNotification)
    if (added && isNewLine && warning && asks) await scope.QtyAlertPopup(warning, cart.length - 1, added)
    const wasThere = (line: CartLine) =>
      before.some(
        (other) => isSameLine(other, line) && other.quantity === line.quantity && other.price === line.price,
      )
    scope.askForPrices(cart.filter((line) => !wasThere(line)))
  }

  function add(params: Add2CartParams, name = 'Item Kit'): Promise<boolean> {
    // Before the answer: a late one would leave the list open to a second tap, and closed to scans.
    scope.endChoice(params.item)
    const isAdded = scope.changeSale(
      // No overlay: it would swallow the next tap.
      () => inBackground(() => salesServerApis.addItem2CartApi(params)),
      (sale) => {
        const { cart: before = [] } = scope.sale
        scope.syncServerResult(sale)
        if (isOnPhone()) showPassingNotice(`${name} Added to Cart`)
        void examineAddition(scope.sale as SaleState, params, before)
      },
    )
    return noteGoods(scope.serverSalesDataClone.underWay, name, isAdded)
  }

  const lastLine = () => scope.sale.cart?.at(-1)

  return {
    resetFocusToSearch,

    foundGoods: [],
    showCategories: beginsWithCategories,
    selected_cat: undefined,
    selected_catName: '',
    get shownItems() {
      return shownItems.value
    },

    toggleView() {
      beginsWithCategories = !scope.showCategories
      if (beginsWithCategories) scope.showCategoryView()
      else scope.showAllItems()
    },
    showAllItems() {
      scope.showCategories = false
      scope.selected_cat = undefined
    },
    showCategoryView() {
      scope.showCategories = true
      scope.selected_cat = undefined
    },
    showCategoryItems(categoryId) {
      scope.showCategories = false
      scope.selected_cat = categoryId
      scope.selected_catName =
        categoryId === kitCategoryId ? `${kitWord()}s` : (itemDataSvc.getCategoryById(categoryId)?.name ?? '')
    },

    addThisItem2Cart: (text) => scope.searchIteminSalesItems(text, true),

    takeScan(code) {
      const isBeingPaid = !tillStates.includes(rootState.currentState ?? '') && scope.sale.payments?.length
      if (isBeingPaid) refuseScan(code, 'this bill is being paid. Go back to add more')
      else scope.searchIteminSalesItems(code)
    },

    searchIteminSalesItems(text, isTyped) {
      if (!text) return
      if (searchByBarcode(text)) return scope.addAndClearSearch()
      if (scope.addUnitByNumber(text)) return
      scope.foundGoods = goodsFor(text)
      const [goods, another] = scope.foundGoods
      // On the phone the cards show what was found by typing. A scan leaves no text there.
      const isOnCards = isOnPhone() && scope.searchText.searchObj.searchField === text
      const isGuess = !isTyped && goods && goods !== itemWithCode(text)
      if (another || isGuess) return void (isOnCards || selectItem.open())
      scope.addAndClearSearch()
      if (goods) {
        scope.sellGoods(goods)
        if (beginsWithCategories && rootState.currentState === 'app.takeOrder') scope.showCategoryView()
      } else if (isShopArriving()) awaitIt(text)
      else void offerNewItem(text)
    },

    sellGoods(goods) {
      if (isKit(goods)) void scope.addItemKit2Cart(goods.item_kit_id)
      else if (isSold(goods)) scope.addItem2CartExpiryCheck(goods)
      else scope.showAlert({ title: 'Warning', text: noIngredients })
    },
    addItemFromSelectItemPopUp(goods) {
      scope.cleanSearchBox()
      scope.sellGoods(goods)
      void selectItem.close()
    },
    closeSelectItem: () => void selectItem.close(),

    newItemQuestion: () => notFound,
    openNewItemSelect: (barcode) => void requestItem({ barcode, backTo: rootState.currentState! }),

    addingItemFromSales() {
      const item = takeMadeItem()
      if (item && isForSale(item)) scope.addItem2CartExpiryCheck(item)
      else if (item) scope.showAlert({ title: 'Warning', text: noIngredients })
    },

    addItem2Cart(item, stockKey, uniqueDetails) {
      if (item.isPrescriptionMandatory) scope.checkIsPrescriptionAdded()
      scope.resetFocusToSearch?.()
      return add({ item: item.item_id, stockKey, uniqueDetails }, item.name)
    },
    async addItemKit2Cart(kitNumber) {
      scope.resetFocusToSearch?.()
      const kit = itemKitsDataSvc.getItemKitsCollectionItemByKitId(`itemkit_${kitNumber}`)
      for (const item of kit ? scope.expiredOf(kit) : []) if (!(await scope.askAboutExpired(item))) return
      void add({ item: `KIT ${kitNumber}` }, kit?.name)
    },

    async QtyAlertPopup(warning, index, line) {
      const keeps = (await scope.ask({ title: 'Warning', text: warning })) || scope.isLeft
      scope.sale.warning = ''
      // Meanwhile another scan may have added one more.
      const current = scope.sale.cart?.[index]
      if (keeps || current?.item_id !== line.item_id || current.stockKey !== line.stockKey) return
      if (isSameLine(current, scope.OTGItem)) return scope.CloseInputOntheGoItemPrice()
      await scope.removeitemFromCart(current)
    },

    async editQtyAlertPopUp(warning) {
      await scope.ask({ title: 'Warning', text: warning }, popupButtons.ok)
      scope.resetFocusToSearch?.()
    },

    addAndClearSearch() {
      scope.cleanSearchBox()
      scope.resetFocusToSearch?.()
    },

    incrementLastItemFrmCart() {
      const line = lastLine()
      if (line) scope.addItem2CartExpiryCheck(line, line.stockKey)
    },
    decrementLastItemFrmCart() {
      const line = lastLine()
      if (line) void scope.removeitemFromCart(line)
    },
    deleteLastItemFrmCart() {
      const line = lastLine()
      if (line) scope.DeleteItemFromCart(line.line)
    },
  }
}
