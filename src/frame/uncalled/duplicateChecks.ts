/*
 * Adds to a screen scope the checks that a phone or bank account is not yet another person's, and
 * the limits that undo input which grew too long. A check leaves its matches in `person` and
 * reports through a message or a pop-up, without changing the record. The limits work by memory:
 * input that fits is remembered, and input that does not fit is replaced by the last that did, so
 * they have to run on each change.
 */
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { CommonToolkit } from '../commonToolkit'

export interface NumberHolder {
  person_id?: string
  phone_number?: string | number
  account_number?: string | number
}

type Digits = string | number | undefined

/** Forms bring numbers as text, old documents may hold them as numbers. An empty field belongs to nobody. */
const personsWith = (
  field: 'phone_number' | 'account_number',
  number: Digits,
  persons: NumberHolder[] = [],
) => (number ? persons.filter((person) => String(person[field]) === String(number)) : [])

export interface DuplicateChecks {
  /** Persons found by the last check of a phone or account number. */
  person: NumberHolder[]
  numberExistMessage: string
  /** The last phone number that was short enough. */
  previousAddedNum?: Digits
  CustomerStruct?: { phone_number?: Digits }
  checkIfNumberExists(phone: Digits, personId: string | undefined, persons?: NumberHolder[]): void
  checkIfAccountNumberExists(account: Digits, personId: string | undefined, persons?: NumberHolder[]): void
  restrictPhoneNO(phone: Digits, personId?: string): void
  restrictNumberLength(field: string, record: Record<string, unknown>, maxLength: number): void
}

/** No two persons share a phone or bank account. */
export function installDuplicateChecks<S extends RootState & CommonToolkit>(scope: S): S & DuplicateChecks {
  // The same object as `scope`, typed as it will be after `install`, so the methods can reach each
  // other and the toolkit.
  const self = scope as S & DuplicateChecks
  // Keyed by field name alone and kept as long as the installed scope.
  const lastAccepted: Record<string, unknown> = {}

  return install<S, DuplicateChecks>(scope, {
    person: [],
    numberExistMessage: '',

    checkIfNumberExists(phone, personId, persons) {
      self.person = personsWith('phone_number', phone, persons)
      // A match with the same id is the person being edited, who may keep the number.
      const isOthers = self.person[0] && self.person[0].person_id !== personId
      self.numberExistMessage = isOthers ? 'This phone number already exists, Enter different number.' : ''
    },

    checkIfAccountNumberExists(account, personId, persons) {
      self.person = personsWith('account_number', account, persons)
      if (self.person[0] && self.person[0].person_id !== personId)
        self.numberPopup('This Account number is already exists, Enter Different Number')
    },

    restrictPhoneNO(phone, personId) {
      if (String(phone ?? '').length > self.phoneNoRestrictLim) {
        if (self.CustomerStruct) self.CustomerStruct.phone_number = self.previousAddedNum
      } else self.previousAddedNum = phone ?? self.previousAddedNum
      self.checkIfNumberExists(phone, personId)
    },

    restrictNumberLength(field, record, maxLength) {
      const value = record[field]
      // An empty field is neither cut nor remembered, so clearing "560001" and then pasting
      // "5600012" brings "560001" back. 0 passes on as a real value.
      if (!value && value !== 0) return
      if (String(value).length > maxLength) record[field] = lastAccepted[field]
      else lastAccepted[field] = value
    },
  })
}
