/*
 * Puts together the dialog in which one item is created, looked at and changed. `itemForms` starts
 * from the template or the stored item and opens the dialog on an editor, whose fields, taxes,
 * messages and variants work on one reactive form. `submit` checks and sends that form and hands
 * the reply to `saved`, which closes the dialog, moves on to the stock or answers a waiting
 * request. `opened` is what changes are measured against, so it has to be renewed together with
 * the form.
 */
import { reactive } from 'vue'
import { configDataSvc } from '@/api/configDataSvc'
import type { SavedItem } from '@/api/itemsServerApis'
import { isAllowed } from '@/documents/entitlements'
import { changedFields, onCurrent } from '@/documents/laterChanges'
import { stateParams } from '@/frame/navigation/navigation'
import { stillInFront } from '@/frame/dialogs/modals'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { showPopup } from '@/frame/dialogs/popups'
import { utilsSvc } from '@/frame/utilsSvc'
import { phone } from '@/platform/phone'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { editorFields } from './editorFields'
import { editorTaxes, fieldMessages } from './editorTaxes'
import { itemDataSvc } from '../itemDataSvc'
import { formOfItem, newItemForm, type ItemForm, type ItemTemplate } from './itemForm'
import type { ItemRecord } from '../itemRecords'
import { answerRequest, type ItemRequest } from '../itemRequested'
import { changedItemRequest, newItemRequest } from './itemRequests'
import { quoted, type ItemScreen } from '../itemScreen'
import { itemVariants } from './itemVariants'
import { createStockChange } from '../stock/stockChange'
import { createUnitEntry } from '../units/unitEntry'
import { taxInPrices } from '@/sharedRules/goodsKinds'
import { hasUniqueNumbers } from '@/sharedRules/uniqueUnits'

/** A new item; what is stored of one; its changes. */
export type EditorView = 'new' | 'details' | 'edit' | 'inventory' | 'invDetails'

const savedDuration = 3000
const countedWithPurchase = 'Leave out what you buy now: the purchase adds it'

const template = () => import('@/screens/Items/ItemEditor.vue')
const unitDialog = () => import('@/screens/Common/uniqueDetailsForm.vue')

function startForm(categoryId?: number, barcode?: string): ItemForm {
  // Without a configuration the form starts from an empty template instead of failing here.
  const { ItemStructur = {} } = (configDataSvc.getKassaroElement('ItemsElements') ?? {}) as {
    ItemStructur?: ItemTemplate
  }
  const { appType } = rootState
  const form = newItemForm(ItemStructur, {
    ItemType: appType === 'restaurant' ? 'Prepared' : 'Normal',
    ...taxInPrices(appType, rootState.ConfigurationsData),
    categoryId,
  })
  // Otherwise the shop's own template says it.
  if (appType === 'pharmacy') form.hasBatchNumber = true
  // Only a known barcode is written; otherwise the number stays as `newItemForm` left it.
  if (barcode) form.item_number = barcode
  return form
}

/**
 * The batches are asked for at each call, since some fields of the form come from the stock line
 * and not from the item.
 */
const storedForm = (item: ItemRecord): ItemForm =>
  formOfItem(item, itemDataSvc.getBatchesByItemId(item.item_id)?.batches)

export type ItemEditor = ReturnType<typeof createItemEditor>

