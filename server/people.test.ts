// @vitest-environment node
import { expect, it } from 'vitest'
import type { AnyPerson, Employee } from '@/documents/person'
import { profiles } from './permissions'
import { storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

const { shop, admin } = useTestShop()

/**
 * The shape of a refusal: status 400, with its text inside error.
 */
const refused = (message: string) => ({ status: 400, body: { error: { message } } })

it('keeps who somebody is and what they owe, whatever a form sends', async () => {
  const anu = await storedDocument<AnyPerson>(shop, 'maindb', 'customer_3')
  // The form tries to clear the debt, sends a number for the phone and a text for the days,
  // repeats a tag and adds a field of the screen. The stored person must keep 288.34, have the
  // types put right, one "vip" and no $index.
  const sent = { ...anu, credit_balance: 0, phone_number: 98, by_days: '7', tags: ['vip', 'vip'], $index: 4 }
  await admin.call('PUT', 'customers/update', { customer: sent })
  const stored = await storedDocument<AnyPerson>(shop, 'maindb', 'customer_3')
  expect(stored).toMatchObject({ credit_balance: 288.34, phone_number: '98', by_days: 7, tags: ['vip'] })
  expect(stored).not.toHaveProperty('$index')
  // A tag that is new to the shop is added behind those it already offers.
  expect(await storedDocument(shop, 'maindb', 'customer_tags')).toMatchObject({
    tags: ['regular', 'wholesale', 'vip'],
  })
  // The balance that the form could not clear also keeps the customer from being deleted.
  expect(await admin.call('DELETE', 'customers/delete', { customer: { person_id: '3' } })).toMatchObject(
    refused('This person has an open balance'),
  )
})

it('never takes a doctor for the customer of the same number', async () => {
  // Customers and doctors are numbered separately, so the number 2 alone is not enough; the type
  // says which of them is meant.
  const doctor = { person_id: '2', type: 'doctor_' }
  // Without a type the number stands for a customer, and this request is refused.
  expect(await admin.call('DELETE', 'customers/delete', { customer: { person_id: '2' } })).toMatchObject({
    status: 400,
  })
  await admin.call('DELETE', 'customers/delete', { customer: doctor })
  // Deleting marks the document and leaves it in place.
  expect(await storedDocument(shop, 'maindb', 'doctor_2')).toMatchObject({ deleted: '1' })
})

it('says why a supplier is refused in a reply that is no failure', async () => {
  // Here the error is a plain text beside status 200, unlike the refusals elsewhere in these
  // tests.
  expect(await admin.call('POST', 'suppliers/create', { supplier: { person_id: '' } })).toMatchObject({
    status: 200,
    body: { error: 'Please enter a name' },
  })
})

/**
 * A row that can be imported; the cases below each spoil one field of it.
 */
const row = { first_name: 'Uma', phone_number: '9700000001', credit_limit: '500', tags: 'vip, new' }

it.each([
  [{ Phone: '97' }, 'Row 1: there is no column "Phone"'],
  [{ ...row, phone_number: '9.7E+09' }, 'Row 3: phone_number "9.7E+09" has more than digits'],
  [{ ...row, birth_date: '01/05/1990' }, 'Row 3: birth_date "01/05/1990" is no date like 2026-12-31'],
  [{ ...row, birth_date: '1990-06-31' }, 'Row 3: birth_date "1990-06-31" is no date like 2026-12-31'],
  [{ ...row, allow_credit: 'maybe' }, 'Row 3: allow_credit "maybe" is none of Yes, No'],
  [row, 'Row 3: Uma exists already'],
])('imports nothing of a file with %j', async (bad, message) => {
  // Rows are counted as in a spreadsheet, with the column names as row 1. The good row is row 2
  // and the bad one behind it row 3; an unknown column is reported for row 1. In the last case the
  // good row stands twice, so the second meets its own double.
  const data = 'Phone' in bad ? [bad] : [row, bad]
  expect(await admin.call('POST', 'customers/importCustomerRestApi', { data })).toMatchObject(
    refused(message),
  )
})

it('imports customers and suppliers, by the path that clients know', async () => {
  const path = 'kassaroRestSvc/index.php/suppliers/doExcelImportRestApi'
  // As other shops export it when "90" was typed for the year.
  const supplier = { ...row, birth_date: '0090-05-01T10:00Z' }
  // The year 0090 and the time behind the date must not stop the import.
  expect(await admin.call('POST', path, { data: [supplier] })).toMatchObject({
    body: { message: 'All rows imported: 1' },
  })
  // The wording of the file is turned into stored values: "Yes" into Allow, "By Days" into days,
  // "500" into a number and "vip, new" into two tags. The balance of 90,50 is dropped and stays 0.
  expect(
    await admin.call('POST', 'customers/importCustomerRestApi', {
      data: [{ ...row, credit_balance: '90,50', allow_credit: 'Yes', payment_terms: 'By Days', gender: '1' }],
    }),
  ).toMatchObject({
    body: { message: 'All rows imported: 1. Credit balances were left out: they come from bills' },
  })
  const { body } = await admin.call<{ custIds: AnyPerson[] }>('GET', 'customers/getCustomersRestApi')
  // The import does not tell the new number here, so the customer is looked up by name.
  const { person_id } = body.custIds.find(({ name }) => name === 'Uma')!
  expect(await storedDocument(shop, 'maindb', `customer_${person_id}`)).toMatchObject({
    allow_credit: 'Allow',
    payment_terms: 'days',
    gender: '1',
    credit_limit: 500,
    credit_balance: 0,
    tags: ['vip', 'new'],
  })
})

const gita = { name: 'gita', password: 'secret', first_name: 'Gita', phone_number: 98, profile: '' }
/**
 * CouchDB's naming for users: the login name behind a fixed prefix, in a database of their own.
 */
const savedGita = () => storedDocument<Employee>(shop, '_users', 'org.couchdb.user:gita')

it('lets an employee in with the rights given, and puts them out when deleted', async () => {
  const roles = [profiles.salesProfile]
  expect(await admin.call('POST', 'employees', { ...gita, roles })).toMatchObject({ body: { ok: true } })
  // The password must not be readable anywhere in the stored document.
  expect(JSON.stringify(await savedGita())).not.toContain('secret')
  // Each role is stored as a text that holds the whole tree of rights as JSON.
  expect(await savedGita()).toMatchObject({ phone_number: '98', roles: [JSON.stringify(roles[0])] })

  const client = visitor(shop)
  const logIn = (password = 'secret') =>
    client.call('POST', 'login/loginRestApi', { username: 'gita', password })
  // A probe that deletes nothing, as no supplier has this number: 403 means the right is missing,
  // 401 that nobody is logged in, and "no longer there" that the right was granted.
  const deleteSupplier = () => client.call('DELETE', 'suppliers/delete', { supplier: { person_id: 'none' } })
  await logIn()
  // The sales profile names no suppliers, so it grants nothing there.
  expect(await deleteSupplier()).toMatchObject({ status: 403 })

  // A profile brings its own rights, and they count from the next login.
  await admin.call('PUT', 'employees/gita', { ...gita, password: '', profile: 'managerProfile', roles })
  // The session still has the rights of its login. The empty password in the change keeps the old
  // one, which is why the next login with "secret" succeeds.
  expect(await deleteSupplier()).toMatchObject({ status: 403 })
  expect(await logIn()).toMatchObject({ status: 200 })
  expect(await deleteSupplier()).toMatchObject(refused('This person is no longer there'))

  await admin.call('DELETE', 'employees/gita')
  // Deleting the employee ends the running session too, not just later logins.
  expect(await deleteSupplier()).toMatchObject({ status: 401 })
  expect(await logIn()).toMatchObject({ status: 401 })
})

it.each([
  ['POST', 'employees', { ...gita, name: 'Gita' }, 'A username has small letters, digits and . _ - + @ only'],
  ['POST', 'employees', { ...gita, name: 'ravi' }, 'This username is taken'],
  ['POST', 'employees', { ...gita, password: '' }, 'Please type a new password'],
  ['PUT', 'employees/admin', { profile: '' }, 'Admin Role cannot be changed.'],
  ['DELETE', 'employees/admin', undefined, 'The administrator cannot be deleted'],
])('refuses %s %s %j', async (method, path, record, message) => {
  expect(await admin.call(method, path, record)).toMatchObject(refused(message))
})
