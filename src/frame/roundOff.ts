/** How a shop rounds its bills; anything but the first three keeps the decimals. */
export type RoundOffMethod = 'upward' | 'downward' | 'round' | 'none'

/** Sums of binary fractions carry noise (223.99999999999997); without this, "downward" would lose a rupee. */
export const withoutNoise = (value: number) => Number(value.toFixed(6))

/** Zero comes without a sign. */
export function roundOff(
  value: number,
  method: RoundOffMethod | string | undefined,
  decimalDigits = 2,
): number {
  switch (method) {
    case 'upward':
      return Math.ceil(withoutNoise(value)) + 0
    case 'downward':
      return Math.floor(withoutNoise(value)) + 0
    case 'round':
      return Math.round(value) + 0
    default:
      return Number(value.toFixed(decimalDigits)) || 0
  }
}
