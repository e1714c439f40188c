/** How a shop rounds its bills; anything but the first three keeps the decimals. */
export type RoundOffMethod = 'upward' | 'downward' | 'round' | 'none'

/** Sums of binary fractions carry noise (223.99999999999997), which would cost a rupee or a paisa. */
export const withoutNoise = (value: number) => Number(value.toFixed(6))

/** Halves away from zero. */
function keepDecimals(value: number, digits: number): number {
  const scale = 10 ** digits
  return (Math.sign(value) * Math.round(withoutNoise(Math.abs(value) * scale))) / scale
}

/** Settings may lack it, or hold what somebody typed: a bill must never come to nothing for that. */
const digitsFrom = (setting: unknown): number => (/^\d$/.test(String(setting)) ? Number(setting) : 2)

/** Zero comes without a sign. */
export function roundOff(
  value: number,
  method: RoundOffMethod | string | undefined,
  decimalDigits?: number | string,
): number {
  switch (method) {
    case 'upward':
      return Math.ceil(withoutNoise(value)) + 0
    case 'downward':
      return Math.floor(withoutNoise(value)) + 0
    case 'round':
      return Math.round(withoutNoise(value)) + 0
    default:
      return keepDecimals(value, digitsFrom(decimalDigits)) || 0
  }
}

/** At most two decimals, whatever the shop shows. */
export const money = (value: number): number => roundOff(value, 'none')
