import { defaultSettings } from '@/documents/defaultSettings'
import { hasRight, type Right } from '@/documents/entitlements'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { isDeepStrictEqual } from 'node:util'
import { newSale } from '../carts/openSale'
import { beginBill } from '../carts/saleState'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings, saveSettings, stateOfGstin } from '../settings'
import type { Session } from '../sessions'
import type { Handlers } from './request'
import { checkRight } from './rights'

const isSection = (value: unknown) => typeof value === 'object' && value !== null

/** A client that misses a section of the settings, or finds something else in its place, lets nobody in. */
function checkWhole(stored: SettingsDocument, sent: SettingsDocument): void {
  const names = Object.keys(defaultSettings()) as (keyof SettingsDocument)[]
  const sections = names.filter((name) => isSection(stored[name]))
  // A terminal's own sections stand in place of the shop's.
  for (const settings of [sent, ...Object.values(sent.terminals ?? {}).map((own) => ({ ...sent, ...own }))]) {
    const missing = sections.find((name) => !isSection(settings[name]))
    if (missing) throw new Refusal(`The settings are incomplete: "${missing}" is missing`)
    if (typeof settings.currencySymbol.value !== 'string') throw new Refusal('The currency symbol is missing')
  }
}

/** The sections that are changed. A new terminal without settings of its own changes nothing. */
function changedSections(stored: SettingsDocument, sent: SettingsDocument): string[] {
  const known = Object.keys(stored.terminals ?? {})
  const terminals = Object.entries(sent.terminals ?? {}).filter(
    ([name, own]) => known.includes(name) || Object.keys(own ?? {}).length,
  )
  const before: Record<string, unknown> = { ...stored, terminals: stored.terminals ?? {} }
  const after: Record<string, unknown> = {
    ...sent,
    _rev: stored._rev,
    terminals: Object.fromEntries(terminals),
  }
  return Object.keys({ ...before, ...after }).filter((name) => !isDeepStrictEqual(before[name], after[name]))
}

/** The settings of items have a page in the item management. */
const rightsFor = (section: string): Right[] =>
  section === 'itemSettings' ? ['applicationSettings.*', 'itemManagement'] : ['applicationSettings.*']

/**
 * Whoever may set nothing still registers the terminal in front of them. It has one name: a new one takes the place of the
 * one that was given from here before, unless somebody has set something for that.
 */
function registerTerminal(session: Session, stored: SettingsDocument, sent: SettingsDocument): void {
  const [name, ...more] = Object.keys(sent.terminals ?? {}).filter(
    (name) => !Object.hasOwn(stored.terminals ?? {}, name),
  )
  if (more.length) throw new Refusal('Only one terminal can be registered at a time', 403)
  if (!name) return
  const { terminal } = session
  if (terminal && !Object.keys(sent.terminals[terminal] ?? {}).length) delete sent.terminals[terminal]
  session.terminal = name
}

/** No page asks for the shop's state, and the taxes of purchases depend on it. A terminal may have a GSTIN of its own. */
async function followGstin(shop: Shop, settings: SettingsDocument): Promise<void> {
  for (const own of [settings, ...Object.values(settings.terminals ?? {})]) {
    const state = await stateOfGstin(shop, own?.ownersInfo?.gstin)
    if (state) Object.assign(own.ownersInfo!, { state })
  }
}

/** Tills that wait for their next customer have begun a bill already: it follows the discount that everybody gets. */
function followDiscount({ sessions }: Shop, before: SettingsDocument, now: SettingsDocument): void {
  for (const { user, sale } of sessions.all) {
    if (!user || !sale || sale.lines.length || sale.edited) continue
    const given = (settings: SettingsDocument) => beginBill(newSale(user), settings).spotDiscount
    if (sale.spotDiscount === given(before)) sale.spotDiscount = given(now)
  }
}

export const applicationSettings: Handlers = {
  'applicationSettings/getApplicationSettings': ({ shop }) => readSettings(shop),

  async 'applicationSettings/updateApplicationSettings'({ shop, session, user, params }) {
    const sent = params as SettingsDocument
    const stored = await readSettings(shop)
    checkWhole(stored, sent)
    for (const section of changedSections(stored, sent)) checkRight(user, rightsFor(section))
    if (!hasRight(user.rights, 'applicationSettings.*')) registerTerminal(session, stored, sent)
    await followGstin(shop, sent)
    saveSettings(shop, sent)
    shop.afterwards(() => followDiscount(shop, stored, sent))
    return { message: 'Settings saved' }
  },

  // Receipt numbers follow the sales; there is no sequence of its own to bring up to date.
  'applicationSettings/updateReceiptSequence': () => ({ message: 'Receipt numbers are up to date' }),
}
