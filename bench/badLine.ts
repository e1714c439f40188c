import { rmSync } from 'node:fs'
import { Browser } from './browser'
import { SlowLine } from './slowLine'

/** A weak signal: 50 kB/s, and 0.4 s until an answer begins. */
const quality = { rate: 50_000, delay: 200 }

export const badLine = ['First login at 50 kB/s, until the first scan is on the bill', 120_000] as const

/** A device that has never seen the shop, nor the app. */
export async function sellOverBadLine(address: string, profile: string, rate: number): Promise<number> {
  rmSync(profile, { recursive: true, force: true })
  const port = await new SlowLine(quality).everywhere()
  // Browsers take no way round to their own machine, unless they are told.
  const way = [`--proxy-server=socks5://127.0.0.1:${port}`, '--proxy-bypass-list=<-loopback>']
  const browser = await Browser.open(profile, ...way)
  await browser.slowDown(rate)
  await browser.load(address)
  const time = await browser.call('timeUntilSelling')
  await browser.close()
  return time
}
