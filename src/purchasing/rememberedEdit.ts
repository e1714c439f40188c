import { watch } from 'vue'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { lostCheckoutOf } from '@/sales/lostCheckout'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'

interface PurchaseEdit {
  employee?: string
  receiving_id: number | string
}

const lastEdit = remembered<PurchaseEdit>('purchaseEdit')

/** The server gives up the edit of a stored purchase with the login: whoever made it hears of that. */
export function startRememberedEdit(): void {
  watch(
    () => {
      const { receiving_id, loggedInEmployeeId: employee } = rootState
      return receiving_id ? JSON.stringify({ employee, receiving_id }) : undefined
    },
    (edit) => lastEdit.write(edit),
  )
  listen('employeeLogginSuccess', () => {
    const { employee, receiving_id } = lastEdit.read() ?? {}
    lastEdit.write(undefined)
    if (!receiving_id || employee !== rootState.loggedInEmployeeId || lostCheckoutOf('purchase')) return
    const lost = `The edit of purchase ${receiving_id} ended with the last login. It is as it was before.`
    void showPopup({ title: 'Purchases', text: lost }, popupButtons.ok)
  })
}
