/*
 * Sells goods in a retail shop on a phone-sized page and on a desktop-sized one. The first test
 * pays in parts on the phone and watches the stock on the desktop; the others work the desktop by
 * keyboard and by simulated scans. All tests share one shop and both pages, and the last one
 * begins by cancelling the sale that the third leaves in payment. Checks of the bill and the stock
 * poll, as updates arrive after the key or click that caused them.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let cashier: Page
let colleague: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop({ appType: 'retail' })])
  cashier = await openTill(await newDevice(browser), shop)
  const desktop = await newDevice(browser)
  colleague = await openTill(desktop, shop)
  await colleague.setViewportSize({ width: 1280, height: 800 })
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

/**
 * Takes the last match in the document, which is how a button of a dialog is told from one of the
 * same name on the page beneath.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

async function search(page: Page, text: string) {
  await page.getByLabel('Search Item').fill(text)
  await page.keyboard.press('Enter')
}

/** Without a wait between the keys: a scanner is quick, however busy the machine is. */
const scan = (code: string) =>
  Promise.all([...code, 'Enter'].flatMap((key) => [colleague.keyboard.down(key), colleague.keyboard.up(key)]))
/**
 * Compares the whole list in order, so an extra, missing or doubled line fails too.
 */
const bill = (goods: string[]) =>
  expect.poll(() => colleague.locator('.bill-line .full-name').allTextContents()).toEqual(goods)

it('sells on a phone, part by part, while another till sees the stock fall', async () => {
  for (const till of [cashier, colleague]) await till.getByText('Sales', { exact: true }).last().click()
  await colleague.getByLabel('Search Item').fill('Besan')
  const stock = colleague.getByRole('button', { name: /^Besan/ }).getByText(/^Stock:/)
  // The number behind the label: a text of Stock:40 gives 40. It is read before the sale because
  // the test does not know the opening stock.
  const before = Number((await stock.textContent())!.slice('Stock:'.length))

  // Besan goes in twice and Ghee once, which makes 3 items and takes 2 from the stock of Besan.
  for (const item of ['Besan', 'Ghee', 'Besan']) await search(cashier, item)
  await cashier.getByRole('button', { name: 'Cart, 3 items' }).click()
  // The button that pays the rest appears under the finger.
  await cashier
    .getByRole('button', { name: 'Make Payments', exact: true })
    .dblclick({ position: { x: 20, y: 5 }, delay: 50 })
  // A part of the sum. The next Pay settles the rest, which is then cancelled and paid once more
  // before the check out.
  await cashier.getByLabel('Amount Tendered:').fill('100')
  await press(cashier, 'Pay')
  await cashier.getByRole('cell', { name: '100.00' }).waitFor()
  await press(cashier, 'Pay')
  await press(cashier, 'Cancel the payment by Cash')
  await press(cashier, 'Pay')
  await press(cashier, 'Check Out')
  await press(cashier, 'OK')
  await cashier.getByRole('heading', { name: 'Sales Receipt' }).waitFor()
  // Read on the other till, which was not touched since the sale began.
  await expect.poll(() => stock.textContent()).toBe(`Stock:${before - 2}`)

  await press(cashier, 'Close')
  await cashier.getByRole('button', { name: 'Cart, 0 items' }).waitFor()
})

it('sells on a desktop without a mouse', async () => {
  const { keyboard } = colleague
  await search(colleague, 'Ghee')
  await colleague.locator('.bill').getByText('Ghee 500 ml').waitFor()
  const isOnQuickPay = () => colleague.evaluate(() => document.activeElement?.id === 'quickPayButton')
  // Tab gets at most 12 steps to reach the button. If it is not reached, Enter lands elsewhere and
  // the wait for the question fails.
  for (let stops = 0; stops < 12 && !(await isOnQuickPay()); stops++) await keyboard.press('Tab')
  await keyboard.press('Enter')
  await colleague.getByText('Confirm quick payment').waitFor()
  await keyboard.press('Enter')
  await colleague.getByRole('heading', { name: 'Sales Receipt' }).waitFor()
  await keyboard.press('Enter')
  // Closing the receipt must put the focus back in the search field, ready for the next item
  // without a mouse.
  await expect.poll(() => colleague.evaluate(() => document.activeElement?.id)).toBe('serchItemEle')
  await colleague.getByText('Rs 0.00').waitFor()

  // Letters go through the types of payment until Enter chooses one.
  await search(colleague, 'Ghee')
  await colleague.locator('.bill').getByText('Ghee 500 ml').waitFor()
  await colleague.getByRole('button', { name: 'Make Payments' }).press('Enter')
  await colleague.getByLabel('Payment Type').focus()
  // The pause of 60 ms makes this typing by hand, in contrast to scan, which sends its keys
  // without waiting.
  await keyboard.type('Cheque', { delay: 60 })
  await keyboard.press('Enter')
  // No field is clicked before this. The Enter that chose Cheque must have moved the focus to the
  // amount, and the digits must replace what stood there.
  await keyboard.type('9999', { delay: 60 })
  await expect.poll(() => colleague.getByLabel('Amount Tendered:').inputValue()).toBe('9999')
  // The digits must not have gone on searching the types of payment.
  expect(await colleague.getByLabel('Payment Type').inputValue()).toBe('Cheque')
  await press(colleague, 'Back')
  await press(colleague, 'More')
  await colleague.getByRole('menuitem', { name: 'Cancel Sale' }).click()
  await press(colleague, 'OK')
  await colleague.getByText('Rs 0.00').waitFor()
})

