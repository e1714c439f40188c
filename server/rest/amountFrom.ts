/** NaN for what is no number, the empty text included. */
export const amountFrom = (value: unknown): number =>
  typeof value === 'number' ? value : typeof value === 'string' && value.trim() ? Number(value) : NaN
