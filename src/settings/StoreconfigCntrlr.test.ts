/*
 * Drives the store settings controller with navigation and server calls replaced. A save arrives
 * as a function that changes the settings; the mock applies it to `stored`, and `answer` decides
 * how the server replies. Refusals are read from `openPopups`, and successes from
 * `configSaveResultMsg`.
 */
import { effectScope } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { dbManagersAndTimeMachineApis } from './dbManagersAndTimeMachineApis'
import { openPopups } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { defaultSettings } from '@/documents/defaultSettings'
import { settingsDataSvc } from './settingsDataSvc'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { settingsServerApis } from '@/api/settingsServerApis'
import { generalSettings } from './generalSettings'
import { localeSettings } from './localeSettings'
import type { SettingPath } from './settingRows'
import { StoreconfigCntrlr } from './StoreconfigCntrlr'

// Vitest hoists this above the imports, so the controller already gets these functions when it
// loads.
vi.mock('@/frame/navigation/navigation', () => ({
  bringScreens: () => {},
  entryNumber: { value: 0 },
  go: vi.fn(),
  stateParams: () => ({}),
}))

/** What the server has when a save reaches it. */
let stored: SettingsDocument
const sent = vi.fn()
let answer = async (): Promise<unknown> => reply('OK')
// The change is applied before the answer, so `stored` is altered even when the reply is a
// refusal.
vi.spyOn(settingsDataSvc, 'updateSettings').mockImplementation(async (change) => {
  change(stored)
  sent()
  return (await answer()) as never
})
const reset = vi.spyOn(dbManagersAndTimeMachineApis, 'resetDataBaseApi').mockResolvedValue([] as never)
vi.spyOn(settingsServerApis, 'getApplicationSettingsApi').mockResolvedValue({} as SettingsDocument)

const reply = (statusText: string) => ({ status: 200, statusText }) as never
/**
 * No component is mounted, so the effect scope takes ownership of the Vue effects the controller
 * creates.
 */
const enter = () => effectScope().run(() => StoreconfigCntrlr(createScope(rootState)))!
type Scope = ReturnType<typeof enter>
const submitGeneral = (scope: Scope) => scope.updateApplicationSettings(generalSettings(scope))
const submitLocale = (scope: Scope) =>
  scope.updateApplicationSettings(localeSettings(scope.assingAngularDateFormat))

beforeEach(() => {
  // Clears recorded calls but keeps the mocked implementations set up above.
  vi.clearAllMocks()
  openPopups.length = 0
  rootState.isKassaroServerAvailable = true
  rootState.ConfigurationsData = rootState.mergedConfigurationsData = defaultSettings() as SettingsDocument
  // A separate object from the one in `rootState`, so a save does not show there by itself.
  stored = defaultSettings() as SettingsDocument
  answer = async () => reply('OK')
})

it('saves one page’s changes in the settings of that moment, and what is wrong there as not set', async () => {
  const scope = enter()
  scope.changeSetting(['ownersInfo', 'email'], 'nobody')
  scope.changeSetting(['ownersInfo', 'phone'], '0821 1234')
  // Typed values stay in the draft; the live settings are untouched until a save.
  expect(rootState.ConfigurationsData!.ownersInfo.phone).toBe('')

  // Another till saves while one types here.
  stored.ownersInfo.address = 'High Street'
  rootState.ConfigurationsData = JSON.parse(JSON.stringify(stored)) as SettingsDocument
  expect(scope.draft!.ownersInfo).toMatchObject({ address: 'High Street', phone: '0821 1234' })
  // Changed at the server alone. That it survives shows the save does not write back a whole old
  // copy.
  stored.language.value = 'fr'
  await submitGeneral(scope)
  expect(stored).toMatchObject({
    language: { value: 'fr' },
    ownersInfo: { address: 'High Street', phone: '0821 1234', email: undefined, company: undefined },
  })
})

it('drops what was typed when its page is closed', async () => {
  const scope = enter()
  await scope.generalConfModal()
  scope.changeSetting(['ownersInfo', 'company'], 'Typed')
  await scope.closegeneralConfModal()
  await scope.localeConfModal()
  // Saving another page afterwards would reveal a leftover draft, as `company` would then be
  // stored.
  await submitLocale(scope)
  expect(stored.ownersInfo.company).toBe('')
})

it('never shows the last success for a save that was refused', async () => {
  const scope = enter()
  await submitGeneral(scope)
  expect(scope.configSaveResultMsg).toBe('"Successfully Updated Application Settings"')

  answer = () => Promise.reject('Disk is full')
  await submitGeneral(scope)
  expect(scope.configSaveResultMsg).toBe('')
  expect(openPopups.at(-1)).toMatchObject({ title: 'Error', text: 'Disk is full' })

  // A status of 200 is not enough: with a text other than `OK`, the success message stays empty.
  answer = async () => reply('Accepted')
  await submitGeneral(scope)
  expect(scope.configSaveResultMsg).toBe('')
})

/**
 * Fourteen characters, one short of the required fifteen.
 */
const shortGstin = '29ABCDE1234F1Z'

// 100 lies just above the limit of 99.99, while 2.5 lies within 0 to 9 and is refused for not
// being whole.
it.each<[SettingPath, unknown, string]>([
  [['ownersInfo', 'gstin'], shortGstin, 'GSTIN should be exactly 15 letters'],
  [['discount', 'defaultSalesDiscount'], 100, 'Default Sales Discount can be 0 to 99.99 percent'],
  [['numberFormat', 'decimalDigits'], 2.5, 'Digits After Decimal point can be 0 to 9'],
])('refuses %s %s before anything is sent', async (field, value, refusal) => {
  const scope = enter()
  scope.changeSetting(field, value)
  await submitGeneral(scope)
  expect(openPopups.at(-1)?.text).toBe(refusal)
  expect(sent).not.toHaveBeenCalled()
})

it('checks on the locale page its separators, not the GSTIN', async () => {
  // Wrong in the saved settings, not typed here; the locale page must still save.
  rootState.ConfigurationsData!.ownersInfo.gstin = shortGstin
  const scope = enter()
  // Clashes with the thousands separator already set, until that is changed to a point below.
  scope.changeSetting(['decimalPoint', 'value'], ',')
  await submitLocale(scope)
  expect(openPopups.at(-1)?.text).toBe('Thousand Separator and Decimal point cannot be the same')
  scope.changeSetting(['thousandsSeparator', 'value'], '.')
  await submitLocale(scope)
  expect(stored).toMatchObject({ decimalPoint: { value: ',' }, thousandsSeparator: { value: '.' } })
})

// Six questions need a yes. Cancelling the third or the sixth prevents the reset, but cancelling
// the seventh does not.
it.each([
  [3, false],
  [6, false],
  [7, true],
])('factory reset with Cancel on question %i, in Easy Mode: %s', async (cancelledAt, isReset) => {
  rootState.mergedConfigurationsData!.easyProcess.value = true
  // Not awaited yet, because it finishes only after the loop has answered its popups.
  const done = enter().resetDatabase()
  for (let question = 1; question <= cancelledAt; question++) {
    await vi.waitFor(() => expect(openPopups).toHaveLength(1))
    // With `cancelledAt` 3, questions 1 and 2 close with true and question 3 with false.
    openPopups[0]!.close(question < cancelledAt)
  }
  await done
  expect(reset).toHaveBeenCalledTimes(isReset ? 1 : 0)
})
