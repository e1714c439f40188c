/*
 * Works a restaurant's till by keyboard and checks where the focus goes after each step, and what
 * typing does to a field that already holds a value. All tests share one page; most begin by
 * opening a screen through the address, but the one about the amount that is due goes on from the
 * payment of the test before it. `walk` does most of the checking, with `focused` telling it where
 * the page stands.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let page: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop({ appType: 'restaurant' })])
  page = await openTill(await newDevice(browser, { viewport: { width: 1280, height: 800 } }), shop)
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

/**
 * Changes only the part after `#`, so the page is not loaded anew and the login stays.
 */
const open = (address: string) => page.evaluate((hash) => void (location.hash = hash), `#/app/${address}`)

/** What has the focus: its name, or its text. */
const focused = () =>
  page.evaluate(() => {
    // A label wins over the text. The body has the focus when nothing else does, and its text
    // would be the whole page, hence 'nothing'.
    const { ariaLabel, textContent, tagName } = document.activeElement as HTMLElement
    return ariaLabel ?? (tagName === 'BODY' ? 'nothing' : textContent!.trim().replace(/\s+/g, ' '))
  })

/** Presses the keys one by one; before each but the first, the focus has to be where it is expected. */
async function walk(...steps: [expected: string | RegExp, key: string][]) {
  for (const [expected, key] of steps) {
    // Polled, because the focus may move only after the screen has been redrawn. A string matches
    // as a part, too. A last step with Shift merely checks the focus, as that key alone types
    // nothing.
    await expect.poll(focused, { message: `before ${key}` }).toMatch(expected)
    await page.keyboard.press(key)
  }
}

it('chooses among several found items, and returns to the search after each step', async () => {
  await open('abstractSales')
  const search = page.getByLabel('Search Item')
  await search.fill('naan')
  await walk(['Search Item', 'Enter'], [/naan/, 'ArrowDown'], [/naan/, 'ArrowUp'], [/naan/, 'ArrowDown'])
  // Cuts off everything from the price on, leaving the name that the status message repeats.
  const second = (await focused()).replace(/Rs .*/, '')
  await page.keyboard.press('Enter')
  await page.getByRole('status').getByText(`${second}: 1`).waitFor()

  await page.getByRole('button', { name: /^Edit / }).click()
  await page.getByRole('dialog').getByRole('spinbutton').first().press('Enter')
  await walk(['Search Item', 'Shift'])

  await page.getByRole('button', { name: 'Quick Pay' }).press('Enter')
  await page
    .getByRole('alertdialog', { name: 'Confirmation', description: 'Confirm quick payment' })
    .waitFor()
  // Escape declines the payment, so the order is still there to be deleted.
  await walk(['OK', 'Escape'], ['Search Item', 'Shift'])
  await page.getByRole('button', { name: 'Delete' }).press('Enter')
  await walk(['Search Item', 'Shift'])
})

it('leads only into the view that is in front, and back to the search from a category that was opened', async () => {
  await open('sales')
  // The view in the background has to hold tiles already, though unseen; otherwise the arrow keys
  // could not go astray into it.
  await page.locator('.scroll.waiting .tile').first().waitFor({ state: 'attached' })
  await walk(['Search Item', 'ArrowDown'], [/Show Items/, 'Enter'], ['Search Item', 'ArrowDown'])
  await walk([/Add to cart/, 'ArrowUp'], ['Search Item', 'Shift'])
})

