/*
 * Creates and deletes tables from the floor. The form's input, a refused number and the delete
 * mode all stand on the scope, where the screens can read them. Deleting takes two steps, first
 * into the delete mode and then through a question for the single table. The list itself is not
 * edited here.
 */
import type { NewTable } from '@/api/restaurantServerApis'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { restaurantDataSvc } from './restaurantDataSvc'
import type { RestaurantScreen } from './restaurantScreen'

declare module './restaurantScreen' {
  interface RestaurantScreen extends TableForms {}
}

/** Tables come and go. */
export interface TableForms {
  /** The form of a new table. */
  TableStruct: NewTable
  /** The number that was refused, because there is such a table already. */
  tableExists?: number
  /** Each table shows a button that deletes it. */
  deleteScreen: boolean

  openCreateNewTable(): void
  closeNewTable(): void
  createNewTable(table: NewTable): Promise<void>
  Deleteconfirm(): Promise<void>
  DeleteTableCancle(): void
  confirmDeleteTable(table_no: number, orders: number): Promise<void>
  deleteTable(table_no: number): Promise<void>
}

export function tableForms(scope: RestaurantScreen): TableForms {
  const form = screenDialog(() => import('@/screens/Restaurant/createNewtable.vue'), scope)

  return {
    TableStruct: {},
    deleteScreen: false,

    openCreateNewTable() {
      // A fresh object, so that the input and the refusal of an earlier attempt do not show again.
      scope.TableStruct = {}
      scope.tableExists = undefined
      void form.open()
    },
    closeNewTable: () => void form.close(),

    async createNewTable(table) {
      // A missing number becomes NaN, which is not above 0, so an empty field is ignored just as 0
      // and -3 are; "7" passes.
      if (!(Number(table.table_no) > 0)) return
      // Taken before the request, because the form may have been left by the time the reply comes.
      // Such a reply is dropped and neither marks nor closes anything.
      const isInFront = stillInFront()
      try {
        const reply = await restaurantDataSvc.createNewTable(table)
        if (!isInFront()) return
        // A number in use is an ordinary reply and no error: the form stays open for another try.
        if (reply === 'exists') scope.tableExists = table.table_no
        else scope.closeNewTable()
      } catch (error) {
        scope.handleError(error)
      }
    },

    async Deleteconfirm() {
      if (!restaurantDataSvc.gettablesData().length)
        return scope.showError({ text: 'there are no tables available' })
      const question = 'Move to Delete table Screen?'
      // Saying no leaves the delete mode off.
      scope.deleteScreen = !!(await showPopup({ title: 'DELETE', text: question }))
    },
    DeleteTableCancle() {
      scope.deleteScreen = false
    },

    async confirmDeleteTable(table_no, orders) {
      // Any count above 0 leads to the refusal alone, and deleteTable is not reached.
      if (orders) {
        const refusal = 'This table has pending orders ,table cannot be deleted'
        await showPopup({ title: 'Warning', text: refusal })
        scope.resetFocusToSearch?.()
      } else if (await showPopup({ title: 'Delete Table', text: 'Do you want to Delete Table?' }))
        await scope.deleteTable(table_no)
    },
    async deleteTable(table_no) {
      try {
        await restaurantDataSvc.deleteTable(table_no)
        // The mode ends only once the server has deleted the table; after a failure it stays on.
        scope.deleteScreen = false
        scope.resetFocusToSearch?.()
      } catch (error) {
        scope.handleError(error)
      }
    },
  }
}
