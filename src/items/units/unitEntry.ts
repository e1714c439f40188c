import type { UniqueUnit } from '@/documents/stock'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { itemsServerApis } from '@/api/itemsServerApis'
import type { RootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import {
  asUnit,
  complaintsOf,
  emptyUnit,
  isHeldIn,
  numbersOf,
  repeatedNumbers,
  type RepeatedNumbers,
  type UnitNumbers,
} from '@/sharedRules/uniqueUnits'

/** Where the units go that are entered. */
export interface UnitTarget {
  item: UnitNumbers & { name: string; item_number?: string }
  /** Changed in place. */
  units: UniqueUnit[]
  /** What else the item has in stock. */
  held?: readonly UniqueUnit[]
}

type Screen = RootState & CommonToolkit

const mostRows = 1000

const listed = (title: string, numbers: string[]) =>
  numbers.length ? title + numbers.map((number) => `${number}, `).join('') : ''

const repetitionText = ({ serials, imeis }: RepeatedNumbers): string =>
  listed(' Duplicate Serial Numbers:', serials) + listed('\n Duplicate IMEI numbe: ', imeis)

const imeiTwice = 'You have entered duplicate IMEI number, enter unique number'
const hasImeiTwice = ({ imeiNumbers }: UniqueUnit): boolean =>
  repeatedNumbers([{ serialnumber: '', imeiNumbers }]).imeis.length > 0

/**
 * Units with numbers of their own, entered one by one, each checked at once, or as rows that are filled in and checked
 * together. `done` is called when the list is complete.
 */
export function createUnitEntry(screen: Screen, { item, units, held = [] }: UnitTarget, done: () => unknown) {
  let turn = Promise.resolve()
  const barcode = item.item_number?.trim()
  /** Both stand on the box, and scanners read either. */
  const isArticle = (unit: UniqueUnit): boolean => !!barcode && numbersOf(unit).includes(barcode)
  const barcodeOfAll = `${barcode} is the barcode of every ${item.name}: please scan the number of this one`
  const isTyping = () => numbersOf(scope.imei_numbers).length > 0

  /** False when something stands in the way of what was typed last: it is one of them, too. */
  async function addTyped(): Promise<boolean> {
    if (!isTyping()) return true
    if (scope.missing) scope.showError({ title: 'Warning', text: scope.missing })
    else await scope.imeiNumberValidateor()
    return !isTyping()
  }

  const scope = install(createScope(screen), {
    item,
    units,
    /** The unit that is being typed. */
    imei_numbers: emptyUnit(item),
    /** Rows are filled in; otherwise units are added one by one. */
    showUniqueDetailsForm: false,
    isChecking: false,

    get missing(): string | undefined {
      const unit = asUnit(scope.imei_numbers)
      return complaintsOf(unit, item)[0] ?? (hasImeiTwice(unit) ? imeiTwice : undefined)
    },
    get missingInRows(): string | undefined {
      const row = scope.units.findIndex((unit) => complaintsOf(asUnit(unit), item).length)
      return row < 0 ? undefined : `${row + 1}: ${complaintsOf(asUnit(scope.units[row]!), item)[0]}`
    },

    addIMEINumber(): void {
      scope.imei_numbers = emptyUnit(item)
    },

    checkForDuplicateIMEI(unit: UniqueUnit): void {
      if (hasImeiTwice(unit)) scope.showError({ title: 'Warning', text: imeiTwice })
    },

    /** Scans may come faster than the shop answers: each has its turn, and the form is free at once for the next. */
    async imeiNumberValidateor(): Promise<void> {
      if (scope.missing) return
      const typed = scope.imei_numbers
      scope.addIMEINumber()
      turn = turn.then(async () => {
        if (await scope.isNew(asUnit(typed))) scope.units.push(asUnit(typed))
        else if (!isTyping()) scope.imei_numbers = typed
      })
      await turn
    },

    async isNew(unit: UniqueUnit): Promise<boolean> {
      if (isArticle(unit)) {
        scope.showError({ text: barcodeOfAll })
        return false
      }
      if (isHeldIn(unit, [...scope.units, ...held])) {
        scope.showError({ text: 'Item you are trying to add is already added' })
        return false
      }
      const uids = [unit.serialnumber, ...unit.imeiNumbers]
      return scope.isFree(() => itemsServerApis.validateUniqueDetails({ uids }))
    },

    removeIMEINumber(position: number): void {
      scope.units.splice(position, 1)
    },

    /** That many empty rows, in place of all that was entered. */
    setUniqueNumbersLength(count: number): void {
      const rows = Array.from({ length: Math.min(count, mostRows) }, () => emptyUnit(item))
      scope.confirmClearing(() => {
        scope.showUniqueDetailsForm = rows.length > 0
        scope.units.splice(0, scope.units.length, ...rows)
      })
    },

    async finishUniqueNumbers(): Promise<void> {
      await turn
      if (!scope.showUniqueDetailsForm && !(await addTyped())) return
      if (!scope.showUniqueDetailsForm || !scope.units.length) return void done()
      const rows = scope.units.map(asUnit)
      if (rows.some(isArticle)) return scope.showError({ title: 'Error', text: barcodeOfAll })
      const repeated = repetitionText(repeatedNumbers([...held, ...rows]))
      if (repeated) return scope.showError({ title: 'Error', text: repeated })
      if (!(await scope.isFree(() => itemsServerApis.validateBulkUniqueDetails({ uids: rows })))) return
      scope.units.splice(0, scope.units.length, ...rows)
      done()
    },

    /** Rows that were never checked are not kept. */
    close(): void {
      if (!scope.showUniqueDetailsForm) return void done()
      scope.confirmClearing(() => {
        scope.units.splice(0)
        done()
      })
    },

    confirmClearing(clear: () => unknown): void {
      if (scope.units.length)
        scope.confirm({ title: 'Warning', text: 'This will clear all the data entered!!' }, clear)
      else clear()
    },

    /** A shop that cannot be asked has said nothing. */
    async isFree(ask: () => Promise<true | string>): Promise<boolean> {
      scope.isChecking = true
      const verdict = await ask().catch(() => undefined)
      scope.isChecking = false
      if (typeof verdict === 'string') scope.showError({ text: verdict })
      return verdict === true
    },
  })
  return scope
}

export type UnitEntry = ReturnType<typeof createUnitEntry>
