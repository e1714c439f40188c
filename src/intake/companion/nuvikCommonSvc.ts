/*
 * Speaks for the shop to the service behind its customers' app. Requests pass through apiCaller,
 * which adds the identity of the shop, and then through send, which turns an error in a reply into
 * a rejection and logs it. hardReset and update run through maintain, which tells people how it
 * went and returns a boolean instead of rejecting. The addresses, settings and owner's data are
 * read from rootState at the time of the call, so the merged configuration must be loaded first.
 */
import { request } from '@/api/http'
import { inBackground } from '@/api/inBackground'
import type { CompanionEndPoint } from '@/documents/customerApp'
import { isOn } from '@/documents/settingsDocument'
import { messageOf } from '@/frame/commonControllerValidationSvc'
import { markup } from '@/frame/markup'
import { popupButtons, showPopup } from '@/frame/popups'
import { loggerSvc } from '@/logging/loggerSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { settingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'

/**
 * A reply may arrive properly and still report a failure in `error`; send rejects with that text,
 * so callers only receive replies whose `error` is empty.
 */
export interface CompanionReply<Data = unknown> {
  data: Data
  error: string
  message: string
  status: number
}

/**
 * With this status send asks for an update of the app, whatever `error` says.
 */
const outdatedApp = 10000
const version = '0.0.2'

/** The service knows each shop by the kind of its app and its serial number. */
export const appType = () => (rootState.appType ?? '').toLowerCase()

/**
 * Returns the serial number, which stands for the shop in the device id and as shopId. Without one
 * it shows the popup and throws, so no request is sent.
 */
function getServerAddress(): string {
  const { serverSerialNumber } = APPCONFIG
  if (serverSerialNumber) return serverSerialNumber
  nuvikCommonSvc.showErrorPopup('Please Restart Application And Try Again', 'Invalid Server Address')
  throw 'Invalid Server Address'
}

async function send<Data>(endPoint: CompanionEndPoint, envelope: object): Promise<CompanionReply<Data>> {
  // Stands outside the try, so a configuration without customerApp rejects here and is not logged.
  const { apiUrl3, endPoints } = rootState.mergedConfigurationsData!.customerApp!
  try {
    const url = `${apiUrl3}/${endPoints[endPoint]}`
    // The shop's cookie is none of its business.
    const { data: reply } = await request<CompanionReply<Data>>({
      method: 'POST',
      url,
      data: envelope,
      withoutCookies: true,
    })
    loggerSvc.info(reply)
    if (reply.status === outdatedApp) {
      nuvikCommonSvc.showErrorPopup('Please update your App', 'Outdated Application')
      // Caught just below like the other failures, so it is logged and passed on too.
      throw 'Please update your App'
    }
    if (reply.error) throw reply.error
    return reply
  } catch (error) {
    loggerSvc.error(error)
    throw error
  }
}

/** Whether the service accepted it; the work itself goes on there. */
async function maintain(what: 'Reset' | 'Update', ask: () => Promise<unknown>): Promise<boolean> {
  const failure =
    what === 'Reset'
      ? 'Failed to Do Reset for Brontel Market'
      : 'Failed to Update Your Data for Brontel Market'
  // Covers only the handing over of the request. It ends in the finally block, after success and
  // failure alike, while the service may still be working.
  isInMaintenance = true
  try {
    await inBackground(ask)
  } catch {
    // Names only what failed, not why; the reason is in the log if it came from send.
    nuvikCommonSvc.showErrorPopup(failure)
    return false
  } finally {
    isInMaintenance = false
  }
  nuvikCommonSvc.showSuccessPopup(`Data ${what} started in Background for Brontel Market`)
  // The moment of acceptance, for a reset as well as an update. Storing it is not awaited: if that
  // fails, a popup of its own says so, and the result is still true.
  const lastUpdatedTime = Date.now()
  settingsDataSvc
    .updateSettings((settings) => Object.assign(settings.customerApp!, { lastUpdatedTime }))
    .catch((error) => nuvikCommonSvc.showErrorPopup(messageOf(error), 'Updating Last Time Failed'))
  return true
}

let isInMaintenance = false

/** The shop's line to the service behind the app that its customers use. */
export const nuvikCommonSvc = {
  // An app type of 'Restaurant' with the serial number 'A1' gives 'restaurant_A1'.
  getDeviceId: () => `${appType()}_${getServerAddress()}`,

  /** Throws at once where no shop is open: there is nobody to speak for. */
  apiCaller<Data = unknown>(endPoint: CompanionEndPoint, param: object = {}): Promise<CompanionReply<Data>> {
    const id = nuvikCommonSvc.getDeviceId()
    return send<Data>(endPoint, { device: { id, token: id, version }, param })
  },

  /** What customers see of the shop. */
  getShopInfo() {
    // The password of the mail account is left out of the copy, because it must not reach
    // customers.
    const { emailPassword: _, ...owner } = rootState.mergedConfigurationsData!.ownersInfo
    return { ...owner, shopId: getServerAddress(), appType: appType(), shopName: owner.company }
  },

  /** "" for whoever is not known; a phone number may stand for the customer's own. */
  async getNickNameOfNuvikUser(nuvikNumber: string, allowPhoneNumber = false): Promise<string> {
    const { length } = nuvikNumber
    // Six characters always pass. Seven to thirteen, such as a phone number of ten digits, pass
    // only with allowPhoneNumber; others get no request.
    const isValid = length >= 6 && length <= (allowPhoneNumber ? 13 : 6)
    if (!isValid || !isOn(rootState.mergedConfigurationsData?.customerApp?.bFetchNickNameFromServer))
      return ''
    try {
      // The await has to be inside the try, or a rejection would pass the catch and reach the
      // caller.
      return (await nuvikCommonSvc.apiCaller<string>('getNickName', { nuvikNumber })).data
    } catch {
      return ''
    }
  },

  hardReset: () =>
    maintain('Reset', async () => {
      // Sends the settings with the owner's data but without the mail password. Both are new
      // objects, so the state keeps its password.
      const { ownersInfo, ...settings } = rootState.mergedConfigurationsData!
      const { emailPassword: _, ...owner } = ownersInfo
      const applicationSettings = { ...settings, ownersInfo: owner }
      await nuvikCommonSvc.apiCaller('hardResetData', { applicationSettings })
    }),
  // The async function turns an immediate throw of apiCaller into a rejection.
  update: () => maintain('Update', async () => nuvikCommonSvc.apiCaller('updateData')),
  isInMaintenance: () => isInMaintenance,

  // These three pass on what apiCaller does: without a serial number they throw at once, so a
  // .catch on the result is not enough.
  isShopRunning: () => nuvikCommonSvc.apiCaller('isShopRunning'),
  suspendShop: () => nuvikCommonSvc.apiCaller('suspendShop'),
  resumeShop: () => nuvikCommonSvc.apiCaller('resumeShop'),

  // Returns without waiting for the popup to be closed, so the caller goes on at once.
  showErrorPopup: (message: string, title = 'Error') =>
    void showPopup(title, markup`<span class="bad">${message}</span>`, popupButtons.okay),
  showSuccessPopup: (message: string, title = 'Message') => void showPopup(title, message, popupButtons.okay),
}
