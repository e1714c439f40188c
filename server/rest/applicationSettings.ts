import type { SettingsDocument } from '@/documents/settingsDocument'
import { isDeepStrictEqual } from 'node:util'
import { Refusal } from '../failures'
import { readSettings, settingsId } from '../settings'
import type { Handlers } from './request'
import { checkRight } from './rights'

/** Whether nothing but terminals without settings of their own came in addition. */
function onlyAddsTerminals(stored: SettingsDocument, sent: SettingsDocument): boolean {
  const known = Object.keys(stored.terminals ?? {})
  const terminals = Object.entries(sent.terminals ?? {}).filter(
    ([name, own]) => known.includes(name) || Object.keys(own as object).length,
  )
  const without = { ...sent, _rev: stored._rev, terminals: Object.fromEntries(terminals) }
  return isDeepStrictEqual(without, { ...stored, terminals: stored.terminals ?? {} })
}

export const applicationSettings: Handlers = {
  'applicationSettings/getApplicationSettings': ({ shop }) => readSettings(shop),

  async 'applicationSettings/updateApplicationSettings'({ shop, user, params }) {
    const sent = params as SettingsDocument
    // No client starts without this section, so half a document would lock everybody out.
    if (!sent.currencySymbol) throw new Refusal('The settings are incomplete')
    if (!onlyAddsTerminals(await readSettings(shop), sent)) {
      checkRight(user, ['applicationSettings', 'itemManagement'])
    }
    await shop.coredb.save({ ...sent, _id: settingsId })
    return { message: 'Settings saved' }
  },

  // Receipt numbers follow the sales; there is no sequence of its own to bring up to date.
  'applicationSettings/updateReceiptSequence': () => ({ message: 'Receipt numbers are up to date' }),
}
