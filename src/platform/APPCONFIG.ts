import { reactive } from 'vue'

export const appTypes = ['retail', 'restaurant', 'lodging', 'petrolbunk', 'pharmacy', 'crm'] as const
export type AppType = (typeof appTypes)[number]

/** The message broker through which an owner asks the shop from afar. */
export interface DeviceConnectOptions {
  /** Of two phones with the same one the broker lets go of the first. */
  clientId?: string
  endpoint: string
  accessKey: string
  secretKey: string
  regionName?: string
}

export interface AppConfig {
  /** The app type; "combo" and "cloud" name the two demo builds. */
  appName: AppType | 'combo' | 'cloud'
  appRunLocation: 'mobileDevice' | 'desktop' | 'cloud'
  runEnvironment: 'mobileDevice' | 'desktopShell' | 'browserDev' | 'cloud'
  clientType: 'MobileApp' | 'DeskTopApp' | 'Cloud'
  server: string
  baseServerPath: string
  PORT: Record<AppType, number>
  port: number
  EnableOffSiteAccess: boolean
  versionNumber: string
  bMarketing: boolean
  appVersion: string

  // Carried by terminal, local-server and demo builds only.
  isTerminal?: boolean
  bLocalServer?: boolean
  terminalServer?: string
  logLevel?: string
  printLoadDelay?: number
  hostedDemo?: { address: string; siteName: string }
  demoLogin?: { userName: string; password: string }
  /** The database server of this machine, with which the staff's notes can be kept in step. */
  notesServer?: { address: string; userName: string; password: string }
  deviceConnectOptions?: DeviceConnectOptions

  // Written while the app runs.
  /** Of the shop in use. */
  serverSerialNumber?: string
  terminalAppName?: string
  searchBy: { value: string }
  currentServerVersion?: string
  terminalVersion?: string
}

export const VERSION = '1.1.1-163'

/** A shop server serves the one build at "/mobileApp_" and its app type. */
function appTypeOfPage(): Partial<AppConfig> {
  const name = location.pathname.match(/\/mobileApp_([^_/#]+)/)?.[1]
  return appTypes.includes(name as AppType) ? { appName: name as AppType } : {}
}

/** What a shell (desktop, terminal, demo site) sets before the page's own scripts run. */
const valuesOfShell = (): Partial<AppConfig> =>
  (globalThis as { APPCONFIG?: Partial<AppConfig> }).APPCONFIG ?? {}

export const APPCONFIG: AppConfig = reactive({
  appName: 'pharmacy',
  appRunLocation: 'mobileDevice',
  runEnvironment: 'mobileDevice',
  clientType: 'MobileApp',
  server: 'localhost',
  baseServerPath: '',
  PORT: { retail: 3000, restaurant: 3001, lodging: 3002, petrolbunk: 3003, pharmacy: 3004, crm: 3006 },
  port: 4080,
  EnableOffSiteAccess: true,
  versionNumber: VERSION,
  bMarketing: true,
  appVersion: 'development',
  searchBy: { value: '' },
  ...appTypeOfPage(),
  ...valuesOfShell(),
})
