/*
 * Runs the duplicate checks for units and persons, and the length limits of typed numbers. Checks
 * that speak through the screen are judged by the calls of its two stubbed popups or by the fields
 * they set. The two list lookups need no screen and are compared by their whole result.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { installCommonToolkit } from './commonControllerValidationSvc'
import {
  checkFOrDuplicateUniqueNumber,
  checkIfDuplicateItemEntry,
  installDuplicateChecks,
  newImeiEntry,
} from './duplicateChecks'

/**
 * The popups can be stubbed after installing, because the checks look them up on the scope at each
 * call.
 */
const newScreen = () => {
  const screen = installDuplicateChecks(installCommonToolkit(createScope(rootState)))
  screen.showErrorPopUp = vi.fn()
  screen.numberPopup = vi.fn()
  return screen
}
let scope = newScreen()

// The accepted values of `restrictNumberLength` live as long as the screen, and the stubs count
// calls, so a shared one would carry both into the next test.
beforeEach(() => {
  scope = newScreen()
})

const unit = (serialnumber: string, ...imeiNumbers: string[]) => ({ serialnumber, imeiNumbers })

// The first sighting of a number is only remembered and each later one is listed, so three times A
// gives "A, A, ". Empty numbers are never remembered and may repeat.
it.each([
  ['different units', [unit('A', '1'), unit('B', '2'), unit(''), unit('')], ''],
  [
    'a repeated unit',
    [unit('A', '1'), unit('A', '1')],
    ' Duplicate Serial Numbers:A, \n Duplicate IMEI numbe: 1, ',
  ],
  ['a serial three times', [unit('A'), unit('A'), unit('A')], ' Duplicate Serial Numbers:A, A, '],
  ['a serial that is an IMEI', [unit('', '123'), unit('123')], ' Duplicate Serial Numbers:123, '],
  ['leading zeros', [unit('007'), unit('7')], ''],
])('%s', (_case, units, message) => {
  expect(scope.checkIfDuplicateUID(units)).toBe(message)
  expect(scope.showErrorPopUp).toHaveBeenCalledTimes(message ? 1 : 0)
})

it.each([
  [{ imei1: '351', imei2: undefined, imei3: '351' }, 1],
  [{ imei1: '351', imei2: '', imei3: '' }, 0],
])('warns of equal numbers in one unit: %o', (typed, warnings) => {
  // The typed numbers become properties beside the slot names in the array. Undefined and empty
  // ones drop out before the rest are compared.
  scope.checkForDuplicateIMEI(Object.assign(newImeiEntry(3), typed))
  expect(scope.showErrorPopUp).toHaveBeenCalledTimes(warnings)
})

describe('persons', () => {
  const persons = [
    { person_id: '3', phone_number: '0987', account_number: '12345678901234567' },
    { person_id: '4', phone_number: '987', account_number: '12345678901234568' },
  ]

  // Without an id the person is new, so whoever has the number is somebody else.
  it.each([
    ['0987', '4', true],
    ['0987', '3', false],
    ['0987', undefined, true],
    ['111', undefined, false],
    ['', undefined, false],
  ])('phone %s typed for person %s', (phone, id, isTaken) => {
    scope.checkIfNumberExists(phone, id, persons)
    expect(scope.numberExistMessage).toBe(
      isTaken ? 'This phone number already exists, Enter different number.' : '',
    )
  })

  // As JavaScript numbers both accounts would round to 12345678901234568; as texts they stay
  // different.
  it('tells accounts of 17 digits apart', () => {
    scope.checkIfAccountNumberExists('12345678901234567', '3', persons)
    expect(scope.numberPopup).not.toHaveBeenCalled()
    scope.checkIfAccountNumberExists('12345678901234567', '4', persons)
    expect(scope.numberPopup).toHaveBeenCalledTimes(1)
  })
})

// Six digits are accepted and remembered, the seventh brings them back. The count 0 is one
// character, too long for a limit of 0, and with nothing accepted before it becomes undefined.
it('puts a number that grew too long back', () => {
  const form = { pin: '560001', count: 0 as number | undefined }
  scope.restrictNumberLength('pin', form, 6)
  form.pin = '5600012'
  scope.restrictNumberLength('pin', form, 6)
  scope.restrictNumberLength('count', form, 0)
  expect(form).toEqual({ pin: '560001', count: undefined })

  scope.CustomerStruct = { phone_number: '9'.repeat(16) }
  scope.restrictPhoneNO('9'.repeat(15))
  scope.restrictPhoneNO(scope.CustomerStruct.phone_number)
  expect(scope.CustomerStruct.phone_number).toBe('9'.repeat(15))
})

// The serial S1 is found deep inside `batch`, an undefined list counts as empty, and empty numbers
// match nothing.
it('finds a unit in any of the lists', () => {
  const found = { itemExists: true, message: 'Item you are trying to add is already added' }
  const missing = { itemExists: false, message: '' }
  const stock = [unit('', '351')]
  const purchase = [{ ...unit('B'), batch: { returned: ['S1'] } }]
  expect(checkIfDuplicateItemEntry(unit('', '351'), [], stock, [])).toEqual(found)
  expect(checkIfDuplicateItemEntry(unit('S1'), [], undefined, purchase)).toEqual(found)
  expect(checkIfDuplicateItemEntry(unit('', ''), stock, stock, purchase)).toEqual(missing)
  expect(checkFOrDuplicateUniqueNumber([unit('C'), unit('B')], stock, purchase)).toEqual(found)
  expect(checkFOrDuplicateUniqueNumber([unit('C')], stock, purchase)).toEqual(missing)
})
