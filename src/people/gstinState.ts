import { gstUtils } from '@/connection/gstUtils'

/** While it is being typed, the code of the state in front is all that counts. */
export function isStateOfGstin(gstin: string, state: string): boolean {
  if (!state || gstin.length < 2 || gstin.length > 15) return false
  const found = gstUtils.validateGSTIN(gstin.length === 15 ? gstin : `${gstin.slice(0, 2)}12345678901Za`)
  return typeof found === 'object' && found.state === state
}
