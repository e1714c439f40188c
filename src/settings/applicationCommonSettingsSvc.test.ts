import { beforeEach, expect, it, vi } from 'vitest'
import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import type { HttpRequest } from '@/api/http'
import { openPopups } from '@/frame/popups'
import { allCategories } from './categoryCounters'
import { openLocalDatabases } from '@/testing/localDatabases'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { AppSettingDataSvc, startAppSettingDataSvc } from './AppSettingDataSvc'
import type { Rate } from '@/documents/masters'
import { withValue } from './attributeDialog'
import { plainMasterDialog } from './plainMasterDialog'
import { category, tax } from './plainMasters'
import { noPicks, profileDialog } from './profileDialog'
import { slabDialog } from './rateListDialog'

const sent: unknown[] = []
let statusText = 'OK'

vi.mock('@/api/http', () => ({
  request: async (config: HttpRequest) => {
    if (statusText === 'refused') throw { status: 500, data: { error: 'In use' }, config }
    sent.push(JSON.parse(JSON.stringify(config.data)))
    return { status: 200, statusText, config }
  },
}))

const screen = () =>
  install(installCommonToolkit(createScope(rootState)), {
    closeMasterDialog: () => undefined,
    profilePicks: noPicks(),
  })

beforeEach(() => {
  rootState.isKassaroServerAvailable = true
  statusText = 'OK'
  sent.length = openPopups.length = 0
})

it.each([
  ['cgst', false],
  [' gst', false],
  ['gst', true],
  ['gstx', true],
  ['cgst1', true],
])('takes "%s" as a tax name: %s', async (name, isTaken) => {
  const dialog = plainMasterDialog(tax)(screen())
  dialog.form = { name, percent: 9 }
  await dialog.add()
  expect(sent).toEqual(isTaken ? [{ name: name.toUpperCase(), percent: 9 }] : [])
  expect(openPopups).toHaveLength(isTaken ? 0 : 1)
})

it.each([
  [0, true],
  [99.99, true],
  [100, false],
  [12.345, false],
  [undefined, false],
])('accepts a tax of %s percent: %s', (percent, isAccepted) => {
  const dialog = plainMasterDialog(tax)(screen())
  dialog.form = { name: 'VAT', percent }
  expect(dialog.canAdd).toBe(isAccepted)
})

it('reports success only when the server says OK, and keeps the form otherwise', async () => {
  const dialog = plainMasterDialog(tax)(screen())
  for (const [answer, message, name] of [
    ['refused', '', 'VAT'],
    ['Created', '', 'VAT'],
    ['OK', 'Tax successfully added', undefined],
  ] as const) {
    statusText = answer
    dialog.form = { name: 'VAT', percent: 5 }
    await dialog.add()
    expect([dialog.message, dialog.form.name]).toEqual([message, name])
  }
  expect(openPopups.map(({ text }) => text)).toEqual(['In use'])
})

it('adds a master once when Enter is pressed twice', async () => {
  const dialog = plainMasterDialog(tax)(screen())
  dialog.form = { name: 'VAT', percent: 5 }
  await Promise.all([dialog.add(), dialog.add()])
  expect(sent).toHaveLength(1)
})

it('deletes a category only when it has no items, and leaves the stored record alone while one types', async () => {
  const syrups = { _id: 'category_4', id: 4, name: 'Syrups' }
  startAppSettingDataSvc()
  await openLocalDatabases({ maindb: [syrups] })
  const dialog = plainMasterDialog(category)(screen())
  dialog.choice.id = 4
  dialog.chosen!.description = 'Bottles'
  expect(AppSettingDataSvc.getAllCategory()[0]).not.toHaveProperty('description')

  allCategories.categoryList[4]!.itemCount = 3
  await dialog.remove()
  expect(sent).toEqual([])
  expect(dialog.message).toBe(
    "category = 'Syrups' has 3 item, please delete item before deleting the category",
  )
  allCategories.categoryList[4]!.itemCount = 0
  await dialog.remove()
  expect(sent).toMatchObject([syrups])
})

it('sends a slab as it stood when its last row was added', async () => {
  const dialog = slabDialog(screen())
  dialog.form.name = 'Shoes'
  for (const row of [
    { min: 0, max: 1000, percent: 5 },
    { min: 900, max: 10, percent: 12 },
  ]) {
    expect(dialog.canAddRow).toBe(false)
    dialog.form.row = row
    dialog.addRow()
  }
  dialog.form.name = 'Boots'
  await dialog.add()
  expect(sent).toEqual([
    {
      name: 'Shoes',
      taxName: 'GST',
      rates: [
        { min: 0, max: 1000, percent: 5 },
        { min: 900, max: 10, percent: 12 },
      ],
    },
  ])
  expect(dialog.tempSlabData.rates).toEqual([])
})

it('keeps the picks of a profile until it is created', async () => {
  const owner = screen()
  const gst = { id: 1, name: 'GST', percent: 12 } as Rate
  const dialog = profileDialog(owner)
  dialog.form.name = 'Terrace'
  dialog.pick('normalTaxes', gst)
  dialog.pick('normalTaxes', { ...gst, id: 2, percent: 18 })
  dialog.pick('liquorTaxes', gst)
  expect(dialog.refusals).toEqual({ normalTaxes: 'GST is already added ' })
  statusText = 'refused'
  await dialog.add()

  statusText = 'OK'
  const reopened = profileDialog(owner)
  reopened.form.name = 'Garden'
  await reopened.add()
  expect(sent).toEqual([
    { name: 'Garden', slab: 0, normalTaxes: [1], preparedTaxes: [], liquorTaxes: [1], charges: [] },
  ])
  expect(owner.profilePicks).toEqual(noPicks())
})

const red = { name: 'Red' }
const goneBlue = { name: 'Blue', deleted: 1 } as const

it.each([
  ['adds a new value', 'Green', undefined, { 1: red, 2: goneBlue, new0: { name: 'Green' } }],
  ['adds one that differs in its letters', 'red', undefined, { 1: red, 2: goneBlue, new0: { name: 'red' } }],
  ['leaves one that exists', 'Red', undefined, undefined],
  ['revives a removed one under its old id', 'Blue', undefined, { 1: red, 2: { name: 'Blue' } }],
  ['renames', 'Pink', '1', { 1: { name: 'Pink' }, 2: goneBlue }],
  ['revives in place of renaming', 'Blue', '1', { 1: red, 2: { name: 'Blue' } }],
])('attribute values: %s', (_case, name, valueId, expected) => {
  expect(withValue({ 1: red, 2: goneBlue }, name, valueId)).toEqual(expected)
})
