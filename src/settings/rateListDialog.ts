/*
 * Runs the two settings dialogs for masters with figures, charges and slabs. Both are layered the
 * same way: a dialog with a form for new entries, then the search, change and removal that
 * `installRateList` adds, driven by a `ListedKind`. The slab dialog adds a third layer, in which
 * typed rows move from the form into `tempSlabData` before the slab is sent. Every send goes
 * through `scope.send`, and its result decides whether an entry is closed or a draft emptied.
 */
import { ref } from 'vue'
import { install } from '@/state/scope'
import type { HttpReply } from '@/api/http'
import { searchFilter } from '@/frame/finding/searchFilter'
import { AppSettingDataSvc } from './AppSettingDataSvc'
import type { Master, Rate, Slab, SlabRow } from '@/documents/masters'
import { createMasterDialog, isName, isPercent, type MasterScreen } from './masterDialog'
import { createMasterEdit } from './masterEdit'
import { createAddDialog } from './plainMasterDialog'
import { charge } from './plainMasters'

/**
 * Holds what differs between the kinds, so that the shared list never asks which one it has. The
 * rows from `rowsOf` are checked against `columns` before a save.
 */
interface ListedKind<M extends Master> {
  list(): readonly M[]
  columns: readonly (keyof SlabRow)[]
  /** The rows of a master that hold its figures. */
  rowsOf(master: M): Partial<SlabRow>[]
  update(master: M): Promise<HttpReply>
  remove(master: M): Promise<HttpReply>
  updatedText: string
  removedText: string
}

type DialogScope = ReturnType<typeof createMasterDialog>

/** An emptied field gives an empty text. */
const isValid = (column: keyof SlabRow, value?: number): boolean =>
  column === 'percent' ? isPercent(value) : typeof value === 'number' && value >= 0

/** A list that can be searched, with one entry at a time open for a change of its figures. */
function installRateList<S extends DialogScope, M extends Master>(dialog: S, kind: ListedKind<M>) {
  // Only the id is kept and the entry is looked up by it, so an id that is no longer in the list
  // finds nothing.
  const edited = ref<number>()
  const edit = createMasterEdit(() => kind.list().find(({ id }) => id === edited.value))
  const scope = install(dialog, {
    search: { text: '' },
    /** A copy of the entry under change. */
    get tempData(): M | undefined {
      return edit.copy
    },
    columns: kind.columns,
    rowsOf: kind.rowsOf,

    get found(): readonly M[] {
      return searchFilter(kind.list(), scope.search.text)
    },
    isEdited: ({ id }: M): boolean => edited.value === id,
    enableEdit({ id }: M): void {
      // Vue ignores a ref being set to the value it already has. Going through undefined makes
      // this a change even when the same entry is opened again.
      edited.value = undefined
      edited.value = id
    },
    get canSave(): boolean {
      // Needs an open entry, as `rowsOf` reads from the copy. A min of 0 is valid, an emptied
      // field is not, and a slab without rows passes because `every` is true for an empty list.
      const rows = kind.rowsOf(scope.tempData!)
      return rows.every((row) => kind.columns.every((column) => isValid(column, row[column])))
    },

    async save(): Promise<void> {
      // The entry closes only after a successful update; otherwise its id stays and it remains
      // open.
      if (await scope.send(() => edit.save(kind.update), kind.updatedText)) edited.value = undefined
      else edit.sent()
    },
    remove: (master: M): Promise<boolean> => scope.send(() => kind.remove(master), kind.removedText),
  })
  return scope
}

/** What both lists have in common; only slabs have a tax name. */
export type RateListScope = ReturnType<typeof installRateList<DialogScope, Master & { taxName?: string }>>

export type ChargeScope = ReturnType<typeof chargeDialog>

export const chargeDialog = (screen: MasterScreen) =>
  installRateList(createAddDialog(screen, charge), {
    list: AppSettingDataSvc.getAllCharges,
    columns: ['percent'],
    // A charge carries its percent itself and so serves as its own single row.
    rowsOf: (master: Rate) => [master],
    update: AppSettingDataSvc.updateCharges,
    remove: AppSettingDataSvc.deleteCharges,
    updatedText: 'Charges successfully updated',
    removedText: 'Charges succesfully deleted',
  })

export type SlabScope = ReturnType<typeof slabDialog>

const emptySlab = () => ({ name: '', taxName: 'GST', row: {} as Partial<SlabRow> })

/** A slab is put together row by row and then sent whole. */
export function slabDialog(screen: MasterScreen) {
  const list = installRateList(createMasterDialog(screen, emptySlab), {
    list: AppSettingDataSvc.getAllSlabs,
    columns: ['min', 'max', 'percent'],
    rowsOf: ({ rates }: Slab) => rates,
    update: AppSettingDataSvc.updateSlabs,
    remove: AppSettingDataSvc.deleteSlabs,
    updatedText: 'Slab successfully updated',
    removedText: 'slab succesfully deleted',
  })
  const scope = install(list, {
    tempSlabData: { name: '', taxName: '', rates: [] as SlabRow[] },

    get canAddRow(): boolean {
      const { name, row } = scope.form
      return isName(name) && scope.columns.every((column) => row[column] !== undefined)
    },
    addRow(): void {
      const { name, taxName, row } = scope.form
      const { rates } = scope.tempSlabData
      scope.tempSlabData = { name: name.trim(), taxName, rates: [...rates, row as SlabRow] }
      // The row just added is this very object, so it is replaced by a new one; clearing it in
      // place would empty the added row as well.
      scope.form.row = {}
    },
    removeRow: (position: number) => void scope.tempSlabData.rates.splice(position, 1),

    async add(): Promise<void> {
      // A row that was typed to its end is meant, also when "Add" was not pressed.
      if (scope.canAddRow) scope.addRow()
      // A complete row has been moved out by now, so any figure left belongs to an unfinished one:
      // { min: 0 } stops the save here, since 0 counts as filled in.
      if (Object.values(scope.form.row).some((figure) => figure !== undefined))
        return scope.handleError('Please fill in Min, Max and percent, or leave all of them empty')
      if (!scope.isNew('slab', scope.tempSlabData)) return
      const isTaken = await scope.send(
        () => AppSettingDataSvc.createSlabs(scope.tempSlabData),
        'New slab successfully added',
      )
      // After a failure the rows stay in `tempSlabData`. Another `add` sends them again without
      // doubling the last one, because the form's row is already empty.
      if (!isTaken) return
      scope.tempSlabData.rates = []
      scope.emptyForm()
    },
  })
  return scope
}
