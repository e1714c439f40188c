import { inBackground } from '@/api/inBackground'
import { receivingsServerApis, type EditedPurchaseLine } from '@/api/receivingsServerApis'
import type { PurchaseCartLine, PurchaseState } from '@/documents/openPurchase'
import type { UniqueUnit } from '@/documents/stock'
import { showPopup } from '@/frame/dialogs/popups'
import { shopClock } from '@/frame/writing/shopClock'
import { getStartOfDayDateFormat } from '@/frame/writing/shopDates'
import { markup } from '@/frame/writing/markup'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { itemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'
import { changesOf } from '@/sales/typedChanges'
import type { PurchaseScreen } from './purchaseScreen'

declare module './purchaseScreen' {
  interface PurchaseScreen extends PurchaseCartLines {}
}

type BatchEntry = Pick<
  EditedPurchaseLine,
  'item_id' | 'batchId' | 'purchasePrice' | 'mrp' | 'sellingPrice' | 'quantity'
>

/** What can be done with a line that is in the purchase. */
export interface PurchaseCartLines {
  /** The line in the batch form: the mirrored one itself, so that what is typed shows in the cart at once. */
  batchStruct?: EditedPurchaseLine
  /** Its item. */
  itemsData?: ItemRecord

  EditBatch(line: PurchaseCartLine): void
  CloseAddBatchModal(): void
  recvItemEdit(line: EditedPurchaseLine): void
  /** For callers to come: the same item once more, as another batch with its own prices. */
  addBatch(entry: BatchEntry): void

  /** One more, and one less. */
  handleIncementAndDecrement(line: PurchaseCartLine): void
  addSameBatchItem2Cart(line: PurchaseCartLine, uniqueDetails?: UniqueUnit[]): Promise<boolean>
  handleDecrementCartItemQty(line: PurchaseCartLine): void
  removeitemsFromCart(line: PurchaseCartLine, uniqueDetails?: UniqueUnit[]): void

  confirmDeletePurchaseItem(lineNumber: number): Promise<void>
  DeleteItemFromCart(lineNumber: number): void
}

/** A missing date becomes today in the batch form, and hardly anybody buys what expires tonight. */
export const expiresAtOnce = ({
  hasExpiryDate,
  expiry,
}: Pick<EditedPurchaseLine, 'hasExpiryDate' | 'expiry'>): boolean =>
  !!hasExpiryDate && (getStartOfDayDateFormat(expiry) ?? Infinity) <= shopClock.now()

const deleteQuestion = markup`Are you sure you want to delete this Item? <br> This Can't be Undone`

export function purchaseCartLines(scope: PurchaseScreen): PurchaseCartLines {
  const batchForm = screenDialog(() => import('@/screens/Receivings/addBatch.vue'), scope)
  let before: EditedPurchaseLine | undefined

  /** The opened line as it is by now: the same one until an answer replaces the cart. Lines move up when one goes. */
  function currentOf(opened: EditedPurchaseLine | undefined, old: EditedPurchaseLine) {
    const { cart = [] } = scope.purchase
    const same = cart.filter((line) => line.item_id === old.item_id && line.batchId === old.batchId)
    return cart.find((line) => line === opened) ?? same.find(({ line }) => line === old.line) ?? same[0]
  }

  /** The edit is applied already: declined, the line becomes what it was. */
  async function askAbout({ warning, ...purchase }: PurchaseState, old?: EditedPurchaseLine): Promise<void> {
    const isMeant = await scope.ask({ title: 'Warning', text: warning! })
    // The next screen has read the purchase anew, with the edit.
    if (scope.isLeft) return
    if (isMeant) scope.syncServerResult(purchase)
    else if (old) scope.recvItemEdit(old)
  }

  return {
    EditBatch(line) {
      // Also dates that the line lacks.
      before = { expiry: undefined, manufactureDate: undefined, ...line }
      scope.itemsData = itemDataSvc.getItemByItemId(line.item_id)
      if (line.hasExpiryDate)
        line.expiry ||= new Date(getStartOfDayDateFormat(shopClock.now())!).toISOString()
      scope.batchStruct = line
      void batchForm.open()
    },
    CloseAddBatchModal() {
      // What was only typed is gone.
      if (scope.batchStruct && before) Object.assign(scope.batchStruct, before)
      before = undefined
      void batchForm.close()
    },

    recvItemEdit(line) {
      const old = before
      const opened = scope.batchStruct
      // Answers to earlier taps may have changed the line since it was opened: only what was typed goes onto it.
      const typed = old && changesOf<EditedPurchaseLine>(line, old)
      // It tells of the prices before; until the answer, the line has those that were typed.
      delete line.typed
      before = undefined
      void scope.changeWithoutTaxes(
        async () => {
          if (!old) return receivingsServerApis.saveRecvItemEditApi(line)
          const current = currentOf(opened, old)
          if (!current) return 'This line is no longer in the purchase'
          return receivingsServerApis.saveRecvItemEditApi({ ...current, ...typed })
        },
        (purchase) => {
          if (purchase.warning) void askAbout(purchase, old)
          else scope.syncServerResult(purchase)
        },
      )
      scope.CloseAddBatchModal()
    },

    addBatch({ item_id: item, batchId, purchasePrice, mrp, sellingPrice, quantity }) {
      const batch = { item, batchId, purchasePrice, mrp, sellingPrice, quantity }
      void scope.changePurchase(() => receivingsServerApis.addItem2ReceivingsCartApi(batch))
      scope.CloseAddBatchModal()
    },

    handleIncementAndDecrement(line) {
      if (hasUniqueNumbers(line)) scope.openUniqueDetailsModal(line, line)
      else void scope.addSameBatchItem2Cart(line)
    },

    addSameBatchItem2Cart(line, uniqueDetails) {
      const { item_id: item, batchId, expiry, purchasePrice, mrp, sellingPrice } = line
      // The same batch may stand there twice, as bought and as given free.
      const one = { item, batchId, expiry, purchasePrice, mrp, sellingPrice, uniqueDetails }
      const added = line.hasVariants ? { ...line, quantity: 1, ...one } : one
      return scope.changePurchase(() =>
        inBackground(() => receivingsServerApis.addItem2ReceivingsCartApi(added)),
      )
    },

    handleDecrementCartItemQty(line) {
      if (hasUniqueNumbers(line)) scope.openUnitRemoval(line)
      else scope.removeitemsFromCart(line)
    },

    removeitemsFromCart({ quantity, ...line }, uniqueDetails = line.uniqueDetails) {
      const isLast = scope.mode === 'return' ? quantity >= -1 : quantity <= 1
      if (isLast) return scope.DeleteItemFromCart(line.line)
      const removed = { ...line, item: line.item_id, uniqueDetails }
      void scope.changePurchase(() =>
        inBackground(() => receivingsServerApis.removeItemfromReceivingsCartApi(removed)),
      )
    },

    async confirmDeletePurchaseItem(lineNumber) {
      if (await showPopup({ title: 'Confirm Delete Item', text: deleteQuestion }))
        scope.DeleteItemFromCart(lineNumber)
    },
    DeleteItemFromCart(item) {
      void scope.changePurchase(() => receivingsServerApis.DeleteItemFromRecCartApi({ item }))
    },
  }
}
