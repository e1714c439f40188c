const largest = 1e12

/** NaN for what is no number, the empty text included, and for what no shop could count. */
export function amountFrom(value: unknown): number {
  const isWritten = typeof value === 'string' && value.trim()
  const amount = typeof value === 'number' || isWritten ? Number(value) : NaN
  return Math.abs(amount) <= largest ? amount : NaN
}
