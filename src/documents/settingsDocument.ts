import type { CompanionEndPoint, InvoiceFolders } from './customerApp'
import type { defaultSettings } from './defaultSettings'

/** Pages store "on" as true, "1" or a word, and "off" as false, "0" or ""; a query says "false". */
export type OnOff = boolean | number | string | null

export const isOn = (value: OnOff | undefined): boolean => !!value && value !== '0' && value !== 'false'

declare module '@/state/rootState' {
  interface RootState {
    /** The settings document as it replicated; absent until the shop's settings have loaded. */
    ConfigurationsData?: SettingsDocument
    /** The settings in force: on a named terminal its own sections stand in place of the shop's. */
    mergedConfigurationsData?: SettingsDocument
    currency_sym?: string
  }
}

type Defaults = ReturnType<typeof defaultSettings>

/** Fields that the settings pages add to sections which a new shop has already. */
interface AddedFields {
  kotPrinter: {
    /** With every completed sale. */
    printKOTByDefault?: OnOff
    categoryProfiles?: { categories: number[]; printer: string }[]
  }
  enableSMS: {
    smsAfterAddingCustomer?: OnOff
    smsMessageAfterAddingCustomer?: string
    appointment?: OnOff
    appointmentSMS?: string
  }
  /** The phone that gets orders of goods that run low. */
  itemSettings: { lowStockOrderNumber?: string }
  salesConfig: { pProfileId?: number | string }
  paperReceipt: { barcodeGenerateIfEmpty?: OnOff }
  barcode: Partial<
    Record<
      | 'barcodeType'
      | 'barcodeQuality'
      | 'barcodeWidth'
      | 'barcodeHeight'
      | 'barcodeFont'
      | 'barcodeFontSize'
      | 'barcodeContent'
      | 'barcodeFirstRow'
      | 'barcodeSecondRow'
      | 'barcodeThirdRow'
      | 'barcodeNumInRow'
      | 'barcodePageWidth'
      | 'barcodePageCellspacing',
      string
    >
  >
}

type Extended = { [Section in keyof AddedFields]: Defaults[Section] & AddedFields[Section] }

/** What people call the shop. Its place tells shops without a name apart. */
export const shopName = (settings?: Pick<SettingsDocument, 'ownersInfo' | 'locationName'>): string =>
  settings?.ownersInfo?.company || settings?.locationName?.value || ''

/** The one settings document of a shop and app type. It is always saved whole. */
export interface SettingsDocument extends Omit<Defaults, 'terminals' | keyof AddedFields>, Extended {
  _rev?: string
  ticket_printer?: string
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
  customerApp?: CustomerAppSettings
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

/** The section of the settings that connects a shop with the app its customers use. Most shops have none. */
export interface CustomerAppSettings {
  apiUrl3: string
  /** `notices` is where the service sends what happens at its side; without it nobody listens. */
  endPoints: Record<CompanionEndPoint, string> & { notices?: string }
  bFetchNickNameFromServer?: OnOff
  /** Customers may get their invoices in the app. */
  bEnableNuvikInvoices?: OnOff
  /** Milliseconds. */
  saleMappingTimeOut?: number
  /** The most that the notice list holds. */
  sseMaxCount?: number
  sNuvikInvoiceSyncPath?: InvoiceFolders
  /** Of the last reset or update that the service accepted. */
  lastUpdatedTime?: number
}

export interface WeighingMachineSettings {
  enable: OnOff
  path: string
  baudRate: number
  dataBits: number
  stopBits: number
  parity: string
}

/** Only a salon's settings hold the text that goes with an appointment. */
export const isSalon = (settings: Pick<SettingsDocument, 'enableSMS'> | undefined): boolean =>
  settings?.enableSMS?.appointmentSMS !== undefined
