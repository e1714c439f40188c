import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Store } from './store'

export const settingsId = 'kassaroApplicationSettings_'

/** The shop's settings are there from the first start on; a shop without them does not open. */
export const readSettings = async ({ coredb }: { coredb: Store }): Promise<SettingsDocument> =>
  (await coredb.get<SettingsDocument>(settingsId))!

/** For readers without a login. A terminal may have a copy of the password in its own section. */
export const withoutMailboxPassword = (settings: SettingsDocument): SettingsDocument =>
  JSON.parse(JSON.stringify(settings, (field, value) => (field === 'emailPassword' ? '' : value)))
