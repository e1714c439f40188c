import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { APPCONFIG } from '@/platform/APPCONFIG'
import type { HttpReply } from '@/api/http'
import { loggerSvc } from '@/logging/loggerSvc'
import { listen } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { settingsServerApis } from '@/api/settingsServerApis'
import { installSettingsDraft } from './settingsDraft'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SettingsDocument } from '@/documents/settingsDocument'

const listeners = new Map<string, () => void>()

/** As the server described the shop when it was chosen: shown until the databases have caught up. */
let described: SettingsDocument | undefined
/** The settings shown are the stored ones of the shop in use. */
let haveArrived = false

let lastSave: Promise<unknown> = Promise.resolve()

/** The settings in force: on a named terminal, the sections of its own replace the shop's whole. */
function withOwnSections(settings: SettingsDocument): SettingsDocument {
  const { terminalAppName } = APPCONFIG
  if (!terminalAppName) return settings
  const copy: SettingsDocument = JSON.parse(JSON.stringify(settings))
  Object.assign(copy, copy.terminals?.[terminalAppName])
  // Bills are made by the server, which counts their discounts in one way for all tills.
  copy.salesConfig = { ...copy.salesConfig, discountMethod: settings.salesConfig.discountMethod }
  return copy
}

/** Older servers may lack a section: that is then as in a new shop. */
function withAllSections(settings: SettingsDocument): SettingsDocument {
  const stored = Object.entries(settings).filter(([, section]) => section !== null)
  return { ...defaultSettings(), ...Object.fromEntries(stored) } as SettingsDocument
}

function show(stored: SettingsDocument | undefined): void {
  const settings = stored && withAllSections(stored)
  rootState.ConfigurationsData = settings
  rootState.mergedConfigurationsData = settings && withOwnSections(settings)
  rootState.currency_sym = settings?.currencySymbol?.value
  for (const listener of listeners.values()) listener()
}

function startOver(): void {
  haveArrived = false
  show(described)
}

/** Other tills save too: what is sent are the shop's settings of this moment, with the one change made in them. */
async function save(change: (settings: SettingsDocument) => void): Promise<HttpReply> {
  const settings = await settingsServerApis.getApplicationSettingsApi()
  change(settings)
  return settingsServerApis.updateApplicationSettingsApi(settings)
}

/** The shop's settings: kept current on `rootState`, and saved whole. */
export const settingsDataSvc = {
  /** The listener is called after every change of the settings; a name holds one listener. */
  registerForSettingsChange(name: string, listener: () => void): void {
    listeners.set(name, listener)
  },

  /** Saves are sent one after the other. What was stored arrives like any other change of the settings. */
  updateSettings(change: (settings: SettingsDocument) => void): Promise<HttpReply> {
    const saved = lastSave.then(() => save(change))
    lastSave = saved.catch(() => undefined)
    return saved
  },

  BackupDB: settingsServerApis.BackupDBApi,
  resetSales: settingsServerApis.resetWholeSaleApi,
  takeBackUp: settingsServerApis.takeBackUpApi,
  /** For callers to come: moves the shop's databases to another folder of its server. */
  changeDatabaseLocation: (path: string) => settingsServerApis.changeDatabaseLocation({ path }),
  listBackUps: settingsServerApis.listBackUpsApi,
  restoreBackUp: settingsServerApis.restoreBackUpApi,
  /** For callers to come: installs the server's next version. */
  updateServer: settingsServerApis.installUpdateApi,
  isUpdateAvailable: settingsServerApis.isUpdateAvailableApi,
  updateReceiptSequence: settingsServerApis.updateReceiptSequence,

  settingsCommonSvcFunc<S extends RootState>(screen: S) {
    const scope = install(installSettingsDraft(screen), {
      /** The ten characters of the GSTIN behind the state code. */
      get panNumber(): string {
        return (scope.draft?.ownersInfo?.gstin ?? '').slice(2, 12)
      },

      /** Lists format dates by a pattern that writes years and days with small letters. */
      assingAngularDateFormat(format: string): void {
        const pattern = format.replaceAll('Y', 'y').replaceAll('D', 'd')
        scope.changeSetting(['dateTime', 'dateAngularformat'], pattern)
      },
    })
    return scope
  },
}

export function startSettingsDataSvc(): void {
  listen('initPouchSvc', ({ applicationSettings }) => {
    described = applicationSettings
    if (!haveArrived) startOver()
  })
  pouchChangesEventHelper.listenToPouchDbChangesEvents<SettingsDocument>({
    dbSufix: 'coredb',
    doc_ids: ['kassaroApplicationSettings_'],
    forgetDocuments: startOver,
    handlePouchChangesEvent({ deleted, doc }) {
      if (deleted) loggerSvc.error('The settings of the shop were deleted')
      else {
        haveArrived = true
        show(doc)
      }
    },
  })
}
