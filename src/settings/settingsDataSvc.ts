import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { APPCONFIG } from '@/platform/APPCONFIG'
import type { HttpReply } from '@/api/http'
import { loggerSvc } from '@/logging/loggerSvc'
import { listen } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { settingsServerApis } from '@/api/settingsServerApis'
import type { SettingsDocument } from '@/documents/settingsDocument'

const listeners = new Map<string, () => void>()

/** As the server described the shop when it was chosen: shown until the databases have caught up. */
let described: SettingsDocument | undefined
/** The settings shown are the stored ones of the shop in use. Only these may be saved. */
let haveArrived = false

let savesUnderWay = 0
let lastSave: Promise<unknown> = Promise.resolve()
/** A revision that came during a save. It may lack what a later save carries, so it waits for the last reply. */
let heldBack: SettingsDocument | undefined

/** The settings in force: on a named terminal, the sections of its own replace the shop's whole. */
function withOwnSections(settings: SettingsDocument): SettingsDocument {
  const { terminalAppName } = APPCONFIG
  if (!terminalAppName) return settings
  const copy: SettingsDocument = JSON.parse(JSON.stringify(settings))
  return Object.assign(copy, copy.terminals?.[terminalAppName])
}

function show(settings: SettingsDocument | undefined): void {
  rootState.ConfigurationsData = settings
  rootState.mergedConfigurationsData = settings && withOwnSections(settings)
  rootState.currency_sym = settings?.currencySymbol?.value
  for (const listener of listeners.values()) listener()
}

function settingsArrived(settings: SettingsDocument): void {
  haveArrived = true
  if (savesUnderWay) heldBack = settings
  else show(settings)
}

function startOver(): void {
  haveArrived = false
  heldBack = undefined
  show(described)
}

function saveEnded(): void {
  savesUnderWay--
  if (savesUnderWay || !heldBack) return
  show(heldBack)
  heldBack = undefined
}

async function save(settings: SettingsDocument): Promise<HttpReply> {
  if (!haveArrived) throw new Error('The settings of this shop are still loading. Try again in a moment.')
  return settingsServerApis.updateApplicationSettingsApi(settings)
}

/** The shop's settings: kept current on `rootState`, and saved whole. */
export const settingsDataSvc = {
  /** The listener is called after every change of the settings; a name holds one listener. */
  registerForSettingsChange(name: string, listener: () => void): void {
    listeners.set(name, listener)
  },

  /** Takes `ConfigurationsData` with the caller's change made in it, never the merged settings. */
  updateSettings(settings: SettingsDocument): Promise<HttpReply> {
    savesUnderWay++
    const saved = lastSave.then(() => save(settings))
    lastSave = saved.catch(() => undefined).then(saveEnded)
    return saved
  },

  BackupDB: settingsServerApis.BackupDBApi,
  resetSales: settingsServerApis.resetWholeSaleApi,
  takeBackUp: settingsServerApis.takeBackUpApi,
  changeDatabaseLocation: (path: string) => settingsServerApis.changeDatabaseLocation({ path }),
  listBackUps: settingsServerApis.listBackUpsApi,
  restoreBackUp: settingsServerApis.restoreBackUpApi,
  updateServer: settingsServerApis.installUpdateApi,
  isUpdateAvailable: settingsServerApis.isUpdateAvailableApi,
  updateReceiptSequence: settingsServerApis.updateReceiptSequence,

  /** Lists format dates by a pattern that writes years and days with small letters. */
  assingAngularDateFormat(format: string): void {
    rootState.ConfigurationsData!.dateTime.dateAngularformat = format
      .replaceAll('Y', 'y')
      .replaceAll('D', 'd')
  },

  settingsCommonSvcFunc<S extends RootState>(screen: S) {
    return install(screen, {
      /** The ten characters of the GSTIN behind the state code. */
      get panNumber(): string {
        return (rootState.ConfigurationsData?.ownersInfo?.gstin ?? '').slice(2, 12)
      },
    })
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
      else settingsArrived(doc)
    },
  })
}
