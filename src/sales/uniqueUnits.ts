import type { CartLine } from '@/documents/openSale'
import type { UniqueUnit } from '@/documents/stock'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends UniqueUnits {}
}

/** Pieces with serial or IMEI numbers, sold one at a time. */
export interface UniqueUnits {
  /** The units chosen on this screen, as the item store holds them: they are no longer offered. */
  indexArrayOfCartItems: UniqueUnit[]
  /** The line's unit is offered again. */
  releaseUnitOf(line: UniqueUnit): void
}

/** By the serial number, else by the first IMEI number. */
export const isSameUnit = (a: UniqueUnit, b: UniqueUnit): boolean =>
  (!!a.serialnumber && a.serialnumber === b.serialnumber) ||
  (!!a.imeiNumbers?.length && a.imeiNumbers[0] === b.imeiNumbers?.[0])

export const isUniqueLine = ({ serialnumber, imeiNumbers }: CartLine): boolean =>
  !!serialnumber || !!imeiNumbers?.length

export const uniqueUnits = (scope: SaleScreen): UniqueUnits => ({
  indexArrayOfCartItems: [],

  releaseUnitOf(line) {
    scope.indexArrayOfCartItems = scope.indexArrayOfCartItems.filter((unit) => !isSameUnit(line, unit))
  },
})
