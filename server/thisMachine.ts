import { networkInterfaces } from 'node:os'

/** Whether an address is one of the machine that the server runs on. */
export function isThisMachine(address: string): boolean {
  const plain = address.replace(/^\[|\]$/g, '').replace(/^::ffff:/, '')
  const own = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? [])
  return plain === 'localhost' || own.some((known) => known.address === plain)
}