/** The dialog of one item, from the new one to the history of its stock. */
function createItemEditor(screen: ItemScreen, start: ItemForm, request?: ItemRequest) {
  // Everything installed below holds this one object, so it is changed in place and never
  // replaced.
  const form = reactive(start) as ItemForm
  /** What the changes began with. */
  let opened = utilsSvc.clone(start)
  // Measured against `opened` and not against the store: what was stored elsewhere meanwhile is no
  // change made here.
  const isChanged = () => changedFields(form, opened).length > 0
  // Read once, so an editor remains one for a new item, or one for a stored item, as long as it
  // lives.
  const itemId = form.item_id
  const item = itemId ? itemDataSvc.getItemByItemId(itemId) : undefined

  // A count left over in the form goes out as 0 unless `imei` is ticked.
  const unitNumbers = () => ({
    is_serialized: !!form.is_serialized,
    imeiCount: form.imei ? Number(form.imeiCount) : 0,
  })

  // Only a new item that is being bought gets this advice: stock counted here and again by the
  // purchase would be there twice.
  const quantityAdvice = !itemId && request?.isBought ? countedWithPurchase : undefined
  // The order counts: `editorTaxes` needs `form` and `complain` from the base, and `editorFields`
  // in turn needs `allowsSlab` from the taxes.
  const base = install(createScope(screen), { form, quantityAdvice, ...fieldMessages() })
  const taxed = install(base, editorTaxes(screen, base))
  const asked = install(install(taxed, editorFields(taxed)), itemVariants(screen, base))

  const editor = install(asked, {
    view: (itemId ? 'details' : 'new') as EditorView,
    isSending: false,

    /** As it is stored now. */
    get item(): ItemRecord | undefined {
      // Looked up at each access, unlike the constant `item` above, which stays the record that
      // the dialog was opened with.
      return itemId ? itemDataSvc.getItemByItemId(itemId) : undefined
    },
    /** As a form, for the details; what is being changed does not show there. */
    get stored(): ItemForm | undefined {
      // Undefined for a new item, which has nothing stored yet.
      return editor.item && storedForm(editor.item)
    },
    get hasUnits(): boolean {
      return hasUniqueNumbers(unitNumbers())
    },
    /** The units of the only stock line: entered for a new item, looked at later. */
    async openUnits(): Promise<void> {
      // Units of a stored item are only viewed. Without a stock line an empty list takes their
      // place.
      if (item) return screen.viewUnits(editor.stockLines[0]?.uniqueDetails ?? [], item)
      const { name = '', item_number, uniqueDetails: units } = form
      // `units` is the form's own list, and the callback below counts `form.uniqueDetails`; the
      // two agree as long as the entry changes that list in place.
      const target = { item: { name, item_number, ...unitNumbers() }, units }
      const entry = createUnitEntry(screen, target, () => {
        // The quantity is locked while units have numbers, so it is set from their count: three
        // units make 3.
        form.quantity = form.uniqueDetails.length
        screen.closeDialog(unitDialog)
      })
      await screen.openDialog(unitDialog, entry)
    },
    stockChange: item && createStockChange(screen, item, isChanged),
    get stockLines() {
      return (itemId && itemDataSvc.getBatchesByItemId(itemId)?.batches) || []
    },
    /** Also while the stock is looked at. */
    get isChanged(): boolean {
      return isChanged() || !!editor.stockChange?.isChanged
    },
    mayChange: isAllowed(rootState.userEntitlements, 'items', 'update'),
    mayDelete: isAllowed(rootState.userEntitlements, 'items', 'delete'),
    showView(view: EditorView): void {
      editor.view = view
      // Whoever looked at the stock in between goes on with the changes.
      if (view !== 'edit' || !editor.item || isChanged()) return
      // `storedForm` is called twice on purpose: with one shared result, a list changed in the
      // form would change in `opened` too, and the change would go unnoticed.
      opened = storedForm(editor.item)
      // Filled in place because taxes, fields and variants hold this very object. Keys that the
      // stored form lacks keep what they had.
      Object.assign(form, storedForm(editor.item))
    },

    async scan(): Promise<void> {
      const barcode = await phone.scanBarcode()
      // An empty result leaves the number as it was.
      if (barcode) form.item_number = barcode
    },

    async submit(): Promise<void> {
      // `isSending` is set before the first await, so a second tap ends here. `hasOwnCode` comes
      // last because it shows an error, which has no place while the form cannot be sent anyway.
      if (editor.isSending || !editor.canSubmit || !editor.hasOwnCode()) return
      editor.isSending = true
      // Taken before anything is awaited, so that `saved` can tell whether this dialog is still
      // the one in front.
      const isInFront = stillInFront()
      try {
        // This return passes through `finally` too, so after a "no" the form can be sent again.
        if (!(await editor.isBarcodeMeant())) return
        const appType = rootState.appType ?? ''
        // A change goes out with three states in hand: what is typed, what it began as and what is
        // stored now. That way a change made here can be told from one stored meanwhile.
        const reply = itemId
          ? await itemDataSvc.updateItem(changedItemRequest(onCurrent(form, opened, editor.stored), appType))
          : await itemDataSvc.createItem(newItemRequest(form, appType))
        // Awaited inside the `try`, so that a failure in the steps after saving is shown as well
        // and nothing can be sent until they are done.
        await editor.saved(reply, isInFront)
      } catch (error) {
        screen.handleError(error)
      } finally {
        editor.isSending = false
      }
    },
    /** The shop's own code names one item. */
    hasOwnCode(): boolean {
      const { uniqueItemCode } = form
      // An empty code is not looked up, so any number of items may go without one.
      const other = uniqueItemCode ? itemDataSvc.getItemByItemCode(uniqueItemCode) : undefined
      if (!other || other.item_id === itemId) return true
      screen.showError({ text: 'Item code is already used' })
      return false
    },
    /** Of two items with one barcode a scan finds only the first. */
    async isBarcodeMeant(): Promise<boolean> {
      const { name, item_number } = form
      // An unchanged barcode is not questioned; otherwise an item that shares one would raise the
      // question at each save.
      if (!item_number || item_number === editor.item?.item_number) return true
      const other = itemDataSvc.getItemByBarcodeNumber(item_number)
      // An item of the same name passes without a question here; the server's reply may still say
      // `itemExists`.
      if (!other || other.item_id === itemId || other.name === name) return true
      const question = `${other.name} has the barcode ${item_number} already, and is what a scan finds. Save this item all the same?`
      return !!(await showPopup({ title: 'Warning', text: question }))
    },
    // The messages appear in any case, but closing or moving on waits for `isInFront`, as it could
    // otherwise disturb whatever has been opened since.
    async saved(reply: SavedItem, isInFront: () => boolean): Promise<void> {
      screen.showFlashMessage(quoted(reply.success), savedDuration, 'itemCreateOrUpdateResponseMessage')
      const exists = quoted(reply).includes('itemExists')
      if (exists) void showPopup({ title: 'Warning!', text: 'Item name already Exists for same Barcode' })
      if (!isInFront()) return
      // A waiting request comes first and is answered even if the item existed already. Without a
      // request, an existing item keeps the dialog open so that the name or barcode can be mended.
      if (request) await answerRequest(request, reply.item_id)
      else if (!exists && editor.stockChange?.isChanged) {
        // What was typed there has a "Save" of its own.
        opened = utilsSvc.clone(form)
        // By now `opened` equals the form, so only what was typed for the stock still counts as
        // unsaved.
        editor.showView('inventory')
        showPassingNotice(reply.success)
      } else if (!exists) screen.closeDialog(template)
    },

    async close(): Promise<void> {
      screen.closeDialog(template)
      // Answered without an id, so that whoever asked learns that no item came of it.
      if (request) await answerRequest(request)
    },
  })
  return editor
}

export interface ItemForms {
  /** A category may be chosen, or a barcode known already. */
  addNewItem(category?: { id: number }, barcode?: string): Promise<void>
  showItemDetails(item: ItemRecord): Promise<void>
}

declare module '../itemScreen' {
  interface ItemScreen extends ItemForms {}
}

export function itemForms(screen: ItemScreen): ItemForms {
  // Read once per call of `itemForms`: both ways of opening the dialog pass this same request on.
  const { itemRequest } = stateParams()
  const open = (form: ItemForm) => {
    return screen.openDialog(template, createItemEditor(screen, form, itemRequest))
  }
  return {
    // A barcode that is passed in wins over the one in the request, which serves only when the
    // argument is undefined.
    addNewItem: (category, barcode = itemRequest?.barcode) => open(startForm(category?.id, barcode)),
    showItemDetails: (item) => open(storedForm(item)),
  }
}
