/*
 * Follows one order for table 12 across two phones. The waiter enters it and loses the connection
 * while sending; the colleague's phone must then show it once, bill it and free the table. The
 * tests build on each other: the second pays the order that the first one left, and both keep
 * using the two pages opened on the floor view at the start.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let waiter: Page
let colleague: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop({ appType: 'restaurant' })])
  const open = async () => openTill(await newDevice(browser), shop)
  waiter = await open()
  colleague = await open()
  for (const page of [waiter, colleague]) await page.getByText('Restaurant', { exact: true }).last().click()
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
/**
 * The space after the number ends the match, so that a search for table 1 does not find table 12.
 */
const table = (page: Page, number: number) =>
  page.getByRole('button', { name: new RegExp(`^Table No ${number} `) })
/**
 * Reads table 12 again and again until the text is there, since the change comes from another
 * device.
 */
const untilFloor = (page: Page, text: string) =>
  expect.poll(() => table(page, 12).textContent()).toContain(text)

async function choose(...dishes: string[]): Promise<void> {
  for (const dish of dishes) {
    await waiter.getByLabel('Search Items').fill(dish)
    await waiter.keyboard.press('Enter')
  }
}

it('takes an order where the connection ends, and the kitchen gets it once', async () => {
  await table(waiter, 12).click()
  await waiter.getByLabel('No. Of Guests').fill('3')
  await press(waiter, 'New Order')
  // Dal tadka is entered twice on purpose: the cart below counts 3 items, not 2 dishes.
  await choose('Dal tadka', 'Upma', 'Dal tadka')
  await waiter.getByRole('button', { name: 'KOT Cart, 3 items' }).click()
  await waiter.getByText('Table No 12').waitFor()
  await press(waiter, 'SEND TO KITCHEN')
  // The connection goes between the question and its answer, so the OK is given offline and the
  // device has to keep the ticket until it is back online.
  await waiter.context().setOffline(true)
  await press(waiter, 'OK')
  await waiter.getByText('Table No 12: the ticket goes to the kitchen').waitFor()
  await waiter.context().setOffline(false)

  // The words run together because textContent joins neighbouring elements without a space.
  await untilFloor(colleague, 'No of orders: 1Guests: 3')
  await table(colleague, 12).click()
  // Row 0 is the heading, so this is the third cell of the first order. A ticket sent twice would
  // show here as more than 1.
  const tickets = colleague.getByRole('row').nth(1).getByRole('cell').nth(2)
  await expect.poll(() => tickets.textContent()).toBe('1')
  await press(colleague, 'Close')
})

it('bills the table on another phone', async () => {
  await table(colleague, 12).click()
  await colleague.getByRole('row').nth(1).click()
  await press(colleague, 'More')
  await colleague.getByRole('menuitem', { name: 'Make Bill' }).click()
  await press(colleague, 'Make Payments')
  await colleague.getByText('Please Collect').click()
  await press(colleague, 'Pay')
  await press(colleague, 'Next')
  const comment = colleague.getByLabel('Comment')
  await comment.fill('Birthday')
  // Going back and forward again must not lose the comment typed on the last step.
  await press(colleague, 'Back')
  await press(colleague, 'Next')
  expect(await comment.inputValue()).toBe('Birthday')
  await press(colleague, 'Check Out')
  await press(colleague, 'OK')
  await colleague.getByRole('heading', { name: 'Sales Receipt' }).waitFor()
  // The other phone sees the table freed while the receipt is still open here.
  await untilFloor(waiter, 'No of orders: 0Guests: 0')
  await press(colleague, 'Close')
  await table(colleague, 12).waitFor()
})
