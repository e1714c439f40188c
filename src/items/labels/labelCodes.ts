/** The digits of a number, with zeros in front up to the width; empty when it does not fit, or is no number. */
export function padNumber(value: string | number, width: number): string {
  const text = String(value).trim()
  return /^\d+$/.test(text) && text.length <= width ? text.padStart(width, '0') : ''
}

/** The check digit that EAN-8 puts after seven digits. */
export function getEAN8Checksum(digits: string): number {
  const sum = [...digits.slice(0, 7)].reduce(
    (total, digit, place) => total + Number(digit) * (place % 2 ? 1 : 3),
    0,
  )
  return (10 - (sum % 10)) % 10
}

export const isEAN8 = (code: string): boolean =>
  /^\d{8}$/.test(code) && Number(code[7]) === getEAN8Checksum(code)

/** Labels carry 7 digits, a whole EAN-8 code, or 13 digits. Empty when the code fits none of them. */
export function codeToPrint(code: string | number): string {
  const text = String(code)
  if (text.length < 8) return padNumber(text, 7)
  return isEAN8(text) ? text : padNumber(text, 13)
}

const mostAttributes = 4

/**
 * The shop's own code of a stock line: five digits for the item, then two for the value of each attribute, by attribute
 * id. The till reads it back, so that an item with a larger id has none: it would name another item.
 */
export function internalCode(
  itemId: number,
  attributeInfo: Record<string, string | number> = {},
): string | undefined {
  const values = Object.keys(attributeInfo)
    .map(Number)
    .sort((one, other) => one - other)
    .map((attribute) => padNumber(attributeInfo[attribute]!, 2))
  const item = padNumber(itemId, 5)
  if (!item || values.includes('') || values.length > mostAttributes) return undefined
  return (item + values.join('')).padEnd(13, '0')
}

export const notANumber = 'Barcode should be a valid number.'
export const tooManyDigits = 'Barcode length should not be more than 13'

/** Why a code cannot be printed. */
export function complaintAboutCode(code: string): string | undefined {
  if (!Number(code)) return notANumber
  return code.length > 13 ? tooManyDigits : undefined
}
