import { beforeEach, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState } from '@/state/rootState'
import { openLocalDatabases } from '@/testing/localDatabases'
import { defaultSettings } from '@/documents/defaultSettings'
import { settingsDataSvc, startSettingsDataSvc } from './settingsDataSvc'
import type { SettingsDocument } from '@/documents/settingsDocument'

const requests: { company: string; answer: (reply: unknown) => void }[] = []

vi.mock('@/api/settingsServerApis', () => ({
  settingsServerApis: {
    updateApplicationSettingsApi: ({ ownersInfo }: SettingsDocument) =>
      new Promise((answer) => requests.push({ company: ownersInfo.company, answer })),
  },
}))

const stored = (changes: Partial<SettingsDocument> = {}) => ({ ...defaultSettings(), ...changes })
const openShop = (changes?: Partial<SettingsDocument>) => openLocalDatabases({ coredb: [stored(changes)] })
const edit = (company: string) => {
  rootState.ConfigurationsData!.ownersInfo.company = company
  return settingsDataSvc.updateSettings(rootState.ConfigurationsData!)
}

beforeEach(() => {
  requests.length = 0
  APPCONFIG.terminalAppName = undefined
  startSettingsDataSvc()
})

it('puts whole sections of a named terminal in place of the shop’s, but never its currency symbol', async () => {
  APPCONFIG.terminalAppName = 'Counter 2'
  const own = { easyProcess: {}, currencySymbol: { value: '$ ' } } as Partial<SettingsDocument>
  await openShop({ easyProcess: { value: true }, terminals: { 'Counter 2': own } })
  const { ConfigurationsData, mergedConfigurationsData, currency_sym } = rootState
  expect(mergedConfigurationsData).toMatchObject({ ...own, language: { value: 'en' } })
  expect(mergedConfigurationsData!.easyProcess).toEqual({})
  expect(ConfigurationsData!.easyProcess).toEqual({ value: true })
  expect(currency_sym).toBe('Rs ')
})

it('shows a shop as its server described it and refuses to save until its own settings are there', async () => {
  await openShop({ currencySymbol: { desc: '', value: '$ ' } })
  expect(rootState.currency_sym).toBe('$ ')
  expect(rootState.mergedConfigurationsData).toBe(rootState.ConfigurationsData)

  await openLocalDatabases()
  expect(rootState.currency_sym).toBe('Rs ')
  await expect(edit('Other shop')).rejects.toThrow('still loading')
  expect(requests).toEqual([])
})

it('sends quick saves one after the other, and no revision from between takes the later one back', async () => {
  await openShop()
  const [first, second] = [edit('First'), edit('Second')]
  await vi.waitFor(() => expect(requests).toHaveLength(1))

  const coredb = kassaroPouchSvc.getThisLocalPouchDB('coredb')!
  const { _id, _rev } = (await coredb.get<{ _id: string; _rev: string }>('kassaroApplicationSettings_'))!
  const changed = vi.fn()
  settingsDataSvc.registerForSettingsChange('test', changed)
  await coredb.write([
    {
      ...stored({ ownersInfo: { ...defaultSettings().ownersInfo, company: 'First' } }),
      _id,
      _rev,
    },
  ])
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(changed).not.toHaveBeenCalled()

  requests[0]!.answer('stored')
  expect(await first).toBe('stored')
  await vi.waitFor(() => expect(requests).toHaveLength(2))
  expect(requests[1]!.company).toBe('Second')
  requests[1]!.answer('stored too')
  expect(await second).toBe('stored too')
  await vi.waitFor(() => expect(changed).toHaveBeenCalledTimes(1))
})
