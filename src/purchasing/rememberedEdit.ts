import { watch } from 'vue'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { lostCheckoutOf } from '@/sales/lostCheckout'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { forgetPurchaseDetails, receivingDataSvc } from './receivingDataSvc'

interface PurchaseEdit {
  employee?: string
  receiving_id: number | string
}

const lastEdit = remembered<PurchaseEdit>('purchaseEdit')

/** True when a stored purchase was being edited. */
export function forgetEdit(): boolean {
  if (!rootState.receiving_id) return false
  Object.assign(rootState, { editRecvCredit: 0, editRecvTime: undefined, receiving_id: null })
  return true
}

function tellEnd(receiving_id: number | string): void {
  const lost = `The edit of purchase ${receiving_id} ended with the last login. It is as it was before.`
  void showPopup({ title: 'Purchases', text: lost }, popupButtons.ok)
}

/** The server gives up the edit of a stored purchase with the login: whoever made it hears of that. */
export function startRememberedEdit(): void {
  const mirror = receivingDataSvc.getReceivingsCartDataStruct()
  watch(
    () => {
      const { receiving_id, loggedInEmployeeId: employee } = rootState
      // While its papers are read, the purchase is stored already.
      const isOpen = receiving_id && !mirror.receiveData.receiving_id
      return isOpen ? JSON.stringify({ employee, receiving_id }) : undefined
    },
    (edit) => lastEdit.write(edit),
  )
  listen('employeeLogginSuccess', () => {
    const { employee, receiving_id } = lastEdit.read() ?? {}
    lastEdit.write(undefined)
    if (receiving_id && employee === rootState.loggedInEmployeeId && !lostCheckoutOf('purchase'))
      tellEnd(receiving_id)
  })

  // On another device, too: what the server then has is a new purchase, or another edit.
  watch(
    () => mirror.receiveData,
    ({ cart, receiving_id: stored, receiving_time }) => {
      const { receiving_id: edited, editRecvTime } = rootState
      if (!edited || !editRecvTime || !cart || stored || receiving_time === editRecvTime) return
      forgetEdit()
      forgetPurchaseDetails()
      tellEnd(edited)
    },
    { flush: 'sync' },
  )
}
