/*
 * Buys two items on a phone-sized page, then opens that purchase from the detailed report, saves
 * it again unchanged and compares the totals. Both rounds end in the same steps, from Finish to
 * the closing of the two papers. The test relies on a fresh shop, where today's report holds just
 * the purchase made here.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { chooseToday, newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let buyer: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop()])
  buyer = await openTill(await newDevice(browser), shop)
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

const press = (name: string) => buyer.getByRole('button', { name, exact: true }).last().click()
const heading = (name: string | RegExp) => buyer.getByRole('heading', { name, exact: true })

async function finish() {
  await press('Finish')
  await press('OK')
  await heading('Purchase Receipt').waitFor()
  await press('Close')
  // Both papers have a Close button and press takes the last match, so the receipt must be gone
  // before Close is pressed for the invoice.
  await heading('Purchase Receipt').waitFor({ state: 'hidden' })
  // It lay under the receipt.
  await heading('Purchase Invoice').waitFor()
  await press('Close')
}

it('buys on a phone, and edits the purchase from its report', async () => {
  await buyer.getByText('Purchases', { exact: true }).last().click()
  for (const item of ['Cough syrup', 'Aceclofenac']) {
    await buyer.getByLabel('Search Item').fill(item)
    await buyer.getByRole('button', { name: item }).first().click()
  }
  await buyer.getByRole('button', { name: 'Cart, 2 items' }).click()
  // Each time another line is the chosen one, and the lines move.
  for (const item of ['Cough syrup', 'Aceclofenac 100 mg']) {
    await press(`Edit ${item}`)
    await buyer.getByLabel('Batch ID').fill('N 1')
    // Reckoned from the current year so that the batch has not expired whenever the test runs: a
    // run in 2030 enters 2035-05-31.
    await buyer.getByLabel('Expiry Date').fill(`${new Date().getFullYear() + 5}-05-31`)
    await press('Submit')
    // The next Edit must not be pressed while this form is still open, or the fields of the old
    // line could be filled.
    await buyer.getByLabel('Batch ID').waitFor({ state: 'hidden' })
  }
  await press('Make Payments')
  await buyer.getByLabel('Invoice No:').fill('M 7')
  await press('Pay')
  await finish()
  // A finished purchase leaves an empty cart behind.
  await buyer.getByRole('button', { name: 'Cart, 0 items' }).waitFor()

  await buyer.evaluate(() => void (location.hash = '#/app/detailedrep'))
  await press('Purchases')
  await chooseToday(buyer)
  await press('Submit')
  const bill = buyer.locator('tbody tr')
  const total = await bill.locator('td').last().textContent()
  // A click needs exactly one matching row, so this also checks that the report shows one
  // purchase.
  await bill.click()
  await press('Edit')
  await heading(/^Edit Purchase \d+$/).waitFor()
  await buyer.getByRole('button', { name: 'Cart, 2 items' }).click()
  await press('Make Payments')
  await buyer.getByLabel('Invoice No:').waitFor()
  // Going on to the payments must not lose that this is an edit, or Finish would enter a new
  // purchase.
  await heading(/^Edit Purchase \d+$/).waitFor()
  await finish()
  await heading('Detailed Purchase Report').waitFor()
  expect(await bill.locator('td').last().textContent()).toBe(total)
})
