import { reactive } from 'vue'
import { shopClock } from '@/frame/writing/shopClock'
import { dataSetGetSvc } from '@/frame/dataSetGetSvc'
import { go } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { loggerSvc } from '@/logging/loggerSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { settingsDataSvc } from '@/settings/settingsDataSvc'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { deviceId } from './deviceId'
import { ring, stopRinging } from './noticeSound'

export interface CompanionNotice {
  type: string
  data?: unknown
}

declare module '@/state/events' {
  interface AppEvents {
    /** For callers to come: while a till is open, a customer scanned a bill to have it added. */
    scanNuvikQRAdd: unknown
    /** For callers to come: lists of the customers' orders have a new one to ask for. */
    brontelOrderUpdate: void
  }
  /** For callers to come: a notice was tapped whose screen is open. It stays as it is, with what was typed there. */
  interface AppEvents extends Record<`reload${StateName}`, void> {}
}

const tillStates: (StateName | undefined)[] = [
  'app.sales',
  'app.restaurantCart',
  'app.cart',
  'app.abstractSales',
  'app.checkOut',
  'app.takeAway',
]

interface ScanningCustomer {
  nuvikNumber: number
  nickName?: string
  firstName?: string
  lastName?: string
  phone?: string
}

interface NoticeKind {
  text: string
  rings?: true
  /** What it is about is shown there. Orders and payments have no screen of their own. */
  opens?: StateName
}

const kinds: Record<string, NoticeKind> = {
  scanBillSuccess: { text: 'A customer scanned the bill', opens: 'app.customers' },
  scanBillAdd: { text: 'A bill was scanned', opens: 'app.sales' },
  nuvikOrderNew: { text: 'New order', rings: true },
  nuvikOrderUpdate: { text: 'An order was changed' },
  nuvikOrderCancel: { text: 'An order was cancelled' },
  nuvikOrderMessage: { text: 'A message about an order', rings: true },
  nuvikOrderPay: { text: 'An order was paid', rings: true },
  nuvikPaymentSuccess: { text: 'A payment arrived', rings: true },
  dataUpdateSuccess: { text: 'The market has the shop’s data' },
  dataUpdateFail: { text: 'The market could not take the shop’s data' },
  uploadPendingImagesOnlineError: { text: 'Pictures were not uploaded', opens: 'app.appSettingConfig' },
  uploadPendingImagesOnlineSuccess: { text: 'Pictures were uploaded', opens: 'app.items' },
}

export const noticeText = ({ type }: CompanionNotice): string => kinds[type]?.text ?? type

/** The newest first. They last as long as the app runs. */
const notices: CompanionNotice[] = reactive([])

/** Until they replicate, a second scan would make them anew. */
const beingCreated = new Set<number>()

async function rememberCustomer(scan: ScanningCustomer): Promise<void> {
  const { nuvikNumber, nickName, firstName: first_name, lastName: last_name, phone: phone_number } = scan
  if (beingCreated.has(nuvikNumber) || customerDataSvc.getCustomerByNuvikNumber(nuvikNumber)) return
  beingCreated.add(nuvikNumber)
  try {
    await customerDataSvc.createCustomer({
      ...customerDataSvc.getCustomerStruct(),
      nuvikId: nuvikNumber,
      nickName,
      first_name,
      last_name,
      phone_number,
      lastTS: String(shopClock.now()),
    })
  } catch (error) {
    beingCreated.delete(nuvikNumber)
    loggerSvc.error(error)
  }
}

/** What the companion app's service tells the shop. */
export const nuvikSSESvc = {
  notices,

  sseRecieved(notice: CompanionNotice): void {
    if (notice.type === 'welcome') return
    notices.unshift(notice)
    notices.splice(rootState.mergedConfigurationsData?.customerApp?.sseMaxCount || Infinity)
    if (kinds[notice.type]?.rings) ring()
    if (notice.type === 'scanBillAdd' && tillStates.includes(rootState.currentState))
      raise('scanNuvikQRAdd', notice.data)
    if (notice.type === 'nuvikOrderNew') raise('brontelOrderUpdate')
    if (notice.type === 'scanBillSuccess') void rememberCustomer(notice.data as ScanningCustomer)
  },

  /** Without a position, all. */
  clearSSENotifications(index?: number): void {
    if (index === undefined) notices.length = 0
    else notices.splice(index, 1)
  },

  /** A notice of an unknown kind leads nowhere, and stays. */
  sseOnClick({ type, data }: CompanionNotice, index: number): void {
    const kind = kinds[type]
    if (!kind) return
    if (type.startsWith('nuvikOrder')) dataSetGetSvc.purchaseOrderDataForSale.set({ _id: data })
    nuvikSSESvc.clearSSENotifications(index)
    if (kind.opens && kind.opens === rootState.currentState) raise(`reload${kind.opens}`)
    else if (kind.opens) void go(kind.opens)
  },
  stopRinging,
}

let stream: EventSource | undefined

/** The browser connects again by itself. */
function followNotices(): void {
  const { apiUrl3, endPoints } = rootState.mergedConfigurationsData?.customerApp ?? {}
  const { serverSerialNumber } = APPCONFIG
  const isWanted = endPoints?.notices && serverSerialNumber && 'EventSource' in globalThis
  const address = isWanted
    ? `${apiUrl3}/${endPoints.notices}?id=${encodeURIComponent(deviceId(serverSerialNumber))}`
    : undefined
  if (stream?.url === address) return
  stream?.close()
  stream = address ? new EventSource(address) : undefined
  stream?.addEventListener('message', ({ data }) => nuvikSSESvc.sseRecieved(JSON.parse(data)))
}

export const startNuvikSSESvc = (): void =>
  settingsDataSvc.registerForSettingsChange('nuvikSSESvc', followNotices)
