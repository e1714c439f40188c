import { effectScope } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { dbManagersAndTimeMachineApis } from './dbManagersAndTimeMachineApis'
import { openPopups } from '@/frame/popups'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { defaultSettings } from '@/documents/defaultSettings'
import { settingsDataSvc } from './settingsDataSvc'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { settingsServerApis } from '@/api/settingsServerApis'
import { StoreconfigCntrlr } from './StoreconfigCntrlr'

vi.mock('@/frame/navigation', () => ({
  go: vi.fn(),
  stateParams: () => ({}),
  templateByName: async () => ({}),
}))

const updateSettings = vi.spyOn(settingsDataSvc, 'updateSettings')
const reset = vi.spyOn(dbManagersAndTimeMachineApis, 'resetDataBaseApi').mockResolvedValue([] as never)
vi.spyOn(settingsServerApis, 'getApplicationSettingsApi').mockResolvedValue({} as SettingsDocument)

const reply = (statusText: string) => ({ status: 200, statusText }) as never
const enter = () => effectScope().run(() => StoreconfigCntrlr(createScope(rootState)))!

beforeEach(() => {
  vi.clearAllMocks()
  openPopups.length = 0
  rootState.isKassaroServerAvailable = true
  rootState.ConfigurationsData = rootState.mergedConfigurationsData = defaultSettings() as SettingsDocument
})

it('saves what is wrong on the general page as not set and leaves it on the page', async () => {
  updateSettings.mockResolvedValue(reply('OK'))
  const { ownersInfo } = rootState.ConfigurationsData!
  Object.assign(ownersInfo, { company: '', email: 'nobody', phone: '0821 1234' })
  await enter().updateApplicationSettings()
  const sent = JSON.parse(JSON.stringify(updateSettings.mock.calls[0]![0])) as SettingsDocument
  expect(sent.ownersInfo).not.toHaveProperty('email')
  expect(sent.ownersInfo).not.toHaveProperty('company')
  expect(sent.ownersInfo.phone).toBe('0821 1234')
  expect(ownersInfo.email).toBe('nobody')
})

it('never shows the last success for a save that was refused', async () => {
  const scope = enter()
  updateSettings.mockResolvedValueOnce(reply('OK'))
  await scope.updateApplicationSettings()
  expect(scope.configSaveResultMsg).toBe('"Successfully Updated Application Settings"')

  updateSettings.mockRejectedValueOnce('Disk is full')
  await scope.updateApplicationSettings()
  expect(scope.configSaveResultMsg).toBe('')
  expect(openPopups.at(-1)).toMatchObject({ title: 'Error', text: 'Disk is full' })

  updateSettings.mockResolvedValueOnce(reply('Accepted'))
  await scope.updateApplicationSettings()
  expect(scope.configSaveResultMsg).toBe('')
})

it('refuses a wrong GSTIN before anything is sent', async () => {
  rootState.ConfigurationsData!.ownersInfo.gstin = '29ABCDE1234F1Z'
  await enter().updateApplicationSettings()
  expect(openPopups.at(-1)?.text).toBe('GSTIN should be exactly 15 letters')
  expect(updateSettings).not.toHaveBeenCalled()
})

it.each([
  [3, false],
  [6, false],
  [7, true],
])('factory reset with Cancel on question %i, in Easy Mode: %s', async (cancelledAt, isReset) => {
  rootState.mergedConfigurationsData!.easyProcess.value = true
  const done = enter().resetDatabase()
  for (let question = 1; question <= cancelledAt; question++) {
    await vi.waitFor(() => expect(openPopups).toHaveLength(1))
    openPopups[0]!.close(question < cancelledAt)
  }
  await done
  expect(reset).toHaveBeenCalledTimes(isReset ? 1 : 0)
})
