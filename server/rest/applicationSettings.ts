import { Refusal } from '../failures'
import { readSettings, settingsId } from '../settings'
import type { Handlers } from './request'

export const applicationSettings: Handlers = {
  'applicationSettings/getApplicationSettings': ({ shop }) => readSettings(shop),

  async 'applicationSettings/updateApplicationSettings'({ shop, params }) {
    // No client starts without this section, so half a document would lock everybody out.
    if (!(params as { currencySymbol?: unknown }).currencySymbol)
      throw new Refusal('The settings are incomplete')
    await shop.coredb.save({ ...(params as object), _id: settingsId })
    return { message: 'Settings saved' }
  },

  // Receipt numbers follow the sales; there is no sequence of its own to bring up to date.
  'applicationSettings/updateReceiptSequence': () => ({ message: 'Receipt numbers are up to date' }),
}