it('goes on with the order of a taken table, and reaches every line of its bill', async () => {
  const openTable = async () => {
    await open('restaurant')
    await page.getByLabel('Search Table').fill('1')
    await page.keyboard.press('Enter')
  }
  await openTable()
  // A free table asks for its guests first. On the second visit it is taken, and the focus starts
  // on its order, whose text begins with a time.
  await page.getByLabel('No. Of Guests').press('Enter')
  for (const dish of ['Dal tadka', 'Upma']) {
    await page.getByLabel('Search Items').fill(dish)
    await page.keyboard.press('Enter')
  }
  await page.getByRole('button', { name: 'SEND TO KITCHEN' }).press('Enter')
  await walk(['OK', 'Enter'], ['Search Table', 'Shift'])

  await openTable()
  await walk([/^\d\d:\d\d/, 'Enter'], ['Search Items', 'Shift'])
  await page.getByRole('button', { name: 'More' }).press('Enter')
  await page.getByRole('menuitem', { name: 'Make Bill' }).press('Enter')
  await page.getByRole('button', { name: 'Make Payments' }).waitFor()
  await page.locator('.bill-line').first().focus()
  // The arrows go from line to line, while Tab goes into the line, to its buttons.
  await walk([/Dal tadka/, 'ArrowDown'], [/Upma/, 'Tab'], ['One less', 'Shift'])
})

it('goes on with an amount that the screen writes anew after the last listener, as in Firefox', async () => {
  await open('abstractSales')
  await page.getByLabel('Search Item').fill('Garlic naan')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Make Payments' }).click()
  const amount = page.getByLabel('Amount Tendered:')
  // Set by script, as the field's text is when the screen rewrites it: '.7' becomes '0.7'.
  await amount.evaluate((field: HTMLInputElement) => {
    field.value = '.7'
    field.dispatchEvent(new Event('input', { bubbles: true }))
  })
  await page.keyboard.press('5')
  // Holds only if the caret stayed behind the rewritten text; from the front, the 5 would give
  // '50.7'.
  expect(await amount.inputValue()).toBe('0.75')
})

it('takes a typed amount in place of the one that is due, also after a click into its field', async () => {
  await page.getByRole('button', { name: 'Back', exact: true }).click()
  await page.getByRole('button', { name: 'Make Payments' }).click()
  const amount = page.getByLabel('Amount Tendered:')
  // The field has to get the focus by itself; a click made earlier would hide it if it did not.
  await expect.poll(() => amount.evaluate((field) => field === document.activeElement)).toBe(true)
  await amount.click()
  await page.keyboard.type('7.50')
  expect(await amount.inputValue()).toBe('7.50')
  await amount.click()
  await page.keyboard.press('End')
  await page.keyboard.type('1')
  // After End, the key is added instead of replacing the text, and the third decimal stays.
  expect(await amount.inputValue()).toBe('7.501')
})

it('takes the next bill number in place of the one that is shown, and shows no bill without a number', async () => {
  await open('salesreturns')
  const number = page.getByLabel('Id', { exact: true })
  const bill = page.locator('.bill-of h2')
  for (const typed of ['2', '3']) {
    await number.click()
    await page.keyboard.type(typed)
    await page.keyboard.press('Enter')
    // No other digit may stand before the number: if 3 were added to the 2 instead of replacing
    // it, '23' would not match.
    await bill.filter({ hasText: new RegExp(`^\\D*${typed}$`) }).waitFor()
  }
  await number.click()
  // One Backspace is enough only because the click has selected the whole number.
  await page.keyboard.press('Backspace')
  await bill.waitFor({ state: 'detached' })
})

it('leaves what is typed in sight when a phone opens its keyboard', async () => {
  await open('abstractSales')
  await page.getByLabel('Search Item').fill('Garlic naan')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Make Payments' }).click()
  await page.setViewportSize({ width: 360, height: 640 })
  await page.getByRole('button', { name: 'Advance' }).click()
  const field = page.getByLabel('Spot Discount (%):')
  await field.focus()
  // The keyboard of a phone takes away height while the field has the focus, here 300 of 640
  // pixels.
  await page.setViewportSize({ width: 360, height: 340 })
  const isOnTop = () =>
    field.evaluate((field) => {
      const { x, y, width, height } = field.getBoundingClientRect()
      // Also false when the middle of the field lies outside the window, where no element is
      // found, or when something covers it.
      return document.elementFromPoint(x + width / 2, y + height / 2) === field
    })
  await expect.poll(isOnTop).toBe(true)
})
