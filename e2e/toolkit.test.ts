/*
 * Drives the till in a real browser against a running test shop and checks what needs a browser to
 * be seen: focus, the history, the width of a table and the pages of a PDF. One browser and one
 * shop serve the whole file, so what a test writes to the shop is still there for the tests after
 * it. The first three tests work through a device of their own and close it at the end; the last
 * one opens the print page directly.
 */
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { sampleSale } from '@/printing/sampleSale'
import { openTestShop, storedDocument, visitor, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop()])
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

it('takes notes from the keyboard alone and keeps them on the device', async () => {
  const device = await newDevice(browser)
  const page = await openTill(device, shop)
  // Setting the hash moves the app without loading the page anew; `void` keeps the assigned text
  // from being sent back as a result.
  const openNotes = (till = page) => till.evaluate(() => void (location.hash = '#/app/notes'))
  await openNotes()
  await page.getByLabel('New Task').focus()
  for (const title of ['Order gloves', 'Call the dentist']) {
    // The focus is back on the button each time.
    await page.keyboard.press('Enter')
    await page.getByPlaceholder('What do you need to do?').fill(title)
    await page.keyboard.press('Enter')
    await page.getByRole('checkbox', { name: title }).waitFor()
  }
  await page.getByRole('checkbox', { name: 'Order gloves' }).press('Space')

  // A second page starts with nothing of the first one's memory, so the titles and the tick that
  // it shows must have been stored.
  const later = await openTill(device, shop)
  await openNotes(later)
  await later.getByRole('checkbox', { name: 'Order gloves', checked: true }).waitFor()
  await later.getByRole('checkbox', { name: 'Call the dentist', checked: false }).waitFor()
  await device.close()
})

it('asks once before work is lost, whichever way people leave it', async () => {
  const device = await newDevice(browser, { viewport: { width: 1280, height: 800 } })
  const page = await openTill(device, shop)
  // `exact` matters: a loose match for "Back" would find "Feedback" too. Of several buttons with
  // one name, the last in the document is pressed.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('Customers')
  await press('Feedback')
  // Looked for inside `main`, because the button pressed just before bears the same name.
  await page.locator('main').getByRole('button', { name: 'Feedback', exact: true }).click()
  await page.getByLabel('Question').fill('How was it?')
  const question = page.getByRole('alertdialog')
  const pressBack = () => page.evaluate(() => history.back())
  // Single steps back, a jump over several entries and buttons in the app must all lead to the
  // same question. From position 5, for example, `pickLogin` calls go(-3) and so aims at position
  // 2.
  const ways = {
    pressBack,
    // It comes second in the browser's list of pages.
    pickLogin: () => page.evaluate(() => history.go(2 - history.state.position)),
    goBack: () => press('Back'),
    openReports: () => press('Reports'),
    logOut: () => press('LogOut'),
  }
  for (const [name, leave] of Object.entries(ways)) {
    await leave()
    await question.waitFor()
    // Going back once more while the question is open must neither slip past it nor stack up a
    // second one: a single Cancel has to be enough.
    await pressBack()
    await press('Cancel')
    // Polled, because the address may be put right only a moment after the answer; the message
    // tells which way failed.
    await expect.poll(() => new URL(page.url()).hash, { message: name }).toBe('#/app/feedback-form')
    expect(await page.getByLabel('Question').inputValue()).toBe('How was it?')
  }
  await ways.openReports()
  await press('OK')
  await page.getByRole('heading', { name: 'Reports' }).waitFor()

  // A form above the screen as well; then the browser's button goes where it was meant to.
  await press('Customers')
  await press('More')
  await page.getByRole('menuitem', { name: 'New Customer' }).click()
  await page.getByLabel('First Name').fill('Gita')
  await pressBack()
  await press('Cancel')
  expect(await page.getByLabel('First Name').inputValue()).toBe('Gita')
  await pressBack()
  await press('OK')
  await page.getByRole('heading', { name: 'Reports' }).waitFor()
  // Reports was opened from the feedback form, so one step back must lead there. An entry left
  // over from the cancelled attempts would make it end elsewhere.
  await pressBack()
  await expect.poll(() => new URL(page.url()).hash).toBe('#/app/feedback-form')
  await device.close()
})

it('keeps the figures of a report in sight beside a name without end', async () => {
  const admin = visitor(shop)
  await admin.logIn('admin')
  await admin.call('POST', 'sales/additemRestApi', { item: 1 })
  // Sixty letters without a space give the table no place to break the line.
  const wcInfo = { name: 'W'.repeat(60), phone_number: '' }
  await admin.call('POST', 'sales/quickSaleRestApi', { amount_tendered: 9999, wcInfo })
  const device = await newDevice(browser)
  const page = await openTill(device, shop)
  await page.evaluate(() => void (location.hash = '#/app/detailedrep'))
  await page.getByRole('button', { name: 'Sale', exact: true }).click()
  await page.getByRole('button', { name: 'Submit' }).click()
  await page.getByRole('cell', { name: wcInfo.name }).waitFor()
  const table = page.locator('.table-frame')
  // The difference is what could be scrolled sideways; 0 means that every column fits into the
  // frame.
  expect(await table.evaluate((frame) => frame.scrollWidth - frame.clientWidth)).toBe(0)
  await device.close()
})

it('prints a bill of twenty lines with its signatures on one A4 page', async () => {
  const settings = await storedDocument<object>(shop, 'coredb', 'kassaroApplicationSettings_')
  // The first two lines of the sample take turns, numbered anew from 1 to 20.
  const cart = Array.from({ length: 20 }, (_, index) => ({ ...sampleSale.cart[index % 2]!, line: index + 1 }))
  const records = new URLSearchParams({
    serverSalesDataClone: JSON.stringify({ salesData: { ...sampleSale, cart } }),
    mergedConfigurationsData: JSON.stringify(settings),
  })
  const page = await browser.newPage()
  await page.goto(`${shop.url}/resourcesTemplates/invoiceUnified.html#${records}`)
  await page.getByText("Customer's signature").waitFor()
  // In latin1 each byte becomes one character, so a binary PDF can be searched as text.
  const pdf = (await page.pdf({ format: 'A4' })).toString('latin1')
  // The `\b` leaves out "/Type /Pages", the node that holds the pages together, which would
  // otherwise be counted as well.
  expect(pdf.match(/\/Type \/Page\b/g)).toHaveLength(1)
})
