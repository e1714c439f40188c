/*
 * Tests the dialogs for masters, slabs, profiles and attribute values against a mocked request
 * function. A typical test builds a fresh screen, fills the form of a dialog, calls its methods
 * and compares what landed in sent and openPopups. The variable statusText steers the server:
 * 'refused' makes the request throw, and another value is handed back as the status text. All
 * three are shared by the tests and reset before each one. Tests that need stored masters start
 * AppSettingDataSvc first and open the local databases after it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { installCommonToolkit } from '@/frame/commonToolkit'
import type { HttpRequest } from '@/api/http'
import { openPopups } from '@/frame/dialogs/popups'
import { allCategories } from './categoryCounters'
import { openLocalDatabases } from '@/testing/localDatabases'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { AppSettingDataSvc, startAppSettingDataSvc } from './AppSettingDataSvc'
import type { Rate } from '@/documents/masters'
import { withValue } from './attributeDialog'
import { plainMasterDialog } from './plainMasterDialog'
import { category, tax, unit } from './plainMasters'
import { noPicks, profileDialog } from './profileDialog'
import { slabDialog } from './rateListDialog'

/**
 * Bodies of the requests that were not refused, in the order they came. A refused one throws
 * before it is recorded.
 */
const sent: unknown[] = []
let statusText = 'OK'

// Vitest lifts this call above the imports. That works because sent and statusText are touched
// only when request is called, long after they have been initialised.
vi.mock('@/api/http', () => ({
  request: async (config: HttpRequest) => {
    if (statusText === 'refused') throw { status: 500, data: { error: 'In use' }, config }
    // The round trip through JSON makes a copy, so a form emptied later does not change the
    // record, and it drops undefined fields as a real request body would. The request_id is taken
    // out because the tests cannot foresee it.
    const { request_id, ...record } = JSON.parse(JSON.stringify(config.data))
    expect(request_id).toBeTruthy()
    sent.push(record)
    return { status: 200, statusText, config }
  },
}))

/**
 * The least an owner of dialogs needs. The picks are made anew for each screen, so none leak from
 * one test into the next.
 */
const screen = () =>
  install(installCommonToolkit(createScope(rootState)), {
    closeMasterDialog: () => undefined,
    profilePicks: noPicks(),
  })

beforeEach(() => {
  rootState.isKassaroServerAvailable = true
  statusText = 'OK'
  // Emptied in place: the dialogs push into the same openPopups array that is imported here.
  sent.length = openPopups.length = 0
})

// Here isTaken means accepted, not already in use. Exactly 'cgst' is turned down with one popup,
// while 'gstx' and 'cgst1' pass, and ' gst ' is sent trimmed and in capitals as 'GST'.
it.each([
  ['cgst', false],
  [' gst ', true],
  ['gstx', true],
  ['cgst1', true],
])('takes "%s" as a tax name: %s', async (name, isTaken) => {
  const dialog = plainMasterDialog(tax)(screen())
  dialog.form = { name, percent: 9 }
  await dialog.add()
  expect(sent).toEqual(isTaken ? [{ name: name.trim().toUpperCase(), percent: 9 }] : [])
  expect(openPopups).toHaveLength(isTaken ? 0 : 1)
})

it.each([true, false])(
  'asks whether a tax called "GST 18" is meant, and takes the answer: %s',
  async (isMeant) => {
    const dialog = plainMasterDialog(tax)(screen())
    dialog.form = { name: 'gst 18', percent: 18 }
    // Not awaited yet, since add() waits for the answer to its question and would never finish
    // here. The question must be up as soon as the call returns, because the next line reads it at
    // once.
    const added = dialog.add()
    expect(openPopups[0]!.text).toContain('Do you mean GST?')
    openPopups[0]!.close(isMeant)
    await added
    expect(sent).toEqual(isMeant ? [{ name: 'GST 18', percent: 18 }] : [])
    // A yes sends the tax and empties the form. A no keeps the name for correction, already turned
    // into capitals.
    expect(dialog.form.name).toBe(isMeant ? undefined : 'GST 18')
  },
)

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
  // One dialog goes through all three answers in turn. 'Created' does not throw but is not 'OK'
  // either, so it brings neither message nor popup and the form stays. The single popup at the end
  // comes from the refusal.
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
  // The second call starts while the first is still under way, so it has to be turned away by the
  // dialog itself; the server mock would accept both.
  await Promise.all([dialog.add(), dialog.add()])
  expect(sent).toHaveLength(1)
})

it('takes no blank name and none that exists; only taxes share theirs, each with its own percent', async () => {
  startAppSettingDataSvc()
  await openLocalDatabases({
    maindb: [
      { _id: 'unit_1', id: 1, name: 'pcs' },
      { _id: 'tax_1', id: 1, name: 'GST', percent: 12 },
    ],
  })
  const units = plainMasterDialog(unit)(screen())
  units.form = { name: '  ' }
  expect(units.canAdd).toBe(false)
  // The blanks are cut before the comparison, so this clashes with the stored 'pcs'.
  units.form = { name: ' pcs ' }
  await units.add()
  const taxes = plainMasterDialog(tax)(screen())
  // GST at 12 percent matches the stored tax in name and percent and is turned down. GST at 18
  // differs in percent and is the one record sent.
  for (const percent of [12, 18]) {
    taxes.form = { name: 'gst', percent }
    await taxes.add()
  }
  expect(openPopups.map(({ text }) => text)).toEqual(['pcs already exist', 'GST already exist'])
  expect(sent).toEqual([{ name: 'GST', percent: 18 }])
})

