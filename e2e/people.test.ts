/*
 * Works through the shop's lists of people as the owner: a customer entered and deleted, customers
 * imported from a file, and an employee with fewer permissions. The tests share the owner's page,
 * and the first two end with Back so that the next finds the module names on the home page again.
 * The last one opens a second device for the new employee, which leaves the owner's login alone.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, type TestShop } from '../server/testing'
import { newDevice, openBrowser, openTill, typeLogin } from './till'

let browser: Browser
let shop: TestShop
let owner: Page

beforeAll(async () => {
  ;[browser, shop] = await Promise.all([openBrowser(), openTestShop()])
  owner = await openTill(await newDevice(browser), shop)
})
afterAll(() => Promise.all([browser.close(), shop.close()]))

const press = (name: string) => owner.getByRole('button', { name, exact: true }).last().click()
const choose = async (name: string) => {
  await press('More')
  await owner.getByRole('menuitem', { name }).click()
}

it('enters a customer, finds them in any field, and deletes them', async () => {
  await owner.getByText('Customers', { exact: true }).click()
  await choose('New Customer')
  await owner.getByLabel('First Name').fill('Gopalakrishnan')
  await owner.getByLabel('phone number').fill('98-4501 2376')
  await press('Tags')
  await owner.getByPlaceholder('Enter tag here').fill('caterer')
  // The last name is still empty, so this Submit cannot save. It has to bring the field into view,
  // because the next step fills it without opening its group.
  await press('Submit')
  // What is missing stands in a group that was closed.
  await owner.getByLabel('Last Name').fill('Venkataraman')
  await press('Tags')
  // The tag typed earlier was not added yet. It has to survive the refused Submit to be found by
  // the search below.
  await press('Add the tag')
  await press('Submit')
  await owner.getByText('"Customer saved"').waitFor()

  // Capitals find the tag written in small letters.
  await owner.getByPlaceholder('Search Customer').fill('CATERER')
  // The number was entered as 98-4501 2376 and is shown with its digits alone.
  await owner.getByText('9845012376').click()
  await press('Delete')
  await press('OK')
  // The search text still stands, so an empty result means that the one customer it matched is
  // gone.
  await owner.getByText('Nothing matches').waitFor()
  await press('Back')
})

it('imports a list once that was mended while its dialog was open', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'customers-'))
  const file = join(folder, 'customers.csv')
  const chooseFile = () => owner.locator('input[type=file]').setInputFiles(file)
  await owner.getByText('Customers', { exact: true }).click()
  await choose('Import Customers')
  await writeFile(file, 'first_name,last_name,phone_number\nZubin,Wadia,')
  await chooseFile()
  // The file changes on disk after it was chosen. The page holds a reference to the earlier state,
  // and Import must say so rather than take either version.
  await writeFile(file, 'first_name,last_name,phone_number\nZubin,Wadia,9845012399')
  await press('Import')
  await owner.getByText('The file has changed').waitFor()
  await press('Close')
  await chooseFile()
  // A double click must still import the single row once.
  await owner.getByRole('button', { name: 'Import', exact: true }).dblclick()
  await owner.getByText('All rows imported: 1').waitFor()
  expect(await owner.getByRole('dialog').count()).toBe(0)
  await rm(folder, { recursive: true })
  await press('Back')
})

it('shows employees only what they may open', async () => {
  await owner.getByText('Employees', { exact: true }).click()
  await choose('Create New Employee')
  await owner.getByLabel('Username').fill('Gita')
  // Labels match by part of their text, so the pattern is tied to the start to leave out Confirm
  // Password.
  await owner.getByLabel(/^Password/).fill('secret')
  await owner.getByLabel('Confirm Password').fill('secret')
  await owner.getByLabel('First Name').fill('Gita')
  await owner.getByLabel('Last Name').fill('Pai')
  await owner.getByLabel('Phone Number').fill('9845012377')
  await press('Set Permissions')
  await owner.getByLabel('Select Profile:').selectOption('Custom permission')
  await owner.getByRole('button', { name: 'Loyality' }).click()
  await owner.getByLabel('Allow None').check()
  await press('Submit')
  await owner.getByText('Successfully Created/ Updated Employee').waitFor()

  const till = await (await newDevice(browser)).newPage()
  await till.goto(shop.pageUrl)
  // The name was created as Gita and is typed in small letters here, so the login must accept
  // both.
  await typeLogin(till, 'gita', 'secret')
  // Counting does not wait. Without this line the check below could pass on a page that has not
  // drawn its modules yet.
  await till.getByText('Customers', { exact: true }).waitFor()
  expect(await till.getByText('Loyalty', { exact: true }).count()).toBe(0)
})
