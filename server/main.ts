/*
 * Opens one shop from the command line. The first word without leading dashes picks the shop type,
 * the SHOP_ variables give data folder, ports and host, and the flags choose the broker and
 * whether to begin anew. Once startShop has resolved, the page address and the demo logins are
 * printed and the signals are wired to close the shop. A start that fails ends the process with
 * code 1.
 */
import { join } from 'node:path'
import { shopKinds } from './appTypes'
import { StartFailure } from './failures'
import { orderMailPort } from './orderMail'
import { demoLogins } from './seed'
import { startShop } from './shop'

const { SHOP_DATA = 'data', SHOP_PORT, SHOP_DB_PORT, SHOP_HOST } = process.env

function portFrom(name: string, text: string | undefined): number | undefined {
  // An unset or empty variable gives undefined, which leaves the choice to startShop; "0" passes,
  // while "80a" becomes NaN and is refused below.
  if (!text) return undefined
  const port = Number(text)
  if (!Number.isInteger(port) || port < 0 || port > 65535)
    throw new StartFailure(`${name} is no port: ${text}`)
  return port
}

async function main(words: string[]): Promise<void> {
  const asked = words.find((word) => !word.startsWith('--')) ?? 'pharmacy'
  const kind = shopKinds.find((kind) => kind === asked)
  if (!kind) throw new StartFailure(`There is no shop type "${asked}"; choose from ${shopKinds.join(', ')}`)
  const isEmpty = words.includes('--empty')
  // Either flag makes the start fresh: with --empty alone this list is ['--empty'], so fresh is
  // true as well.
  const anew = words.filter((word) => ['--fresh', '--empty'].includes(word))
  const shop = await startShop({
    kind,
    dataFolder: join(SHOP_DATA, kind),
    port: portFrom('SHOP_PORT', SHOP_PORT),
    databasePort: portFrom('SHOP_DB_PORT', SHOP_DB_PORT),
    host: SHOP_HOST,
    orderMailPort,
    brokerPort: words.includes('--broker') ? 8443 : undefined,
    fresh: anew.length > 0,
    empty: isEmpty,
  })

  const logins = Object.entries(demoLogins)
    .filter(([name]) => shop.logins.includes(name))
    .map(([name, password]) => `${name} / ${password}`)
  console.log(
    `The ${kind} shop is open: ${shop.pageUrl}\nLog in as ${logins.join(' or ')}. Ctrl+C closes it.`,
  )
  if (anew.length) console.log(`Leave out ${anew.join(' and ')} next time: that deletes the shop each time.`)
  console.log(
    shop.brokerUrl
      ? `As seen by an owner who is away from the shop: ${shop.brokerUrl}; let the browser trust this address.`
      : 'With --broker it can also be seen as by an owner who is away from the shop.',
  )

  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // Each handler runs once, so a second Ctrl+C meets Node's default and ends the process without
    // waiting for close.
    process.once(signal, () => void shop.close().then(() => process.exit(0)))
  }
}

// A till must not stand still because one request found a fault that no server caught.
process.on('uncaughtException', (error) => console.error('Not caught:', error))

main(process.argv.slice(2)).catch((error) => {
  // A StartFailure is meant for whoever typed the command, so its message is enough; other errors
  // are printed whole, with their stack.
  console.error(error instanceof StartFailure ? error.message : error)
  process.exit(1)
})
