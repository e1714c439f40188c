/*
 * Runs the dialogs for plain masters, with everything that differs between kinds supplied by the
 * kind object. The add dialog checks a name and sends it; the full dialog builds on it with a
 * choice from the list. The chosen id leads to the stored master, and from that an editable copy
 * is made, which updating and deleting send.
 */
import { reactive, watch } from 'vue'
import { inOrder } from '@/frame/finding/inOrder'
import { install } from '@/state/scope'
import { createMasterDialog, isName, type MasterScreen } from './masterDialog'
import { createMasterEdit } from './masterEdit'
import type { AddedKind, PlainForm, PlainKind, PlainMaster } from './plainMasters'

/** The add form of a plain kind. */
export function createAddDialog(screen: MasterScreen, added: AddedKind) {
  const scope = install(
    createMasterDialog(screen, (): PlainForm => ({})),
    {
      added,
      get canAdd(): boolean {
        return isName(scope.form.name) && added.accepts(scope.form[added.field])
      },
      // Relies on canAdd: without a name the first line would throw.
      async add(): Promise<void> {
        scope.form.name = scope.form.name!.trim()
        // Must stay ahead of the test for a name in use, since it may rewrite the name: a tax
        // typed as 'gst' is compared and sent as 'GST'.
        const refusal = added.refusalOf?.(scope.form)
        if (refusal) return scope.showAlert({ title: 'ERROR', text: refusal })
        if (!scope.isNew(added.type, scope.form as PlainMaster)) return
        const doubt = added.doubtAbout?.(scope.form.name)
        if (doubt && !(await scope.ask({ title: 'Warning', text: doubt }))) return
        await scope.send(() => added.create(scope.form as never), added.addedText)
      },
    },
  )
  return scope
}

export type PlainMasterScope = ReturnType<ReturnType<typeof plainMasterDialog>>

/** Masters of one kind: added by a form, chosen from a list to be changed or deleted. */
export const plainMasterDialog = (kind: PlainKind) => (screen: MasterScreen) => {
  const { field } = kind
  // Holds the id, not the master, so the choice survives when the list brings a new object for the
  // same master.
  const choice = reactive({ id: undefined as number | undefined })
  const stored = () => kind.list().find(({ id }) => id === choice.id)
  const edit = createMasterEdit(stored)
  // What is deleted, here or elsewhere, is no longer chosen.
  watch(stored, (master) => master || (choice.id = undefined), { flush: 'sync' })

  const scope = install(createAddDialog(screen, kind), {
    kind,
    choice,
    // Sorted by the text shown, so taxes of one name stand together, told apart by their percent.
    get choices(): PlainMaster[] {
      return inOrder(kind.list(), scope.choiceText)
    },
    get chosen(): PlainMaster | undefined {
      return edit.copy
    },
    get canUpdate(): boolean {
      return !!scope.chosen && kind.accepts(scope.chosen[field])
    },

    /** Several taxes are named GST. */
    choiceText: (master: PlainMaster): string =>
      field === 'description' ? master.name : `${master.name} ${master[field]}%`,

    async update(): Promise<void> {
      // A revision that no longer matches makes save throw inside send, which reports it and
      // returns false. Nothing is thrown on, so edit.sent runs after a failure too.
      await scope.send(() => edit.save(kind.update as never), kind.updatedText, !kind.keepsForm)
      edit.sent()
    },

    async remove(): Promise<void> {
      const { id, name } = scope.chosen!
      // Kinds without a count give undefined and go on to delete, as does a count of 0. With 3
      // items only the message appears and no request is sent.
      const itemCount = kind.itemCount?.(id)
      if (itemCount)
        return scope.displayMessage(
          `category = '${name}' has ${itemCount} item, please delete item before deleting the category`,
        )
      await scope.send(() => kind.remove(scope.chosen as never), kind.removedText, !kind.keepsForm)
    },
  })
  return scope
}
