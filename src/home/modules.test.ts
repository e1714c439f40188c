/*
 * Checks which entries the side menu and the home list offer for a kind of shop and a set of
 * rights. Each test puts both into the shared rootState through logInTo and then reads the lists,
 * which are worked out anew on each call. Other state that a test sets stays for the next one
 * unless the test clears it itself.
 */
import { expect, it, vi } from 'vitest'
import { followShop } from '@/frame/deviceReady'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState } from '@/state/rootState'
import { defaultSettings } from '@/documents/defaultSettings'
import type { UserEntitlements } from '@/documents/entitlements'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { permissionTree } from '../../server/permissions'
import { homeEntries, sideMenuGroups } from './modules'

const allRights = permissionTree('everything')

function logInTo(appType: string, userEntitlements: UserEntitlements | undefined = allRights): void {
  // Lodging counts as a restaurant here without having that app type, which is why its side menu
  // has Restaurant while Sales stays on offer too.
  const restaurant = ['restaurant', 'lodging'].includes(appType)
  Object.assign(rootState, { appType, restaurant, userEntitlements })
}
const labels = () => ({
  menu: sideMenuGroups().flatMap(({ entries }) => entries.map(({ label }) => label)),
  home: homeEntries().map(({ label }) => label),
})

// The labels in the second column must be among those offered, others may stand beside them; those
// in the third may appear in neither list.
it.each([
  [
    'pharmacy',
    { menu: ['Doctors', 'Items', 'Sales'], home: ['Doctors', 'Sales', 'CRM'] },
    ['Restaurant', 'Hotel'],
  ],
  [
    'restaurant',
    { menu: ['Menu Items', 'Combos', 'Take Away'], home: ['Restaurant', 'TakeAway'] },
    ['Sales', 'Doctors'],
  ],
  ['lodging', { menu: ['Restaurant', 'Hotel', 'Take Away', 'Sales'], home: ['Items', 'Sales'] }, ['Doctors']],
  ['petrolbunk', { menu: ['Sales'], home: ['Sales'] }, ['Restaurant', 'Hotel', 'Doctors']],
])('offers what a %s has', (appType, offered, missing) => {
  logInTo(appType)
  const { menu, home } = labels()
  expect(menu).toEqual(expect.arrayContaining(offered.menu))
  expect(home).toEqual(expect.arrayContaining(offered.home))
  for (const label of missing) expect([...menu, ...home]).not.toContain(label)
})

it('leads a salon that has no chair yet to its calendar', () => {
  logInTo('retail')
  expect(labels().menu).not.toContain('Appointments')
  const { enableSMS } = defaultSettings()
  // These settings hold nothing but enableSMS, with an empty appointmentSMS, and that is enough to
  // bring the entry.
  rootState.ConfigurationsData = { enableSMS: { ...enableSMS, appointmentSMS: '' } } as SettingsDocument
  expect(labels().menu).toContain('Appointments')
  rootState.ConfigurationsData = undefined
})

it('shows a crm shop its own fourteen entries', () => {
  logInTo('crm')
  expect(labels().menu).toHaveLength(14)
  expect(labels().home).toEqual(labels().menu)
})

it('offers no module without a right to see it', () => {
  // Doctors has no right of its own in the table, so it shows beside the one module that was
  // granted.
  logInTo('pharmacy', { sales: { desc: '', allowAll: false, allowNone: false, viewOnMenu: true } })
  expect(labels().home).toEqual(['Doctors', 'Sales'])
  logInTo('retail', {})
  expect(labels()).toEqual({ menu: [], home: [] })
  logInTo('retail', permissionTree({ customers: ['view'] }))
  expect(labels().home).toEqual(['Customers'])
  // The CRM row names no right either: whether its screen may be opened decides, and viewing
  // customers is not enough for that.
  logInTo('retail', permissionTree({ customers: ['update'] }))
  expect(labels().home).toEqual(['Customers', 'CRM'])
})

it.each(['orderCounter', 'paymentCounter', 'tableReservations', 'hotel'])(
  'leads somebody with the right "%s" alone to their screen',
  (module) => {
    logInTo('lodging', { [module]: { desc: '', allowAll: true, allowNone: false, viewOnMenu: true } })
    // None of these four has a row on the home list, so the home screen falls back on the side
    // menu and both show the same single entry.
    expect(labels().home).toEqual(labels().menu)
    expect(labels().menu).toHaveLength(1)
  },
)

it.each([
  ['cellular', true, ['iotHome', 'iotReports']],
  ['wifi', true, []],
  ['cellular', false, []],
])('offers what can be seen from afar: %s, with a broker %s', (network, hasBroker, offered) => {
  const broker = { endpoint: 'broker', accessKey: '', secretKey: '' }
  APPCONFIG.deviceConnectOptions = hasBroker ? broker : undefined
  vi.stubGlobal('phoneShell', { connectionType: () => network })
  rootState.bDeviceReadyFired = true
  logInTo('retail', { reports: { desc: '', allowAll: false, allowNone: false, viewOnMenu: true } })
  followShop('192.0.2.20')
  // Both remote entries hang on the right to reports, the only one given, so the other dashboard
  // rows stay away. Their labels are their keys.
  expect(labels().menu).toEqual(['Reports', ...offered])
})
