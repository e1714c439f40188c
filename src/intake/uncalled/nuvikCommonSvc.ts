import { cartOutline, checkboxOutline, cloudOutline, podiumOutline } from 'ionicons/icons'
import { request } from '@/api/http'
import { inBackground } from '@/api/inBackground'
import type { CompanionEndPoint } from '@/documents/customerApp'
import { isOn } from '@/documents/settingsDocument'
import { messageOf } from '@/frame/writing/errorMessage'
import { markup } from '@/frame/writing/markup'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { settingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { appType, deviceId } from '../companion/deviceId'

export interface CompanionReply<Data = unknown> {
  data: Data
  error: string
  message: string
  status: number
}

export interface DashBoardModule {
  name: string
  /** None of them is there yet. */
  stateToGo: string
  icon: string
  isShown: boolean
}

const outdatedApp = 10000
const version = '0.0.2'

/** What customers may know of the owner. */
export function ownerInfo() {
  const { emailPassword: _, ...owner } = rootState.mergedConfigurationsData!.ownersInfo
  return { ...owner, shopName: owner.company }
}

const showError = ({ title, text }: { title: string; text: string }) =>
  void showPopup({ title, text: markup`<span class="bad">${text}</span>` }, popupButtons.okay)

async function send<Data>(endPoint: CompanionEndPoint, envelope: object): Promise<CompanionReply<Data>> {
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
      showError({ title: 'Outdated Application', text: 'Please update your App' })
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
  isInMaintenance = true
  try {
    await inBackground(ask)
  } catch {
    nuvikCommonSvc.showErrorPopup(failure)
    return false
  } finally {
    isInMaintenance = false
  }
  nuvikCommonSvc.showSuccessPopup(`Data ${what} started in Background for Brontel Market`)
  const lastUpdatedTime = Date.now()
  settingsDataSvc
    .updateSettings((settings) => Object.assign(settings.customerApp!, { lastUpdatedTime }))
    .catch((error) => showError({ title: 'Updating Last Time Failed', text: messageOf(error) }))
  return true
}

let isInMaintenance = false

/** "" for whoever is not known. */
export async function nickNameOf(nuvikNumber: string): Promise<string> {
  if (!isOn(rootState.mergedConfigurationsData?.customerApp?.bFetchNickNameFromServer)) return ''
  try {
    return (await nuvikCommonSvc.apiCaller<string>('getNickName', { nuvikNumber })).data
  } catch {
    return ''
  }
}

/** The shop's line to the service behind the app that its customers use. */
export const nuvikCommonSvc = {
  /** Throws at once where no shop is open: there is nobody to speak for. */
  getServerAddress(): string {
    const { serverSerialNumber } = APPCONFIG
    if (serverSerialNumber) return serverSerialNumber
    showError({ title: 'Invalid Server Address', text: 'Please Restart Application And Try Again' })
    throw 'Invalid Server Address'
  },
  getDeviceId: () => deviceId(nuvikCommonSvc.getServerAddress()),
  getToken: () => nuvikCommonSvc.getDeviceId(),
  /** The version that the service is told. */
  getVersion: () => version,
  getDeviceSignature: () => ({ id: nuvikCommonSvc.getDeviceId(), token: nuvikCommonSvc.getToken(), version }),
  /** Who made a code that customers scan. */
  getClientId: () => nuvikCommonSvc.getDeviceId(),

  apiCaller: <Data = unknown>(
    endPoint: CompanionEndPoint,
    param: object = {},
  ): Promise<CompanionReply<Data>> =>
    send<Data>(endPoint, { device: nuvikCommonSvc.getDeviceSignature(), param }),

  /** What customers see of the shop. */
  getShopInfo: () => ({ ...ownerInfo(), shopId: nuvikCommonSvc.getServerAddress(), appType: appType() }),

  /** "" for whoever is not known; a phone number may stand for the customer's own. */
  async getNickNameOfNuvikUser(nuvikNumber: string, allowPhoneNumber = false): Promise<string> {
    const { length } = nuvikNumber
    const isValid = length >= 6 && length <= (allowPhoneNumber ? 13 : 6)
    return isValid ? nickNameOf(nuvikNumber) : ''
  },

  /** Sends the shop's settings to the companion service anew. */
  hardReset: () =>
    maintain('Reset', async () => {
      const { ownersInfo, ...settings } = rootState.mergedConfigurationsData!
      const { emailPassword: _, ...owner } = ownersInfo
      const applicationSettings = { ...settings, ownersInfo: owner }
      await nuvikCommonSvc.apiCaller('hardResetData', { applicationSettings })
    }),
  update: () => maintain('Update', async () => nuvikCommonSvc.apiCaller('updateData')),
  /** The service is working on the shop's data. */
  isInMaintenance: () => isInMaintenance,

  /** What a screen for the shop's place on the market leads to. */
  getDashBoardModules(): DashBoardModule[] {
    const { bEnableNuvikInvoices } = rootState.mergedConfigurationsData?.customerApp ?? {}
    const hasInvoices = isOn(bEnableNuvikInvoices) && APPCONFIG.bLocalServer !== false
    return [
      { name: 'Market Status', stateToGo: 'app.brontelMarket', icon: checkboxOutline, isShown: true },
      {
        name: 'Pending Sales',
        stateToGo: 'app.brontelSalePending',
        icon: cloudOutline,
        isShown: appType() !== 'crm',
      },
      { name: 'Connect Sales', stateToGo: 'app.nuvikSales', icon: cartOutline, isShown: hasInvoices },
      { name: 'Activity Logs', stateToGo: 'app.nuvikActivities', icon: podiumOutline, isShown: true },
    ]
  },

  /** Whether customers find the shop open in their app. */
  isShopRunning: () => nuvikCommonSvc.apiCaller('isShopRunning'),
  /** Closes it there. */
  suspendShop: () => nuvikCommonSvc.apiCaller('suspendShop'),
  /** Opens it there. */
  resumeShop: () => nuvikCommonSvc.apiCaller('resumeShop'),

  showErrorPopup: (text: string, title = 'Error') => showError({ title, text }),
  showSuccessPopup: (text: string, title = 'Message') => void showPopup({ title, text }, popupButtons.okay),
}
