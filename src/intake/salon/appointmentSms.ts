/*
 * Adds to a screen the sending of a text message about a saved appointment, and keeps the outcome
 * in `msg`. `sendSMSValidation` asks first and passes the start of the first event on to
 * `sendSMSForAppointment`, which fills the shop's template and calls the server. Number, customer
 * and amount come from the bill in `serverSalesDataClone`, not from the appointment passed in, so
 * the two must belong together.
 */
import dayjs from 'dayjs'
import { commonServerApis } from '@/api/commonServerApis'
import { inBackground } from '@/api/inBackground'
import type { SavedAppointment } from '@/documents/appointment'
import type { SaleState } from '@/documents/openSale'
import { isOn } from '@/documents/settingsDocument'
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { markup } from '@/frame/writing/markup'
import { showPopup } from '@/frame/dialogs/popups'
import { shopNow } from '@/frame/writing/shopZone'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { eventsOfSaved, splitId } from './appointmentEvents'

const question = 'Are you sure to Send SMS'

/** Reminds the customer of an appointment. The open one's bill knows the number. */
export function installAppointmentSms<
  S extends RootState & { serverSalesDataClone: { salesData: Partial<SaleState> } },
>(screen: S) {
  const scope = install(screen, {
    /** What became of the message. */
    msg: '',

    /** The shop sends such messages, and the customer has a number for them. */
    get canSendSms(): boolean {
      const { value, appointment } = rootState.ConfigurationsData?.enableSMS ?? {}
      const { phone_number = '' } = scope.serverSalesDataClone.salesData
      return isOn(value) && isOn(appointment) && phone_number.length >= 10
    },

    async sendSMSValidation(appointment: SavedAppointment): Promise<void> {
      const [first] = eventsOfSaved(appointment)
      // Whole days are compared: at 15:00, an appointment at 10:00 today is not old yet, but one
      // of yesterday is. Being old changes only the question, and a yes still sends the message.
      const isOld = dayjs(first?.start).isBefore(shopNow(), 'day')
      const text = isOld ? markup`<b class="bad">This Appointment is Old</b><br>${question}` : question
      if (await showPopup({ title: 'Confirm,', text }))
        await scope.sendSMSForAppointment(appointment, first?.start)
    },

    async sendSMSForAppointment({ _id }: SavedAppointment, appointmentDate?: Date): Promise<void> {
      // Checked here, so that it also holds when this method is called without the question.
      if (!scope.canSendSms) return
      const { phone_number: To = '', customer, total: amount } = scope.serverSalesDataClone.salesData
      const template = rootState.ConfigurationsData?.enableSMS.appointmentSMS ?? ''
      const values = { customer, amount, appointmentDate, saleId: splitId(_id) }
      const Msg = COMMONFUNC.getSMSMessage(template, values)
      scope.msg = 'SMS is being sent...You can close this page.'
      try {
        const { data } = await inBackground(() =>
          commonServerApis.sendSMS({ To, Msg, Type: 'TRANS', type: 'TRANS' }),
        )
        // A request that was answered may still have failed: whatever is not 'Success' counts as
        // failure. A rejected one ends in the catch, so the caller gets no error from it.
        scope.msg = data.msg === 'Success' ? 'SMS sent successfully' : 'Sending SMS failed. Try again.'
      } catch {
        scope.msg = 'Sending SMS failed'
      }
    },
  })
  return scope
}
