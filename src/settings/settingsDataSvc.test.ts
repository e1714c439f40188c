/*
 * Checks how stored settings reach `rootState` and how saves follow one another. Shops are opened
 * through local databases holding a `coredb` document, while the settings server is replaced by
 * the variable `onServer`. The service is started anew before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState } from '@/state/rootState'
import { openLocalDatabases } from '@/testing/localDatabases'
import { defaultSettings } from '@/documents/defaultSettings'
import { settingsDataSvc, startSettingsDataSvc } from './settingsDataSvc'
import type { SettingsDocument } from '@/documents/settingsDocument'

/**
 * Has to be set before a test saves anything, since the mocked read copies it.
 */
let onServer: SettingsDocument
const requests: string[] = []

vi.mock('@/api/settingsServerApis', () => ({
  settingsServerApis: {
    // Hands out a copy, as a real server would. With the object itself, overlapping saves would
    // all edit the same settings and a lost change would go unnoticed.
    getApplicationSettingsApi: async () => JSON.parse(JSON.stringify(onServer)) as SettingsDocument,
    updateApplicationSettingsApi: async (settings: SettingsDocument) => {
      requests.push(settings.ownersInfo.company)
      onServer = settings
    },
  },
}))

const stored = (changes: Partial<SettingsDocument> = {}) => ({ ...defaultSettings(), ...changes })
const openShop = (changes?: Partial<SettingsDocument>) => openLocalDatabases({ coredb: [stored(changes)] })
beforeEach(() => {
  requests.length = 0
  // Keeps the terminal named in one test from applying to the next.
  APPCONFIG.terminalAppName = undefined
  startSettingsDataSvc()
})

it('puts whole sections of a named terminal in place of the shop’s, but never its currency symbol', async () => {
  APPCONFIG.terminalAppName = 'Counter 2'
  const own = { easyProcess: {}, currencySymbol: { value: '$ ' } } as Partial<SettingsDocument>
  await openShop({ easyProcess: { value: true }, terminals: { 'Counter 2': own } })
  const { ConfigurationsData, mergedConfigurationsData, currency_sym } = rootState
  expect(mergedConfigurationsData).toMatchObject({ ...own, language: { value: 'en' } })
  // `toMatchObject` would also accept a leftover `value` here, so this checks that the section was
  // replaced and not merged.
  expect(mergedConfigurationsData!.easyProcess).toEqual({})
  expect(ConfigurationsData!.easyProcess).toEqual({ value: true })
  expect(currency_sym).toBe('Rs ')
})

it('shows a shop as its server described it until its own settings are there', async () => {
  await openShop({ currencySymbol: { desc: '', value: '$ ' } })
  expect(rootState.currency_sym).toBe('$ ')
  // Without a terminal name there is nothing to replace, and both fields hold the same object.
  expect(rootState.mergedConfigurationsData).toBe(rootState.ConfigurationsData)

  await openLocalDatabases()
  expect(rootState.currency_sym).toBe('Rs ')
})

it('takes a section that an older server does not have from a new shop', async () => {
  // Covers both ways a section can be lacking: one is left out altogether, the other is null.
  const { creditPaymentDefaultValue, ...older } = stored()
  await openLocalDatabases({ coredb: [{ ...older, enableSMS: null }] })
  expect(rootState.mergedConfigurationsData).toMatchObject({
    creditPaymentDefaultValue,
    enableSMS: defaultSettings().enableSMS,
  })
})

it('makes each change in what the server has by then, one after the other', async () => {
  onServer = stored() as SettingsDocument
  const change = (edit: (settings: SettingsDocument) => void) => settingsDataSvc.updateSettings(edit)
  await Promise.all([
    change(({ ownersInfo }) => (ownersInfo.company = 'First')),
    change(({ language }) => (language.value = 'fr')),
    change(({ ownersInfo }) => (ownersInfo.company += ' and second')),
  ])
  // The second save only changes the language but already carries 'First', and the third appends
  // to it. Had all three read at once, each would have started from the original company name.
  expect(requests).toEqual(['First', 'First', 'First and second'])
  expect(onServer.language.value).toBe('fr')
})
