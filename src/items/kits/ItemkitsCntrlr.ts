/*
 * Runs the screen where kits are listed, put together, changed and deleted. The draft lives
 * outside this scope, its name and description in rootState.ItemKitStruct and its lines in
 * itemKitsDataSvc, so it outlasts a trip to the Items screen, and a scope built while a draft
 * exists opens the form at once. Saving and deleting both go through send, which lets one request
 * run at a time and answers undefined when nothing was done. closeModal ends a draft and has to
 * clear both halves of it.
 */
import type { ItemKit } from '@/documents/item'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { itemKitsDataSvc, type KitForm } from './itemKitsDataSvc'
import { kitWord } from './soldKits'

declare module '@/state/rootState' {
  interface RootState {
    /** The kit that is being put together, also while its items are picked on the Items screen. */
    ItemKitStruct?: KitForm
  }
}

const messageDuration = 2000

export type ItemKitsScope = ReturnType<typeof ItemkitsCntrlr>

/** Sets of items that are sold under one name. */
export function ItemkitsCntrlr(screen: RootState) {
  const toolkit = installCommonToolkit(screen)
  const scope = install(toolkit, {
    search: '',
    /** Restaurants call them so. */
    kitWord: kitWord(),
    /** What the shop said to the last change. */
    itemKitSaveResultMsg: '',
    CustDelMsg: '',
    myItemKitstemp: undefined as ItemKit | undefined,
    isSending: false,

    /** Kits without a name are not ready yet. */
    get kits() {
      return itemKitsDataSvc.getAllItemKits().filter(({ item_kit }) => item_kit?.name)
    },
    get lines() {
      return Object.values(itemKitsDataSvc.itemKitListStruct())
    },
    /** Also by what was picked, or typed before that. */
    get isChanged(): boolean {
      // Compares the draft with the stored kit of the same id as text. A new kit has the id '' and
      // finds none, so it is compared with an empty one: untouched, both sides are ["","",[]];
      // after one piece of item 5 the draft ends in [[5,1]] and counts as changed. Prices are left
      // out, so a new price alone is no change.
      const { itemkits_id, itemkitsname = '', description = '' } = rootState.ItemKitStruct ?? {}
      const stored = scope.kits.find(({ item_kit_id }) => item_kit_id === itemkits_id)
      const contentOf = (name = '', about = '', lines: typeof scope.lines = []) =>
        JSON.stringify([name, about, lines.map(({ item_id, itemQuant }) => [item_id, itemQuant])])
      const { name, description: about } = stored?.item_kit ?? {}
      return (
        contentOf(itemkitsname, description, scope.lines) !==
        contentOf(name, about, stored && itemKitsDataSvc.linesOfKit(stored))
      )
    },

    addNewItemKits: () => scope.editKit({ itemkits_id: '', itemkitsname: '', description: '' }),
    editKit(kit: KitForm): Promise<void> {
      // Set before the dialog opens, because the form works on this object and isChanged reads it.
      rootState.ItemKitStruct = kit
      return editor.open()
    },
    closeModal(): Promise<void> {
      // Were this left set, the next visit to the screen would open the form again.
      rootState.ItemKitStruct = undefined
      itemKitsDataSvc.reInItItemKitListStruct()
      return editor.close()
    },
    // Leaves without closeModal, so the draft stays. The from value is what makes the Items screen
    // offer its items for a kit.
    openItemSelect: () => go('app.items', { from: 'app.itemKits' }),

    async saveItemKits(kit: KitForm): Promise<void> {
      // Taken before the request, since the user can move on while it runs; the form is closed
      // afterwards only if this check still holds.
      const isInFront = stillInFront()
      const message = await scope.send(() => itemKitsDataSvc.saveItemKits(kit))
      // Refused, or another request was running: the form stays open with the draft untouched.
      if (message === undefined) return
      scope.showFlashMessage(message, messageDuration, 'itemKitSaveResultMsg')
      if (isInFront()) await scope.closeModal()
    },

    showItemKitsDetails(kit: ItemKit): Promise<void> {
      scope.myItemKitstemp = kit
      return details.open()
    },
    closeItemKitsDetails: () => details.close(),
    async showItemeKitditScreen({ item_kit, ...kit }: ItemKit): Promise<void> {
      // Replaces whatever lines were in the draft. They are built anew from the items, so one that
      // is gone is missing here and also from what is saved next.
      itemKitsDataSvc.editItemKitList(itemKitsDataSvc.linesOfKit(kit))
      await details.close()
      const { item_kit_id, name, description } = item_kit
      await scope.editKit({ itemkits_id: item_kit_id, itemkitsname: name, description: description ?? '' })
    },

    async showconfirm({ item_kit_id }: ItemKit): Promise<void> {
      const question = 'Are you sure you want to delete this itemkits?'
      if (!(await showPopup({ title: 'DELETE', text: question }))) return
      const isInFront = stillInFront()
      const message = await scope.send(() => itemKitsDataSvc.deleteItemKits(item_kit_id))
      if (message === undefined) return
      scope.showFlashMessage(message, messageDuration, 'CustDelMsg')
      if (isInFront()) await details.close()
    },

    /** The shop's answer as it is shown; none when it refused. */
    async send(request: () => Promise<{ message: string }>): Promise<string | undefined> {
      // Save and delete share this flag. It is set before the first await, so a second click is
      // dropped even in the same moment.
      if (scope.isSending) return undefined
      scope.isSending = true
      try {
        // Puts the message in double quotes: Kit saved is shown as "Kit saved".
        return JSON.stringify((await request()).message)
      } catch (error) {
        scope.handleError(error)
        return undefined
      } finally {
        scope.isSending = false
      }
    },
  })
  // Both dialogs need the finished scope, so they are made after it; the methods above reach them
  // only when called.
  const editor = screenDialog(() => import('@/screens/ItemKits/newItemKits.vue'), scope)
  const details = screenDialog(() => import('@/screens/ItemKits/itemKitsDetails.vue'), scope)

  // Back from the Items screen, or from wherever else it was left.
  if (rootState.ItemKitStruct) void editor.open()
  return scope
}
