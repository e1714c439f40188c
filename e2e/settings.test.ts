/*
 * Changes categories and settings on one till and expects another till, with the same form open,
 * to follow without a reload. The owner's page acts and the watcher's page is mostly read. Both
 * tests open the form on both pages from the home page, so the first one has to go back there at
 * its end.
 */
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { homeTitle, newDevice, openBrowser, openTill } from './till'

let browser: Browser
let shop: TestShop
let owner: Page
let watcher: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop()])
  const open = async () => openTill(await newDevice(browser), shop)
  ;[owner, watcher] = await Promise.all([open(), open()])
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

/**
 * Takes the first match in the document, where several buttons can carry the same name.
 */
const press = (till: Page, name: string) => till.getByRole('button', { name, exact: true }).first().click()

async function openOnBoth(module: string, card: string): Promise<void> {
  for (const till of [owner, watcher]) {
    await till.getByText(module).click()
    await press(till, card)
  }
}

it('shows a category made at one till on another that has the list open', async () => {
  await openOnBoth('Item Management', 'Change Categories Settings')
  await watcher.getByText('Details', { exact: true }).click()
  await owner.getByLabel('Category name').fill('Eye drops')
  await press(owner, 'Submit')
  // The options of a closed list do not count as visible, so it is enough that the entry is in the
  // document.
  await watcher.getByRole('option', { name: 'Eye drops' }).waitFor({ state: 'attached' })
  for (const till of [owner, watcher]) await till.goBack()
})

it('shows a changed setting on another till, until a restored backup or a factory reset takes it back', async () => {
  await openOnBoth('Store Config', 'Change Settings')
  const nameOn = (till: Page) => till.getByLabel('Company Name')
  // Polls the watcher's field, as the new value reaches it some time after the owner's Submit.
  const isSeen = (name: string) => expect.poll(() => nameOn(watcher).inputValue()).toBe(name)
  const rename = async (name: string) => {
    await nameOn(owner).fill(name)
    await press(owner, 'Submit')
    await isSeen(name)
  }
  // Kept before the first change, because this is the name that the factory reset has to bring
  // back.
  const first = await nameOn(owner).inputValue()
  await rename('Corner Pharmacy')

  await press(owner, 'Backup and Restore Settings')
  // Taken while the name is Corner Pharmacy, so restoring it must undo the later change and not
  // the earlier one.
  await press(owner, 'Take Backup')
  await press(owner, 'Close')
  await press(owner, 'Change Settings')
  await rename('Changed by mistake')
  await press(owner, 'Backup and Restore Settings')
  await press(owner, 'Restore')
  // The backup is found by a name that starts with a year. The click needs a single match, so
  // there must be just one backup.
  await owner.getByRole('button', { name: /^\d{4}-/ }).click()
  await press(owner, 'OK')
  await isSeen('Corner Pharmacy')
  await press(owner, 'Close')

  await press(owner, 'Open to Reset')
  await press(owner, 'Reset All Database')
  for (let left = 5; left > 0; left--) {
    // The warnings count down from 5 to 1. Waiting for each heading keeps an OK from falling on
    // the warning before it.
    await owner.getByRole('heading', { name: `Warning ${left}` }).waitFor()
    await press(owner, 'OK')
  }
  for (const notice of ['After DB-RESET', 'NOW']) {
    await owner.getByText(`Please Restart The Application ${notice}`).waitFor()
    await press(owner, 'OK')
  }
  await owner.getByRole('heading', { name: homeTitle }).waitFor()
  // The watcher never left its form, so the reset has to reach a page that is already open.
  await isSeen(first)
})
