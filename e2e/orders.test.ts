/*
 * Runs a restaurant's orders through the browser from the taking of the order to its payment. In
 * the first test the page logged in as ravi sends an order for payment and the page with the
 * default login collects the money; the second test packs and bills a delivery on ravi's page
 * alone. Both tests share one shop and the same two pages, so the second starts from what the
 * first left open and moves on by address.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let orders: Page
let money: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop({ appType: 'restaurant' })])
  orders = await openTill(await newDevice(browser), shop, 'ravi')
  money = await openTill(await newDevice(browser), shop)
  await money.setViewportSize({ width: 1280, height: 800 })
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
/**
 * Changing only the hash moves the page without loading it anew, so what it holds in memory
 * survives.
 */
const open = (page: Page, address: string) =>
  page.evaluate((hash) => void (location.hash = hash), `#/app/${address}`)

async function fill(page: Page, customer: string) {
  await page.getByText(customer, { exact: true }).click()
  await page.getByLabel('Search Item').fill('Garlic naan')
  await page.keyboard.press('Enter')
  // The name of the button also checks the count: it matches once the cart holds one item.
  await page.getByRole('button', { name: 'Cart, 1 items' }).click()
}

it('takes an order at one counter, and the money at another', async () => {
  await open(money, 'counterOrder')
  await money.getByText('Aditi Naik', { exact: true }).click()
  expect(
    await money.getByRole('button', { name: 'Send For Payment' }).isDisabled(),
    'with an empty cart',
  ).toBe(true)
  await open(money, 'counterPayment')
  await open(orders, 'counterOrder')
  await fill(orders, 'Aditi Naik')
  await press(orders, 'Send For Payment')

  await money.getByText('Aditi Naik', { exact: true }).click()
  // The order matters: the first OK comes before the payment, the second after the kitchen ticket,
  // and a name that has not appeared yet is waited for.
  for (const button of ['OK', 'Make Payments', 'Pay', 'Send KOT', 'OK']) await press(money, button)
  await money.getByText('Customer: Aditi Naik').waitFor()
  await press(money, 'Close')
  await money.getByText('No order is waiting.').waitFor()
})

it('packs a delivery, and bills it when it has arrived', async () => {
  await open(orders, 'homeDeliveryRetail')
  await fill(orders, 'Aditi Rai')
  for (const button of ['Make Delivery', 'OK', 'Close']) await press(orders, button)

  await press(orders, 'More')
  await orders.getByRole('menuitem', { name: 'Order for Payment' }).click()
  await orders.getByRole('dialog').getByText('Aditi Rai').click()
  for (const button of ['OK', 'Pay', 'Check Out-(Delivered)', 'OK']) await press(orders, button)
  await orders.getByText(/SaleId:\s*POS/).waitFor()
})
