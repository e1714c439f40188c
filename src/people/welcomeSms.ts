import { commonServerApis } from '@/api/commonServerApis'
import type { Customer } from '@/documents/person'
import { isOn } from '@/documents/settingsDocument'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'

const shortestNumber = 10

/** Greets a new customer where the shop wants it. The customer is saved all the same when it does not get through. */
export async function sendWelcomeSms({ phone_number = '' }: Customer): Promise<void> {
  const { value, smsAfterAddingCustomer, smsMessageAfterAddingCustomer } =
    rootState.mergedConfigurationsData?.enableSMS ?? {}
  if (!isOn(value) || !isOn(smsAfterAddingCustomer) || !smsMessageAfterAddingCustomer) return
  if (phone_number.length < shortestNumber) return
  try {
    const { data } = await commonServerApis.sendSMS({
      To: phone_number,
      Msg: smsMessageAfterAddingCustomer,
      Type: 'TRANS',
      type: 'TRANS',
      Multiple: false,
    })
    if (data.msg === 'Success')
      void showPopup({ title: 'Success', text: 'Welcome SMS sent to customer.' }, popupButtons.ok)
  } catch {
    // Nobody at the till could do anything about it.
  }
}
