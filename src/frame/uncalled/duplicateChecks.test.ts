/*
 * Exercises the duplicate checks and length limits on a screen scope built the same way as in use,
 * with the two pop-up methods replaced by spies. Each test gets a fresh scope, because the checks
 * remember the last accepted values and the last persons found. The phone check is judged by its
 * message and the account check by whether the pop-up was called.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { installCommonToolkit } from '../commonToolkit'
import { installDuplicateChecks } from './duplicateChecks'

const newScreen = () => {
  const screen = installDuplicateChecks(installCommonToolkit(createScope(rootState)))
  screen.showErrorPopUp = vi.fn()
  screen.numberPopup = vi.fn()
  return screen
}
let scope = newScreen()

beforeEach(() => {
  scope = newScreen()
})

describe('persons', () => {
  const persons = [
    { person_id: '3', phone_number: '0987', account_number: '12345678901234567' },
    { person_id: '4', phone_number: '987', account_number: '12345678901234568' },
  ]

  // "0987" and "987" are different phones although equal as numbers. Person 3 may keep "0987",
  // while person 4 or a new person without an id may not take it.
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

  it('tells accounts of 17 digits apart', () => {
    // As JavaScript numbers both accounts would round to 12345678901234568, so only a comparison
    // as text keeps them apart.
    scope.checkIfAccountNumberExists('12345678901234567', '3', persons)
    expect(scope.numberPopup).not.toHaveBeenCalled()
    scope.checkIfAccountNumberExists('12345678901234567', '4', persons)
    expect(scope.numberPopup).toHaveBeenCalledTimes(1)
  })
})

it('puts a number that grew too long back', () => {
  const form = { pin: '560001', count: 0 as number | undefined }
  scope.restrictNumberLength('pin', form, 6)
  form.pin = '5600012'
  scope.restrictNumberLength('pin', form, 6)
  // 0 counts as a value: its one digit exceeds a limit of 0, and with nothing accepted before, the
  // field becomes undefined.
  scope.restrictNumberLength('count', form, 0)
  expect(form).toEqual({ pin: '560001', count: undefined })

  scope.CustomerStruct = { phone_number: '9'.repeat(16) }
  scope.restrictPhoneNO('9'.repeat(15))
  scope.restrictPhoneNO(scope.CustomerStruct.phone_number)
  expect(scope.CustomerStruct.phone_number).toBe('9'.repeat(15))
})
