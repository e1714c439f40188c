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

const client = restClient('error', {
  getApplicationSettingsApi: endpoint<void, SettingsDocument>(
    'GET',
    'applicationSettings/getApplicationSettings',
  ),
  updateApplicationSettingsApi: endpointWithReply<SettingsDocument>(
    'PUT',
    'applicationSettings/updateApplicationSettings',
  ),
  updateReceiptSequence: endpointWithReply('POST', 'applicationSettings/updateReceiptSequence'),
  changeDatabaseLocation: endpointWithReply<{ path: string }>(
    'POST',
    'backUpAndRestore/changeDatabaseLocation',
  ),
  takeBackUpApi: endpointWithReply<BackupRequest, { message?: string } | undefined>(
    'POST',
    'backUpAndRestore/takeBackUp',
  ),
  listBackUpsApi: endpoint<void, string[]>('GET', 'backUpAndRestore/listBackUps'),
  restoreBackUpApi: endpointWithReply<RestoreRequest, { message?: string } | undefined>(
    'POST',
    'backUpAndRestore/restoreBackUp',
  ),
  installUpdateApi: endpointWithReply('GET', 'kassaroUpdate/installUpdate'),
  isUpdateAvailableApi: endpointWithReply('GET', 'kassaroUpdate/isUpdateAvailable'),
  BackupDBApi: endpoint<void, string>('GET', 'config/BackupDBRestApi'),
  resetWholeSaleApi: endpointWithReply('GET', 'sales/deleteWholeSaleRestApi'),
})

export const settingsServerApis = {
  ...client,
  BackupDBApi: async () => `Location  Configuration Added${await client.BackupDBApi()}`,
}
