import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { phone } from '@/platform/phone'
import { APPCONFIG, type AppConfig } from '@/platform/APPCONFIG'

declare module '@/state/rootState' {
  interface RootState {
    Network_type?: string
    /** Where the live home asks for its figures. */
    KassaroSvc_ip?: string
    clientType?: string
    /** Set where the owner's remote dashboard can be reached. */
    showIOT?: string
    deviceJson?: { clientType?: AppConfig['clientType'] }
    bDeviceReadyFired?: boolean
  }
}

declare module '@/state/events' {
  interface AppEvents {
    deviceready: void
  }
}

const isHostedDemo = (): boolean =>
  !!APPCONFIG.hostedDemo && APPCONFIG.server.includes(APPCONFIG.hostedDemo.address)

/** Screens move the focus only where that does not open a keyboard; a browser on a desktop is none of a phone's. */
export const isOnPhone = (): boolean =>
  rootState.clientType === 'MobileApp' && !matchMedia('(pointer: fine)').matches

/** Desktops never report a ready phone: what logs in there is the desktop client. */
export async function startDevice(): Promise<void> {
  if (APPCONFIG.runEnvironment !== 'mobileDevice') return
  await phone.whenReady()
  if (rootState.bDeviceReadyFired) return
  raise('deviceready')
  const clientType = isHostedDemo() ? 'Cloud' : 'MobileApp'
  rootState.clientType = clientType
  rootState.deviceJson = { clientType }
  rootState.bDeviceReadyFired = true
  readNetwork()
}

function readNetwork(): void {
  if (rootState.bDeviceReadyFired) rootState.Network_type = isHostedDemo() ? 'wifi' : phone.connectionType()
}

/** With each choice of a shop: phones leave its network while the app runs, and owners may have several shops. */
export function followShop(serverIp: string): void {
  readNetwork()
  const address = `http://${serverIp}:${APPCONFIG.port}`
  rootState.KassaroSvc_ip = isHostedDemo() ? APPCONFIG.server : address
  rootState.showIOT = APPCONFIG.deviceConnectOptions && !isHostedDemo() ? address : undefined
}
