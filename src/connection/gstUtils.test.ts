/*
 * Checks which GSTINs are taken apart into state and PAN and which are answered with a text. The
 * logger is replaced by a spy, so the tests can tell a malformed number, which is not logged, from
 * a state code missing in the list, which is.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from './kassaroPouchSvc'
import { gstUtils } from './gstUtils'
import { loggerSvc } from '@/logging/loggerSvc'

beforeEach(() => {
  // validateGSTIN looks states up in this same object, by number and not by text.
  Object.assign(kassaroPouchSvc.getStateListObj(), {
    1: { state_name: 'Jammu and Kashmir' },
    7: { state_name: 'Delhi' },
    29: { state_name: 'Karnataka' },
  })
  vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})
})

afterEach(() => vi.restoreAllMocks())

// The code goes through parseInt: 07 becomes 7, and 1A becomes 1 because parsing stops at the
// letter.
it.each([
  ['29ABCDE1234F1Z5', { state: 'Karnataka', pan: 'ABCDE1234F' }],
  ['07ABCDE1234F1Z5', { state: 'Delhi', pan: 'ABCDE1234F' }],
  ['1AABCDE1234F1Z5', { state: 'Jammu and Kashmir', pan: 'ABCDE1234F' }],
  ['29ABCDE1234F1Z', 'GSTIN should be exactly 15 letters'],
  ['29ABCDE1234F1z5', '14th letter should be Z (Uppercase)'],
  ['KAABCDE1234F1Z5', 'State Code Should be a Number'],
])('%s', (gstin, result) => {
  expect(gstUtils.validateGSTIN(gstin)).toEqual(result)
  expect(loggerSvc.error).not.toHaveBeenCalled()
})

it('logs a state code that no state has', () => {
  const text = gstUtils.validateGSTIN('00ABCDE1234F1Z5')
  expect(text).toContain('GSTIN should start with state code')
  expect(loggerSvc.error).toHaveBeenCalledExactlyOnceWith(text)
})
