import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { CommonToolkit } from './commonControllerValidationSvc'
import { hotKeyCommonFunc } from './hotKeyCommonFunc'

/** One piece of an item that is sold by the unit. Its numbers are digit texts, so that none loses a leading zero. */
export interface UniqueDetails {
  serialnumber: string
  imeiNumbers: string[]
}

type ImeiSlot = `imei${number}`

/** The slot names of a unit form ("imei1", "imei2"), with what was typed stored under each. */
export type ImeiEntry = ImeiSlot[] & { [slot in ImeiSlot]?: string }

/** The slots of an empty unit form. */
export const newImeiEntry = (imeiCount: number): ImeiEntry =>
  Array.from({ length: imeiCount }, (_, position) => `imei${position + 1}`) as ImeiEntry

export interface Person {
  person_id?: string
  phone_number?: string | number
  account_number?: string | number
}

type Digits = string | number | undefined

/** Forms bring numbers as text, old documents may hold them as numbers. An empty field belongs to nobody. */
const personsWith = (field: 'phone_number' | 'account_number', number: Digits, persons: Person[] = []) =>
  number ? persons.filter((person) => String(person[field]) === String(number)) : []

/** In any field, however deep; fields that begin with "$" belong to the screen. */
const holds = (entry: unknown, value: unknown): boolean =>
  entry === value ||
  (typeof entry === 'object' &&
    entry !== null &&
    Object.entries(entry).some(([name, field]) => !name.startsWith('$') && holds(field, value)))

const isHeld = ({ serialnumber, imeiNumbers }: UniqueDetails, units: unknown[] = []): boolean =>
  [serialnumber, ...imeiNumbers].some((number) => number !== '' && holds(units, number))

const itemExistsResult = (itemExists: boolean) => ({
  itemExists,
  message: itemExists ? 'Item you are trying to add is already added' : '',
})

type Units = UniqueDetails[] | undefined

/** Whether any of the lists holds this unit already. */
export const checkIfDuplicateItemEntry = (unit: UniqueDetails, ...lists: Units[]) =>
  itemExistsResult(lists.some((units) => isHeld(unit, units)))

/** Whether a newly added unit is in stock or in the purchase already. */
export const checkFOrDuplicateUniqueNumber = (added: Units, ...lists: Units[]) =>
  itemExistsResult(lists.some((units) => added?.some((unit) => isHeld(unit, units))))

export interface DuplicateChecks {
  hasDuplicate: boolean
  /** Persons found by the last check of a phone or account number. */
  person: Person[]
  numberExistMessage: string
  /** The last phone number that was short enough. */
  previousAddedNum?: Digits
  CustomerStruct?: { phone_number?: Digits }
  checkIfDuplicateUID(units: UniqueDetails[]): string
  checkForDuplicateIMEI(entry: ImeiEntry): void
  checkIfDuplicateIMEI(numbers: string[]): void
  checkIfNumberExists(phone: Digits, personId: string | undefined, persons?: Person[]): void
  checkIfAccountNumberExists(account: Digits, personId: string | undefined, persons?: Person[]): void
  restrictPhoneNO(phone: Digits, personId?: string): void
  restrictNumberLength(field: string, record: Record<string, unknown>, maxLength: number): void
  imeiEnterdValue(
    input: HTMLElement,
    position: number,
    imeiCount: number,
    units2Enter: number,
    unitsEntered: number,
  ): void
}

const listed = (title: string, numbers: string[]) =>
  numbers.length ? title + numbers.map((number) => `${number}, `).join('') : ''

/** Every unit is entered once, and no two persons share a phone or bank account. */
export function installDuplicateChecks<S extends RootState & CommonToolkit>(scope: S): S & DuplicateChecks {
  const self = scope as S & DuplicateChecks
  const lastAccepted: Record<string, unknown> = {}

  return install<S, DuplicateChecks>(scope, {
    hasDuplicate: false,
    person: [],
    numberExistMessage: '',

    /** Serial and IMEI numbers count together: a serial that is another unit's IMEI is a repetition. */
    checkIfDuplicateUID(units) {
      const seen = new Set<string>()
      const isRepeated = (number: string | number) => {
        const text = String(number)
        const wasSeen = seen.has(text)
        if (text) seen.add(text)
        return wasSeen
      }
      const serials: string[] = []
      const imeis: string[] = []
      for (const { serialnumber, imeiNumbers } of units) {
        if (isRepeated(serialnumber)) serials.push(serialnumber)
        imeis.push(...imeiNumbers.filter(isRepeated))
      }
      const message =
        listed(' Duplicate Serial Numbers:', serials) + listed('\n Duplicate IMEI numbe: ', imeis)
      if (message) self.showErrorPopUp(message, 'Error')
      return message
    },

    checkForDuplicateIMEI: (entry) => self.checkIfDuplicateIMEI(entry.flatMap((slot) => entry[slot] ?? [])),

    checkIfDuplicateIMEI(numbers) {
      const filled = numbers.filter(Boolean)
      if (new Set(filled).size === filled.length) return
      self.showErrorPopUp('You have entered duplicate IMEI number, enter unique number', 'Warning')
    },

    checkIfNumberExists(phone, personId, persons) {
      self.person = personsWith('phone_number', phone, persons)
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
      if (!value && value !== 0) return
      if (String(value).length > maxLength) record[field] = lastAccepted[field]
      else lastAccepted[field] = value
    },

    /** Walks through the inputs of a unit form, and to its finish button after the last unit. */
    imeiEnterdValue(input, position, imeiCount, units2Enter, unitsEntered) {
      const isLast = position === imeiCount && unitsEntered === units2Enter
      const next = isLast
        ? document.getElementById('finishAddImeiBtn')
        : hotKeyCommonFunc.siblingByDistance(input, 1)
      void hotKeyCommonFunc.trigger(next)
    },
  })
}
