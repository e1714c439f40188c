import type { StockedUnit, UniqueUnit } from '@/documents/stock'

/** Which numbers each unit of an item carries. */
export interface UnitNumbers {
  is_serialized?: boolean
  imeiCount?: number
}

export const hasUniqueNumbers = ({ is_serialized, imeiCount }: UnitNumbers): boolean =>
  !!is_serialized || !!imeiCount

export const imeiLength = 15

interface LooseUnit {
  serialnumber?: string | number | null
  imeiNumbers?: (string | number)[] | null
}

/** Others may send an IMEI number as a number, which has lost its zeros in front. */
export const asUnit = ({ serialnumber, imeiNumbers }: LooseUnit): UniqueUnit => ({
  serialnumber: String(serialnumber ?? '').trim(),
  imeiNumbers: (imeiNumbers ?? []).map((imei) =>
    typeof imei === 'number' ? String(imei).padStart(imeiLength, '0') : imei.trim(),
  ),
})

export const emptyUnit = ({ imeiCount = 0 }: UnitNumbers): UniqueUnit => ({
  serialnumber: '',
  imeiNumbers: Array<string>(imeiCount).fill(''),
})

export const numbersOf = ({ serialnumber, imeiNumbers }: UniqueUnit): string[] =>
  [serialnumber, ...imeiNumbers].filter(Boolean)

/** What a unit is called in a list. */
export const unitName = ({ serialnumber, imeiNumbers }: UniqueUnit): string =>
  serialnumber || (imeiNumbers[0] ?? '')

export const isInStock = ({ itemAvailable, sold }: StockedUnit): boolean => itemAvailable && !sold

export const isSameUnit = (one: UniqueUnit, other: UniqueUnit): boolean =>
  one.serialnumber === other.serialnumber && one.imeiNumbers.join() === other.imeiNumbers.join()

/** What is still missing or wrong in a unit that is being typed: first its serial number, then its IMEI numbers. */
export function complaintsOf(
  { serialnumber, imeiNumbers }: UniqueUnit,
  { is_serialized, imeiCount = 0 }: UnitNumbers,
): string[] {
  const imeis = Array.from({ length: imeiCount }, (_, place) =>
    complaintOfImei(imeiNumbers[place], place + 1),
  )
  return [is_serialized && !serialnumber ? 'Enter Serial Number' : '', ...imeis].filter(Boolean)
}

function complaintOfImei(imei: string | undefined, number: number): string {
  if (!imei) return `Enter IMEI ${number} numbers`
  return isImei(imei) ? '' : `IMEI ${number} number should be of length ${imeiLength}`
}

export const isImei = (text: string): boolean => /^\d{15}$/.test(text)

export interface RepeatedNumbers {
  serials: string[]
  imeis: string[]
}

/** Numbers that occur more than once. Both kinds count together: no serial may be another unit's IMEI. */
export function repeatedNumbers(units: UniqueUnit[]): RepeatedNumbers {
  const seen = new Set<string>()
  const isRepeated = (number: string) => !!number && seen.size === seen.add(number).size
  const repeated: RepeatedNumbers = { serials: [], imeis: [] }
  for (const { serialnumber, imeiNumbers } of units) {
    if (isRepeated(serialnumber)) repeated.serials.push(serialnumber)
    repeated.imeis.push(...imeiNumbers.filter(isRepeated))
  }
  return repeated
}

/** Whether a list holds a unit with any of this one's numbers. */
export function isHeldIn(unit: UniqueUnit, units: UniqueUnit[]): boolean {
  const numbers = numbersOf(unit)
  return units.some((other) => numbersOf(other).some((number) => numbers.includes(number)))
}
