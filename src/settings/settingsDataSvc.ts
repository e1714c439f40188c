import { pouchChangesEventHelper } from '@/connection/pouchChangesEventHelper'
import { rootState } from '@/state/rootState'
import type { SettingsDocument } from './settingsDocument'

let isStarted = false

export function startSettingsDataSvc(): void {
  if (isStarted) return
  isStarted = true
  pouchChangesEventHelper.listenToPouchDbChangesEvents({
    dbSufix: 'coredb',
    doc_ids: ['kassaroApplicationSettings_'],
    forgetDocuments: () => undefined,
    handlePouchChangesEvent: ({ doc }) => {
      const settings = doc as unknown as SettingsDocument
      rootState.ConfigurationsData = rootState.mergedConfigurationsData = settings
      rootState.currency_sym = settings.currencySymbol.value
    },
  })
}
