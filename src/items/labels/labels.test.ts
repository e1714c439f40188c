/*
 * Checks the codes, texts and printing of labels. The code functions are tried with plain values;
 * the printing tests install labels on a makeshift screen that keeps the scope of each dialog it
 * is told to open. What would be printed is then read back from the address of the label page.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Batch } from '@/documents/item'
import { defaultSettings } from '@/documents/defaultSettings'
import { noBatch } from '@/documents/stock'
import { openPopups } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import type { ItemRecord } from '../itemRecords'
import type { ItemScreen } from '../itemScreen'
import { itemDataSvc } from '../itemDataSvc'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { codeToPrint, getEAN8Checksum, internalCode } from './labelCodes'
import { labelOf } from './labelRecord'
import { labels, type LabelListScope } from './labels'

// Weighted 3, 1, 3 and so on, the digits give 3+2+9+4+15+6+21 = 60, which needs 0 to reach a
// multiple of ten.
it('knows the check digit of an EAN-8 code', () => expect(getEAN8Checksum('1234567')).toBe(0))

// 12345678 has eight digits but the wrong check digit, so it is filled up to 13. Fourteen digits
// fit no format, and letters are no number; both give an empty text.
it.each([
  ['12345670', '12345670'],
  ['12345678', '0000012345678'],
  ['12345', '0012345'],
  ['8901234505123', '8901234505123'],
  ['89012345051234', ''],
  ['12ab', ''],
])('prints the number %s as %s', (code, printed) => expect(codeToPrint(code)).toBe(printed))

// Item 42 becomes 00042, followed by 03 for attribute 9 and 12 for attribute 10: the order is that
// of the attribute ids. The last three have no code, for a six-digit id, a three-digit value and a
// fifth attribute.
it.each<[number, Record<string, string | number>, string | undefined]>([
  [42, {}, '0004200000000'],
  [42, { 10: 12, 9: '3' }, '0004203120000'],
  [100000, {}, undefined],
  [42, { 1: 100 }, undefined],
  [42, { 1: 1, 2: 1, 3: 1, 4: 1, 5: 1 }, undefined],
])('names stock line %d %o by %s', (id, values, code) => expect(internalCode(id, values)).toBe(code))

/**
 * With an empty item_number the label falls back on the internal code.
 */
const item = {
  item_id: 42,
  name: 'Tea',
  item_number: '',
  salesTaxes: [1],
  bSPTaxInclusive: true,
} as ItemRecord
const batch = { stockKey: 'k', batchId: 'B', skuName: '', quantity: 3, mrp: 120, sellingPrice: 110 } as Batch

it('writes what stands on a label', () => {
  expect(labelOf(item, batch)).toMatchObject({
    mrp: 'MRP 120 /-',
    expiry: ' Exp.: N.A.',
    bSPTaxInclusive: 'Prices are tax inclusive',
    barcode: '0004200000000',
    copies: 3,
  })
  // Zeros in front do not stop 00123 from being the item's own number; it is filled up to seven
  // digits. A negative quantity still gives one label, and without taxes the inclusive flag has no
  // say.
  const own = { ...item, item_number: '00123', salesTaxes: [] } as never as ItemRecord
  expect(labelOf(own, { ...batch, quantity: -1, expiry: '2027-03-31' })).toMatchObject({
    expiry: 'Exp.: 03/31/2027',
    bSPTaxInclusive: 'No tax applied',
    barcode: '0000123',
    copies: 1,
  })
})

describe('printing', () => {
  /** The view models of the dialogs that were opened. */
  const opened: object[] = []
  // The id of Coffee has six digits, one more than the internal code has room for.
  const listed = [item, { ...item, item_id: 100_000, name: 'Coffee' }] as ItemRecord[]

  function open() {
    const toolkit = installCommonToolkit(createScope(rootState))
    const screen = install(toolkit, {
      foundItems: listed,
      // Keeps the scope instead of showing a dialog, so a test can work it as the user would.
      openDialog: async (_template: unknown, scope: object) => void opened.push(scope),
      closeDialog: vi.fn(),
    }) as never as ItemScreen
    return install(
      screen,
      effectScope().run(() => labels(screen))!,
    )
  }
  // The label page gets its labels as JSON in params, behind the # of its address.
  const labelsOf = (address: string) =>
    (JSON.parse(new URLSearchParams(address.split('#')[1]).get('params')!) as { item: { barcode: string }[] })
      .item

  beforeEach(() => {
    openPopups.length = 0
    opened.length = 0
    // The design shows the mrp only, so lines that differ just in selling price have the same
    // label text.
    const barcode = {
      ...defaultSettings().barcode,
      enable: true,
      currentDesign: '0',
      designs: [{ data: [{ key: 'mrp' }] }],
    }
    Object.assign(rootState, {
      isKassaroServerAvailable: true,
      mergedConfigurationsData: { ...defaultSettings(), barcode },
    })
    // Set again before each test, so batches that one test puts in do not reach the next. Both
    // items get the same batch.
    vi.spyOn(itemDataSvc, 'getBatchesByItemId').mockReturnValue({ batches: [batch] } as never)
  })

  it('prints the ticked labels, each as often as asked, and tells of an item that has no code', async () => {
    const screen = open()
    screen.openListOfBarCode()
    const list = opened[0] as LabelListScope
    list.mappedToggelValue(true)
    // Half a label is dropped: 2.5 prints two.
    list.entries[0]!.copies = 2.5
    // Not awaited yet, as it stops at the question about the ticks. The refusal of Coffee is popup
    // 0 and the question popup 1.
    const printed = list.printMultiBarcode()
    expect(openPopups[0]!.text).toContain('The id of Coffee is too long')
    openPopups[1]!.close(false)
    await printed
    const { address } = opened.at(-1) as { address: string }
    // Coffee is left out, yet it does not keep Tea from printing.
    expect(labelsOf(address).map(({ barcode }) => barcode)).toEqual(['0004200000000', '0004200000000'])

    screen.openListOfBarCode()
    expect((opened[0] as LabelListScope).checked).toHaveLength(2)
  })

  it('lists goods once for each price that their labels show', () => {
    const plain = { ...batch, batchId: noBatch }
    const soldOut = { ...plain, quantity: 0, mrp: 110 }
    // The sold-out line is not listed. The others show 120, 120 and 130, which makes two entries
    // for each of the two items.
    const batches = [soldOut, plain, { ...plain, sellingPrice: 100 }, { ...plain, mrp: 130 }]
    vi.mocked(itemDataSvc.getBatchesByItemId).mockReturnValue({ batches } as never)
    open().openListOfBarCode()
    const names = (opened[0] as LabelListScope).entries.map(({ item, name }) => `${item.name} ${name}`)
    expect(names.slice(0, 2)).toEqual(['Tea MRP 120 /-', 'Tea MRP 130 /-'])
    expect(names).toHaveLength(4)
  })

  it('prints a whole EAN-8 code as it stands', () => {
    // The check digit of 0123456 is 5, so this is a whole EAN-8 code. Read as a number it would
    // lose its leading zero.
    open().printBarcode({ ...labelOf(item, batch)!, barcode: '01234565' })
    expect(labelsOf((opened[0] as { address: string }).address)[0]).toMatchObject({ barcode: '01234565' })
  })

  it('refuses a code that no scanner could read', () => {
    const screen = open()
    // The first two fail as numbers, since zero counts as none; the last has 14 digits.
    for (const barcode of ['abc', '0', '12345678901234'])
      screen.printBarcode({ ...labelOf(item, batch)!, barcode })
    expect(openPopups).toHaveLength(3)
    expect(opened).toEqual([])
  })
})
