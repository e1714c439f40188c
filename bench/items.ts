import type { BrowserContext, Page } from 'playwright-core'
import { logIn } from '../e2e/till'
import type { RunningShop } from '../server/shop'

/** What somebody waits for on the Items screen: the script, the style and the layout of one step. */
const steps = {
  async open(page: Page): Promise<number> {
    return page.evaluate(async () => {
      const start = performance.now()
      location.hash = '#/app/items'
      while (!document.querySelector('.tile')) await new Promise(requestAnimationFrame)
      return performance.now() - start
    })
  },

  async press(page: Page, text: string): Promise<number> {
    return page.evaluate(async (text) => {
      const input = document.querySelector<HTMLInputElement>('.search input')!
      input.value = text
      const start = performance.now()
      input.dispatchEvent(new Event('input'))
      // Vue draws in a microtask: this message comes after it.
      const { port1, port2 } = new MessageChannel()
      await new Promise((resolve) => {
        port1.onmessage = resolve
        port2.postMessage(0)
      })
      const time = performance.now() - start
      await new Promise(requestAnimationFrame)
      return time
    }, text)
  },
}

const typed = ['p', 'pa', 'par', 'para', 'par', '8', '89', '890', 't', 'ta', 'tab']

/** Runs in the built client, at a till that has its items. */
export async function measureItemsScreen(
  browser: BrowserContext,
  shop: RunningShop,
  rounds: number,
  note: (what: string, time: number) => void,
): Promise<void> {
  const page = await browser.newPage()
  await page.goto(shop.pageUrl)
  await logIn(page)
  await steps.open(page)
  await page.waitForFunction(() => !document.querySelector('.progress'), undefined, { timeout: 600_000 })
  for (let round = 0; round < rounds; round++) {
    await page.evaluate(() => void (location.hash = '#/app/permitted_modules'))
    await page.waitForTimeout(300)
    note('Items screen, until its first tiles', await steps.open(page))
    for (const text of typed) note('A key press in its search', await steps.press(page, text))
  }
  await page.close()
}
