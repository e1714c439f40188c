import { describe, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { itemsServerApis } from '@/api/itemsServerApis'
import type { UniqueUnit } from '@/documents/stock'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { openPopups } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { createUnitEntry, type UnitTarget } from './unitEntry'
import { asUnit, complaintsOf, repeatedNumbers } from '@/sharedRules/uniqueUnits'

const unit = (serialnumber: string, ...imeiNumbers: string[]) => ({ serialnumber, imeiNumbers })

it('keeps every digit of a number', () => {
  expect(asUnit({ serialnumber: ' 007 ', imeiNumbers: [35, ' 351 '] as never })).toEqual(
    unit('007', '000000000000035', '351'),
  )
})

it.each([
  ['different units', [unit('A', '1'), unit('B', '2'), unit(''), unit('')], [], []],
  ['a repeated unit', [unit('A', '1'), unit('A', '1')], ['A'], ['1']],
  ['a serial three times', [unit('A'), unit('A'), unit('A')], ['A', 'A'], []],
  ['a serial that is an IMEI', [unit('', '123'), unit('123')], ['123'], []],
  ['leading zeros', [unit('007'), unit('7')], [], []],
])('tells what repeats: %s', (_case, units, serials, imeis) => {
  expect(repeatedNumbers(units)).toEqual({ serials, imeis })
})

it.each([
  [{ is_serialized: true }, unit(''), ['Enter Serial Number']],
  [{ imeiCount: 2 }, unit('', '351'), ['IMEI 1 number should be of length 15', 'Enter IMEI 2 numbers']],
  [{ is_serialized: true, imeiCount: 1 }, unit('S', '3'.repeat(15)), []],
  [{ imeiCount: 1 }, unit('', '3'.repeat(14) + 'x'), ['IMEI 1 number should be of length 15']],
])('says what a unit lacks: %o', (item, typed, complaints) => {
  expect(complaintsOf(typed, item)).toEqual(complaints)
})

describe('entering units', () => {
  usePracticeShop(() => undefined, 'retail')

  const phone = { name: 'Feature phone', is_serialized: true, imeiCount: 0 }
  function start(units: UniqueUnit[] = [], held: UniqueUnit[] = [], item: UnitTarget['item'] = phone) {
    openPopups.length = 0
    const done = vi.fn()
    const target = { item, units: reactive(units), held }
    const entry = createUnitEntry(installCommonToolkit(createScope(rootState)), target, done)
    const type = (serialnumber: string) => {
      entry.imei_numbers.serialnumber = serialnumber
      return entry.imeiNumberValidateor()
    }
    return { entry, done, type }
  }
  const told = () => openPopups.map(({ text }) => text)

  it('takes each unit once, unless the shop or the list has it', async () => {
    const { entry, type } = start([], [unit('HELD')])
    // Scanned before the shop has answered; a second press adds nothing.
    await Promise.all([type('S1'), entry.imeiNumberValidateor(), type('S2')])
    await type('S1')
    await type('HELD')
    await type('FP-1001')
    expect(entry.units).toEqual([unit('S1'), unit('S2')])
    expect(told()).toEqual([
      'Item you are trying to add is already added',
      'Item you are trying to add is already added',
      'FP-1001 is in stock already: Feature phone',
    ])
    expect(entry.imei_numbers.serialnumber).toBe('FP-1001')
  })

  it('finishes with the unit that was typed last, or says what it lacks', async () => {
    const { entry, done } = start([], [], { ...phone, imeiCount: 1 })
    entry.imei_numbers.serialnumber = 'S1'
    await entry.finishUniqueNumbers()
    expect([told().length, done.mock.calls.length]).toEqual([1, 0])
    entry.imei_numbers = unit('S1', '3'.repeat(15))
    await entry.finishUniqueNumbers()
    expect([entry.units, done.mock.calls.length]).toEqual([[unit('S1', '3'.repeat(15))], 1])
  })

  it('takes no barcode of the article for a number of one piece', async () => {
    const { entry, done, type } = start([], [], { ...phone, item_number: '890123' })
    await type('890123')
    expect(entry.units).toEqual([])
    entry.setUniqueNumbersLength(1)
    entry.units[0]!.serialnumber = '890123'
    await entry.finishUniqueNumbers()
    expect(done).not.toHaveBeenCalled()
    expect(told()).toEqual(Array(2).fill(expect.stringContaining('the barcode of every Feature phone')))
  })

  it('takes no unit that has one IMEI number twice', () => {
    const { entry } = start([], [], { name: 'Two SIMs', imeiCount: 2 })
    entry.imei_numbers = unit('', '3'.repeat(15), '3'.repeat(15))
    expect(entry.missing).toContain('duplicate IMEI number')
  })

  it('checks rows together, and lets nothing unchecked out', async () => {
    const { entry, done } = start([], [unit('HELD')])
    const ask = vi.spyOn(itemsServerApis, 'validateBulkUniqueDetails')
    entry.setUniqueNumbersLength(2)
    const fill = (...serials: string[]) =>
      serials.forEach((serial, row) => (entry.units[row]!.serialnumber = serial))
    fill('R1')
    expect(entry.missingInRows).toBe('2: Enter Serial Number')
    fill('R1', 'HELD')
    await entry.finishUniqueNumbers()
    expect(told()).toEqual([' Duplicate Serial Numbers:HELD, '])
    expect(ask).not.toHaveBeenCalled()

    fill('R1', 'FP-1001')
    await entry.finishUniqueNumbers()
    expect(done).not.toHaveBeenCalled()
    fill('R1', 'R2')
    await entry.finishUniqueNumbers()
    expect(done).toHaveBeenCalledTimes(1)
    expect(entry.units).toEqual([unit('R1'), unit('R2')])
  })

  it('asks before it clears what was entered', async () => {
    const { entry, done } = start([unit('S1')])
    entry.setUniqueNumbersLength(3)
    openPopups[0]!.close(false)
    await vi.waitFor(() => expect(openPopups).toHaveLength(0))
    expect(entry.units).toEqual([unit('S1')])
    entry.close()
    expect(done).toHaveBeenCalledTimes(1)
    expect(entry.units).toHaveLength(1)
  })
})