it('puts each scanned article on the right bill, or refuses it in sight, whatever is open', async () => {
  await scan('8910005')
  await bill(['Chana dal 1 kg'])
  // Takes the single piece off, so the bill is empty and the next scan stands on it alone.
  await press(colleague, 'One less')
  await scan('8910006')
  await bill(['Urad dal 1 kg'])
  await press(colleague, 'Quick Pay')
  await colleague.getByText('Confirm quick payment').waitFor()
  // A scan ends with Enter, which could answer the open question. The OK further down still has to
  // find that question unanswered.
  await scan('8910007')
  await colleague.getByText('Sugar 1 kg was scanned, but not added: answer this first').waitFor()
  await press(colleague, 'OK')
  await colleague.getByRole('heading', { name: 'Sales Receipt' }).waitFor()
  // The receipt is still open. Both scans have to start the next bill, without anyone pressing
  // Close.
  for (const code of ['8910008', '8910009']) await scan(code)
  await bill(['Jaggery 500 g', 'Iodised salt 1 kg'])

  await press(colleague, 'Make Payments')
  await colleague.getByLabel('Amount Tendered:').click()
  await scan('8910010')
  // The field has the focus, but it must show the amount and none of the scanned digits 8910010.
  await expect.poll(() => colleague.getByLabel('Amount Tendered:').inputValue()).toBe('234')

  // Not awaited here, because the listener has to be in place before the wheel turns. It reports
  // 100 ms after the event, which gives a change of the value time to show.
  const scrolled = colleague.evaluate(
    () => new Promise<void>((done) => addEventListener('wheel', () => setTimeout(done, 100), { once: true })),
  )
  await colleague.mouse.wheel(0, 120)
  await scrolled
  // A wheel turned over a focused number field can step its value; the amount must stay as it was.
  expect(await colleague.getByLabel('Amount Tendered:').inputValue()).toBe('234')
})

it('opens the pieces above the edit of their line again and again, and lets scans pass afterwards', async () => {
  const dialog = (name: RegExp) =>
    colleague.locator('dialog').filter({ has: colleague.getByRole('heading', { name }) })

  // The page still shows the payment from the test before, so that sale is left and cancelled
  // first.
  await press(colleague, 'Back')
  await press(colleague, 'More')
  await colleague.getByRole('menuitem', { name: 'Cancel Sale' }).click()
  await press(colleague, 'OK')
  await bill([])
  await scan('FP-1001')
  await bill(['Feature phone'])

  const [edit, pieces] = [dialog(/^Batches of/), dialog(/^Add Unique Item/)]
  // The second round shows that closing both dialogs left nothing behind that stops them from
  // opening again.
  for (const _ of [1, 2]) {
    await press(colleague, 'Edit Feature phone')
    // A click on the quantity opens the pieces above the edit, so they are closed in the reverse
    // order.
    await edit.getByLabel('Quantity').click()
    await pieces.getByRole('button', { name: 'Finish' }).click()
    await edit.getByRole('button', { name: 'Close' }).click()
  }
  await search(colleague, 'Feature phone')
  await pieces.getByRole('button', { name: 'Add to Cart' }).first().click()
  // Puts the focus in a field that takes text, the hardest place for a scan to be told from
  // typing.
  await pieces.getByLabel('search item by UID').click()
  await scan('8910008')
  // The phone has two lines, one from the scan and one from the dialog, and the last scan adds its
  // own article behind them.
  await bill(['Feature phone', 'Feature phone', 'Jaggery 500 g'])
})
