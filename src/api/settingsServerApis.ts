import { endpoint, endpointWithReply, restClient } from './restClient'
import type { SettingsDocument } from '@/documents/settingsDocument'

export interface BackupRequest {
  reason: 'casual'
  backUpLocation: string
}

export interface RestoreRequest {
  reason: 'casual'
  /** One of the listed backups. */
  restoreLocation: string
}

const withErrorOfServer = { rejectsWith: 'error' } as const

const client = restClient({
  getApplicationSettingsApi: endpoint<void, SettingsDocument>(
    'GET',
    'applicationSettings/getApplicationSettings',
    withErrorOfServer,
  ),
  updateApplicationSettingsApi: endpointWithReply<SettingsDocument>(
    'PUT',
    'applicationSettings/updateApplicationSettings',
    withErrorOfServer,
  ),
  updateReceiptSequence: endpointWithReply(
    'POST',
    'applicationSettings/updateReceiptSequence',
    withErrorOfServer,
  ),
  changeDatabaseLocation: endpointWithReply<{ path: string }>(
    'POST',
    'backUpAndRestore/changeDatabaseLocation',
    withErrorOfServer,
  ),
  takeBackUpApi: endpointWithReply<BackupRequest>('POST', 'backUpAndRestore/takeBackUp', withErrorOfServer),
  listBackUpsApi: endpoint<void, string[]>('GET', 'backUpAndRestore/listBackUps', withErrorOfServer),
  restoreBackUpApi: endpointWithReply<RestoreRequest>(
    'POST',
    'backUpAndRestore/restoreBackUp',
    withErrorOfServer,
  ),
  installUpdateApi: endpointWithReply('GET', 'kassaroUpdate/installUpdate', withErrorOfServer),
  isUpdateAvailableApi: endpointWithReply('GET', 'kassaroUpdate/isUpdateAvailable', withErrorOfServer),
  BackupDBApi: endpoint<void, string>('GET', 'config/BackupDBRestApi', withErrorOfServer),
  resetWholeSaleApi: endpointWithReply('GET', 'sales/deleteWholeSaleRestApi', withErrorOfServer),
})

export const settingsServerApis = {
  ...client,
  BackupDBApi: async () => `Location  Configuration Added${await client.BackupDBApi()}`,
}
