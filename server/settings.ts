import { isOn, type SettingsDocument } from '@/documents/settingsDocument'
import type { ShopData } from './storage/storage'

export const settingsId = 'kassaroApplicationSettings_'

/** The shop's settings are there from the first start on; a shop without them does not open. */
export const readSettings = async ({ coredb }: Pick<ShopData, 'coredb'>): Promise<SettingsDocument> =>
  (await coredb.get<SettingsDocument>(settingsId))!

/** The first two digits of a GSTIN name a state. */
export async function stateOfGstin({ coredb }: Pick<ShopData, 'coredb'>, gstin?: string) {
  const codes = await coredb.get<Record<number, { state_name: string } | undefined>>('stateCodes')
  return codes?.[parseInt(String(gstin).slice(0, 2))]?.state_name
}

/** Otherwise goods cost what the latest ones did. */
export const wantsAverageCosts = ({ receivingCalculateAveragePrice }: SettingsDocument): boolean =>
  isOn(receivingCalculateAveragePrice?.value ?? true)

/**
 * Every device has a copy of the settings, so the mailbox's password is kept apart; a terminal may have brought one in
 * a section of its own. An empty one leaves the known one as it is.
 */
export function saveSettings({ coredb, registers }: ShopData, settings: SettingsDocument): void {
  const { emailPassword } = settings.ownersInfo
  if (emailPassword) registers.mailboxPassword = emailPassword
  const isSecret = (field: string) => field === 'emailPassword'
  const open = JSON.parse(JSON.stringify(settings, (field, value) => (isSecret(field) ? '' : value)))
  coredb.save({ ...open, _id: settingsId })
}
