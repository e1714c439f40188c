import { scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<string, string, number, { toString(encoding: 'hex'): string }>(scrypt)

export const hashOf = async (password: string, salt: string) =>
  (await derive(password, salt, 32)).toString('hex')

/** Takes as long for a near miss as for any other text. */
export function isSameSecret(one: string, other: string): boolean {
  const [left, right] = [one, other].map((text) => new TextEncoder().encode(text)) as [Uint8Array, Uint8Array]
  return left.length === right.length && timingSafeEqual(left, right)
}
