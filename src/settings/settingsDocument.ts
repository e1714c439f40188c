import type { defaultSettings } from './defaultSettings'

/** Pages store "on" as true, "1" or a word, and "off" as false, "0" or "". */
export type OnOff = boolean | number | string | null

export const isOn = (value: OnOff | undefined): boolean => !!value && value !== '0'

declare module '@/state/rootState' {
  interface RootState {
    /** The settings document as it replicated; absent until the shop's settings have loaded. */
    ConfigurationsData?: SettingsDocument
    /** The settings in force: on a named terminal its own sections stand in place of the shop's. */
    mergedConfigurationsData?: SettingsDocument
    currency_sym?: string
  }
}

/** The one settings document of a shop and app type. It is always saved whole. */
export interface SettingsDocument extends Omit<ReturnType<typeof defaultSettings>, 'terminals'> {
  _rev?: string
  /** Terminal name → the sections that stand in place of the shop's there. */
  terminals: Record<string, Partial<SettingsDocument>>
  paymentTerms?: { value: string[] }
  defaultPaymantTerms?: { defaultPayTerm: string }
  invoiceCurrentCheckpoint?: number
  invoiceDefaultCheckpoint?: {
    value: number
    prefix: string
    sReturnPrefix: string
    recPrefix: string
    recReturnPrefix: string
  }
  invoiceCheckpointValue?: { value: number }[]
  resources?: ResourceSettings
  weighingMachine?: WeighingMachineSettings
}

/** Where the desktop keeps pictures of items; folder names end with a separator. */
export interface ResourceSettings {
  directory: string
  rootFolder: string
  resourceFolder: string
  infoFolder: string
  itemImageFolder: string
  images: {
    enable: OnOff
    showDefaultImage: OnOff
    defaultImage: string
    googleDriveIntegration: {
      enable: OnOff
      itemImageFolderId?: string
      scopes: string[]
      credentialFile: string
      tokenFile: string
    }
  }
}

export interface WeighingMachineSettings {
  enable: OnOff
  path: string
  baudRate: number
  dataBits: number
  stopBits: number
  parity: string
}
