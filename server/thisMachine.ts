import type { IncomingMessage } from 'node:http'
import { networkInterfaces } from 'node:os'

/** Whether an address is one of the machine that the server runs on. */
export function isThisMachine(address: string): boolean {
  const plain = address.replace(/^\[|\]$/g, '').replace(/^::ffff:/, '')
  const own = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? [])
  return plain === 'localhost' || own.some((known) => known.address === plain)
}

const isOfThisMachine = (address: string) => URL.canParse(address) && isThisMachine(new URL(address).hostname)

/**
 * Some services listen to their own machine alone, but so can any web page that is open there: only the pages of shop
 * servers on this machine may ask, under an address of this machine.
 */
export function isFromHere({ headers }: IncomingMessage): boolean {
  const { origin, host = '', 'sec-fetch-site': site } = headers
  const isForeign = origin
    ? /^(https?:|null)/.test(origin) && !isOfThisMachine(origin)
    : site === 'cross-site'
  return !isForeign && isOfThisMachine(`http://${host}`)
}
