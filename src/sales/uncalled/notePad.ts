/*
 * Loads the employee's note into a dialog and saves it again, with the note itself kept on the
 * shared `scope`. The dialog opens before the note has arrived, and closes after a save only once
 * the server has taken it. A failed request goes to scope.handleError and leaves the dialog as it
 * is.
 */
import { customersServerApis, type NoteRecord } from '@/api/customersServerApis'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import type { SaleScreen } from '../saleScreen'

/** The employee's own notes, kept by the server. */
export interface NotePad {
  Notepadstruct: NoteRecord
  showNoteedit: boolean

  /** Opens them. */
  Notepad(): Promise<void>
  saveNotepad(note: NoteRecord): Promise<void>
  showconfirmnote(note: NoteRecord): Promise<void>
  closeNote(): void
}

export function notePad(scope: SaleScreen & NotePad): NotePad {
  const dialog = screenDialog(() => import('@/screens/uncalled/noteMakerSales.vue'), scope)

  return {
    Notepadstruct: {},
    showNoteedit: false,

    async Notepad() {
      try {
        void dialog.open()
        scope.Notepadstruct = (await customersServerApis.getNotesApi()).results ?? {}
      } catch (error) {
        scope.handleError(error)
      }
    },
    async saveNotepad(note) {
      // Taken before the request and asked after it: if the dialog has lost its place meanwhile, a
      // late answer closes nothing.
      const isInFront = stillInFront()
      try {
        await customersServerApis.addNoteApi({ ...note, user_id: '' })
        if (!isInFront()) return
        scope.closeNote()
        scope.showNoteedit = false
      } catch (error) {
        scope.handleError(error)
      }
    },
    async showconfirmnote(note) {
      // A refusal closes at once. A yes with text leaves the closing to saveNotepad, so a failed
      // save keeps the text on screen.
      const saves = await showPopup({ title: 'SAVE', text: 'Want to save before closing?' })
      if (saves) void scope.saveNotepad(note)
      // A written note closes when it has been saved.
      if (!saves || !note.notes) scope.closeNote()
    },
    closeNote: () => void dialog.close(),
  }
}