it('offers masters in order, and chooses none after a deletion', async () => {
  startAppSettingDataSvc()
  await openLocalDatabases({
    maindb: [
      { _id: 'tax_1', id: 1, name: 'VAT', percent: 4 },
      { _id: 'tax_2', id: 2, name: 'GST', percent: 18 },
      { _id: 'tax_3', id: 3, name: 'GST', percent: 5 },
    ],
  })
  const dialog = plainMasterDialog(tax)(screen())
  // Sorted by name and then by percent as a number, so 5 comes before 18. The next line makes sure
  // that the sorting left the service's own list in its order.
  expect(dialog.choices.map(dialog.choiceText)).toEqual(['GST 5%', 'GST 18%', 'VAT 4%'])
  expect(AppSettingDataSvc.getAllTaxes().map(({ id }) => id)).toEqual([1, 2, 3])
  dialog.choice.id = 2
  // Takes out the tax with id 2, the chosen one. The choice must become empty and not slip to the
  // neighbour that moves into its position.
  AppSettingDataSvc.getAllTaxes().splice(1, 1)
  expect([dialog.choice.id, dialog.chosen]).toEqual([undefined, undefined])
})

it('deletes a category only when it has no items, and leaves the stored record alone while one types', async () => {
  const syrups = { _id: 'category_4', id: 4, name: 'Syrups' }
  startAppSettingDataSvc()
  await openLocalDatabases({ maindb: [syrups] })
  const dialog = plainMasterDialog(category)(screen())
  dialog.choice.id = 4
  // The chosen master is a copy, so typing into it must not reach the stored record before it is
  // saved.
  dialog.chosen!.description = 'Bottles'
  expect(AppSettingDataSvc.getAllCategory()[0]).not.toHaveProperty('description')

  // The count is set directly in the shared counters, which spares the test loading three items.
  // The entry for id 4 exists because the category has arrived from the database.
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
    // Nothing can be added before a row is typed, and that holds again right after the first row
    // has gone in.
    expect(dialog.canAddRow).toBe(false)
    dialog.form.row = row
    dialog.addRow()
  }
  // The new name comes after the last row was added, so the slab is still sent as 'Shoes'. The
  // half-typed row blocks add() until it is emptied.
  dialog.form.name = 'Boots'
  dialog.form.row = { min: 0 }
  await dialog.add()
  expect(sent).toEqual([])
  dialog.form.row = {}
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

  dialog.form = { name: 'Hats', taxName: 'GST', row: { min: 0, max: 9, percent: 5 } }
  dialog.addRow()
  // This row is complete but addRow() is not called for it; add() takes it along, which makes two
  // rates.
  dialog.form.row = { min: 10, max: 99, percent: 12 }
  await dialog.add()
  expect(sent[1]).toMatchObject({ name: 'Hats', rates: [{ min: 0 }, { min: 10 }] })
})

it('saves no slab with an emptied figure, and none on top of another till’s', async () => {
  startAppSettingDataSvc()
  const row = { min: 0, max: 1000, percent: 5 }
  const shoes = { _id: 'slab_1', _rev: '1-a', id: 1, name: 'Shoes', taxName: 'GST', rates: [row] }
  await openLocalDatabases({ maindb: [shoes] })
  const slabs = AppSettingDataSvc.getAllSlabs()
  const dialog = slabDialog(screen())
  dialog.enableEdit(slabs[0]!)
  // Looked up anew at each use, because the dialog may replace tempData when it reloads the slab.
  const edited = () => dialog.tempData!.rates[0]!
  // An emptied number field gives an empty string, which the type does not allow, hence the cast.
  edited().max = '' as never
  expect(dialog.canSave).toBe(false)
  edited().max = 900

  const changed = { ...slabs[0]!, _rev: '2-b', rates: [{ ...row, percent: 12 }] }
  // A newer revision arrives during an edit. The typed 900 stays in view until save() notices the
  // other revision, sends nothing and shows the stored figures, 1000 and 12.
  slabs[0] = changed
  expect(edited()).toMatchObject({ max: 900, percent: 5 })
  await dialog.save()
  expect(sent).toEqual([])
  expect(edited()).toMatchObject({ max: 1000, percent: 12 })

  slabs[0] = { ...changed, _rev: '3-c', rates: [{ ...row, percent: 18 }] }
  // With no edit pending, the next revision shows at once, without a save.
  expect(edited().percent).toBe(18)
})

it('keeps the picks of a profile until it is created', async () => {
  const owner = screen()
  const gst = { id: 1, name: 'GST', percent: 12 } as Rate
  const dialog = profileDialog(owner)
  dialog.form.name = 'Terrace'
  dialog.pick('normalTaxes', gst)
  // Refused for its name although id and percent differ. The same tax goes into liquorTaxes on the
  // next line, since a list is checked against its own picks alone.
  dialog.pick('normalTaxes', { ...gst, id: 2, percent: 18 })
  dialog.pick('liquorTaxes', gst)
  expect(dialog.refusals).toEqual({ normalTaxes: 'GST is already added ' })
  statusText = 'refused'
  await dialog.add()

  statusText = 'OK'
  // A second dialog on the same owner finds the picks left by the refused one, while its name
  // starts afresh. They are sent as ids and cleared once the profile is created.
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

// Names are compared letter for letter, so 'red' is new beside 'Red'. In the last case value 1 was
// to become 'Blue', but the removed 'Blue' comes back under id 2 and value 1 keeps its name.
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
