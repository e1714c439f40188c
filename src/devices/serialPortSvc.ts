import { isOn } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import { loggerSvc } from '@/logging/loggerSvc'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'

let port: { close: () => void } | undefined
let reading: number | undefined

/** The weighing machine of the counter: the number at the start of its last line. */
export const serialPortSvc = {
  /** Works after login, when the shop's settings name the port. */
  startWeighingMachineReader(): void {
    const settings = rootState.mergedConfigurationsData?.weighingMachine
    if (port || !settings || !isOn(settings.enable)) return
    port = globalThis.desktopShell?.openSerialPort(settings, {
      opened: () =>
        void showPopup({ title: 'Success', text: 'Weighing Machine Connected!' }, popupButtons.okay),
      line(text) {
        reading = parseFloat(text)
      },
      failed(error) {
        reading = undefined
        loggerSvc.error(error)
      },
    })
  },

  /** The last reading stays. */
  destroyWeighingMachineReader(): void {
    port?.close()
    port = undefined
  },

  /** For callers to come: after the scale was plugged in again. */
  refreshWeighingMachineReader(): void {
    serialPortSvc.destroyWeighingMachineReader()
    serialPortSvc.startWeighingMachineReader()
  },

  /**
   * For callers to come: none before the first line and after a failure; not-a-number when the line began with no
   * number.
   */
  getLastReadingOfWeighingMachine: () => reading,
  /** For callers to come: what was weighed is on the bill. */
  clearWeighingMachineReading(): void {
    reading = undefined
  },
}
