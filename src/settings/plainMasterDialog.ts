import { reactive } from 'vue'
import { install } from '@/state/scope'
import { createMasterDialog, type MasterScreen } from './masterDialog'
import type { AddedKind, PlainForm, PlainKind, PlainMaster } from './plainMasters'

/** The add form of a plain kind. */
export function createAddDialog(screen: MasterScreen, added: AddedKind) {
  const scope = install(
    createMasterDialog(screen, (): PlainForm => ({})),
    {
      added,
      get canAdd(): boolean {
        return !!scope.form.name && added.accepts(scope.form[added.field])
      },
      async add(): Promise<void> {
        const refusal = added.refusalOf?.(scope.form)
        if (refusal) return scope.showAlertPopup('ERROR', refusal)
        await scope.send(() => added.create(scope.form as never), added.addedText)
      },
    },
  )
  return scope
}

/**
 * What was typed into a master and not sent. The shared record stays as it is stored; a record that changes is another
 * object and starts afresh.
 */
const drafts = new WeakMap<PlainMaster, PlainMaster>()

function draftOf(master: PlainMaster): PlainMaster {
  const draft = drafts.get(master) ?? reactive({ ...master })
  drafts.set(master, draft)
  return draft
}

export type PlainMasterScope = ReturnType<ReturnType<typeof plainMasterDialog>>

/** Masters of one kind: added by a form, chosen from a list to be changed or deleted. */
export const plainMasterDialog = (kind: PlainKind) => (screen: MasterScreen) => {
  const { field } = kind
  const scope = install(createAddDialog(screen, kind), {
    kind,
    choice: { id: undefined as number | undefined },

    get chosen(): PlainMaster | undefined {
      const master = kind.list().find(({ id }) => id === scope.choice.id)
      return master && draftOf(master)
    },
    get canUpdate(): boolean {
      return !!scope.chosen && kind.accepts(scope.chosen[field])
    },

    /** Several taxes are named GST. */
    choiceText: (master: PlainMaster): string =>
      field === 'description' ? master.name : `${master.name} ${master[field]}%`,

    update: (): Promise<boolean> =>
      scope.send(() => kind.update(scope.chosen as never), kind.updatedText, !kind.keepsForm),

    async remove(): Promise<void> {
      const { id, name } = scope.chosen!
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
