/*
 * Follows an item through two tills of one shop: the owner enters, changes and deletes it, and the
 * watcher has to show each step without being touched. Both tills are logged in once and kept for
 * all tests, which therefore run in order and go on from the screen that the last one left.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let owner: Page
let watcher: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop()])
  const open = async () => {
    const page = await openTill(await newDevice(browser), shop)
    await page.getByText('Items', { exact: true }).click()
    return page
  }
  ;[owner, watcher] = await Promise.all([open(), open()])
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

/**
 * Of several buttons with the same name, the last in the document is pressed.
 */
const press = (till: Page, name: string) => till.getByRole('button', { name, exact: true }).last().click()
const search = (till: Page, text: string) => till.getByPlaceholder('Search Item').fill(text)
/**
 * The name may be just a part of the button's, so that a tile is found whatever else its name
 * holds.
 */
const tile = (till: Page, name: string) => till.getByRole('button', { name }).first()

it('enters, changes and deletes an item at one till while another one shows it', async () => {
  // Searched before the item exists, so that its tile has to appear in a result that is already on
  // show.
  await search(watcher, 'neem')
  await owner.getByLabel('More').click()
  await owner.getByText('New Item').click()
  await owner.getByLabel('Item Name').fill('Neem soap')
  await owner.getByLabel('Category *').selectOption({ index: 1 })
  await owner.getByLabel('Purchase Price *').fill('30')
  await owner.getByLabel('Selling Price', { exact: true }).fill('45.5')
  await owner.getByLabel('Batch ID').fill('N1')
  await owner.getByLabel('Quantity', { exact: true }).fill('12')
  await press(owner, 'Submit')
  await tile(watcher, 'Neem soap').getByText('Stock:12').waitFor()

  await search(owner, 'neem')
  await tile(owner, 'Neem soap').click()
  await press(owner, 'Edit Item')
  await owner.getByLabel('MRP *').fill('50')
  await owner.getByLabel('Selling Price', { exact: true }).fill('48')
  await press(owner, 'Submit')
  await tile(watcher, 'Neem soap').getByText('Rs 48.00').waitFor()

  await tile(owner, 'Neem soap').click()
  await press(owner, 'Delete Item')
  await press(owner, 'OK')
  // The item was the only match for 'neem', so its deletion has to empty the watcher's list.
  await watcher.getByText('Nothing matches').waitFor()
})

it.each([
  ['Sales', '8901234500018'],
  ['Purchases', '8901234500025'],
])('puts an item that is made for %s into that cart', async (module, barcode) => {
  await press(owner, 'Menu')
  await press(owner, module)
  // No item has this barcode yet: Enter, as a scanner sends it, brings up a question, and OK leads
  // to the form with the barcode filled in.
  await search(owner, barcode)
  await owner.keyboard.press('Enter')
  await press(owner, 'OK')
  expect(await owner.getByLabel('#Barcode').inputValue()).toBe(barcode)
  await owner.getByLabel('Item Name').fill(`Soap ${module}`)
  await owner.getByLabel('Category *').selectOption({ index: 1 })
  await owner.getByLabel('Purchase Price *').fill('30')
  await owner.getByLabel('Selling Price', { exact: true }).fill('45.5')
  await owner.getByLabel('Batch ID').fill('N1')
  await press(owner, 'Submit')
  // Nobody adds the item by hand: submitting the form has to put it into the cart.
  await owner.getByRole('button', { name: 'Cart, 1 items' }).waitFor()
})
