// @vitest-environment node
import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { once } from 'node:events'
import { createServer, request as httpRequest, type IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { closeServer, listen } from './http'
import { startShop } from './shop'
import { storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

const { shop, admin: client } = useTestShop()

it('opens a session for the right password and lets employees do what their rights allow', async () => {
  const ravi = visitor(shop)
  expect(await ravi.call('GET', 'applicationSettings/getApplicationSettings')).toMatchObject({
    status: 401,
  })
  expect(await ravi.logIn('ravi', 'wrong')).toMatchObject({
    status: 401,
    body: { error: { message: 'Wrong user name or password' } },
  })

  const { body } = await ravi.logIn('ravi')
  expect(body.user).toMatchObject({ name: 'ravi', profile: '' })
  // The rights travel as JSON text inside roles, so they must be parsed before they can be
  // compared.
  expect(JSON.parse(body.user.roles[0]!)).toMatchObject({ reports: { viewOnMenu: false } })
  expect(await ravi.call('GET', 'applicationSettings/getApplicationSettings')).toMatchObject({
    statusText: 'OK',
  })
  // 403 and not 401: the session is known, but this employee lacks the right.
  expect(await ravi.call('GET', 'backUpAndRestore/listBackUps')).toMatchObject({ status: 403 })

  await ravi.call('POST', 'login/logOutRestApi')
  expect(await ravi.call('GET', 'kassaroUpdate/isUpdateAvailable')).toMatchObject({ status: 401 })
})

it('answers the requests of one session in the order in which they came', async () => {
  const answered: number[] = []
  const numbers = [1, 2, 3, 4, 5]
  await Promise.all(
    numbers.map(async (number) => {
      // The first body is about 3 MB and takes longest to arrive. Without the queue of the
      // session, the four short requests behind it could be answered earlier.
      const description = 'x'.repeat(number === 1 ? 3_000_000 : 1)
      await client.call('POST', 'globalConfigs/createRack', { name: `Rack ${number}`, description })
      answered.push(number)
    }),
  )
  expect(answered).toEqual(numbers)
})

it('keeps masters with numbers as numbers, and never gives an id twice', async () => {
  const create = async (kind: string, record: object) =>
    (await client.call<{ id: number }>('POST', `globalConfigs/create${kind}`, record)).body.id

  const id = await create('Tax', { name: 'cess', percent: 3 })
  // Sends what a form may send: the percent as text and a helper field $index. The stored tax must
  // have the number 12.5 and no $index.
  await client.call('PUT', 'globalConfigs/updateTax', { id, name: 'cess', percent: '12.5', $index: 4 })
  const tax = await storedDocument<{ $index?: number }>(shop, 'maindb', `tax_${id}`)
  expect(tax).toMatchObject({ id, name: 'CESS', percent: 12.5 })
  expect(tax).not.toHaveProperty('$index')
  await client.call('DELETE', 'globalConfigs/deleteTax', tax)
  // Deleting only marks the document, which stays stored under its id.
  expect(await storedDocument(shop, 'maindb', `tax_${id}`)).toMatchObject({ name: 'CESS', deleted: '1' })
  // The next tax gets id + 1 although the one before is deleted, so old references cannot come to
  // mean a new tax.
  expect(await create('Tax', { name: 'VAT', percent: 4 })).toBe(id + 1)
})

it('keeps masters apart and in use, and takes a change that comes with an old revision', async () => {
  // Gives the id on success and the message on refusal, so one expectation can check either
  // outcome.
  const call = async (method: string, key: string, record: object) => {
    const { status, body } = await client.call<{ message: string; id: number }>(
      method,
      `globalConfigs/${key}`,
      record,
    )
    return status === 200 ? body.id : body.message
  }
  const id = await call('POST', 'createUnit', { name: ' dozen ' })
  // The first name was sent with spaces around it; it clashes here because names are trimmed
  // before they are stored and compared.
  expect(await call('POST', 'createUnit', { name: 'dozen' })).toBe('dozen already exist')
  const unit = await storedDocument<{ name: string }>(shop, 'maindb', `unit_${id}`)
  expect(unit.name).toBe('dozen')
  await call('PUT', 'updateUnit', { ...unit, description: '12' })
  // `unit` was read before the first update, so its revision is outdated by now. Undefined means
  // success: the reply was 200 and carried no id, whereas a refusal would have given a message.
  expect(await call('PUT', 'updateUnit', { ...unit, description: 'twelve' })).toBeUndefined()
  expect(await storedDocument(shop, 'maindb', `unit_${id}`)).toMatchObject({ description: 'twelve' })
  await call('DELETE', 'deleteUnit', unit)
  // A deleted unit no longer blocks its name.
  expect(await call('POST', 'createUnit', { name: 'dozen' })).toBeTypeOf('number')

  const slab = await call('POST', 'createSlab', { name: 'Boots', rates: [{ min: 0, max: 9, percent: 5 }] })
  // Puts the new slab on an item, so that it counts as in use in the loop below.
  await client.call('PUT', 'items/update', { item: { item_id: 1, salesSlab: slab } })
  for (const [key, id] of Object.entries({ deleteCategory: 1, deleteTax: 1, deleteSlab: slab })) {
    expect(await call('DELETE', key, { id })).toMatch(/cannot be deleted: \d+ items? uses? it/)
  }
  expect(await call('DELETE', 'deleteUnit', { id: 1 })).toMatch('no other')
  // An empty max makes the rate incomplete, and the whole slab is refused.
  const rates = [{ min: 0, max: '', percent: 5 }]
  expect(await call('POST', 'createSlab', { name: 'Shoes', rates })).toMatch('enter min, max')
  expect(await call('POST', 'createCharge', { name: 'Packing', percent: 'much' })).toMatch('as a number')
  // Text that is no number is refused above, but a percent with three decimals is accepted.
  expect(await call('POST', 'createCharge', { name: 'Packing', percent: 12.345 })).toBeTypeOf('number')
})

it('numbers the values of an attribute in the order made', async () => {
  const values = [{ name: 'Cotton' }, { name: 'Silk' }]
  const { body } = await client.call('POST', 'globalConfigs/createVariant', { name: 'Cloth', values })
  // Existing values come back under their numbers, and an added one under a provisional key.
  // Cotton is deleted but keeps number 1, so Wool becomes 3 and no number changes its meaning.
  const changed = { 1: { name: 'Cotton', deleted: 1 }, 2: { name: 'Silk' }, new0: { name: 'Wool' } }
  await client.call('PUT', 'globalConfigs/updateVariant', { id: body.id, name: 'Cloth', values: changed })
  expect(await storedDocument(shop, 'maindb', `variant_${body.id}`)).toMatchObject({
    values: { 1: { name: 'Cotton', deleted: 1 }, 2: { name: 'Silk' }, 3: { name: 'Wool' } },
  })
})

it('stores the settings whole, and lets any employee register a terminal', async () => {
  const settings = async () =>
    (await client.call<Record<string, object>>('GET', 'applicationSettings/getApplicationSettings')).body
  // The field `added` is unknown to the server and must survive, since settings are stored whole.
  const changed = {
    ...(await settings()),
    ownersInfo: { company: 'New name', emailPassword: 'secret' },
    added: 1,
  }
  await client.call('PUT', 'applicationSettings/updateApplicationSettings', changed)
  // saveSettings blanks the password in the document and keeps it in the registers, so readers get
  // an empty string.
  const stored = { ownersInfo: { company: 'New name', emailPassword: '' }, added: 1 }
  expect(await settings()).toMatchObject(stored)
  // serverConfig hands out the same settings by another route, so the password must be blank there
  // too.
  const { body } = await client.call<Record<string, unknown>>('GET', 'core/kassaroRestApis')
  expect(body.serverConfig).toMatchObject({ applicationSettings: stored })

  const ravi = visitor(shop)
  await ravi.logIn('ravi')
  const save = (record: object) => ravi.call('PUT', 'applicationSettings/updateApplicationSettings', record)
  const withTerminal = { ...(await settings()), terminals: { 'Counter 2': {} } }
  // The terminal alone would be allowed; the changed ownersInfo makes the server refuse the whole
  // save.
  expect(await save({ ...withTerminal, ownersInfo: {} })).toMatchObject({ status: 403 })
  expect(await save(withTerminal)).toMatchObject({ status: 200 })
})

// The rows fail at different stages: settings with parts left out, a blank name, JSON that is null
// or cut off, broken JSON in a query, and percent signs that do not decode. Each must give 400
// with a readable sentence.
it.each([
  ['PUT', 'applicationSettings/updateApplicationSettings', '{"currencySymbol":1}', 'are incomplete'],
  ['POST', 'globalConfigs/createRack', '{"name":"  "}', 'enter a name'],
  ['POST', 'globalConfigs/createRack', 'null', 'could not be read'],
  ['POST', 'globalConfigs/createRack', '{"name":', 'could not be read'],
  ['GET', 'item_kits/itemKitsSaveRestApi?kitname=Box&listofItems[]={', undefined, 'could not be read'],
  ['GET', 'sales/splitBillRestApi?newSplitBill={', undefined, 'could not be read'],
  ['GET', 'items/%E0%A4%A', undefined, 'address could not be read'],
  ['GET', 'assets/%', undefined, 'address could not be read'],
])('refuses with a sentence: %s %s %s', async (method, path, body, sentence) => {
  // Plain fetch sends the body exactly as written in the row, broken JSON included; the cookie
  // gets it past the login check.
  const reply = await fetch(`${shop.url}/${path}`, { method, body, headers: { cookie: client.token() } })
  expect(reply.status).toBe(400)
  expect(await reply.json()).toMatchObject({ error: { message: expect.stringContaining(sentence) } })
})

it('reads no body of somebody whom it does not know', async () => {
  const upload = httpRequest(`${shop.url}/items/create`, { method: 'POST' })
  // The request is never ended, so a server that waited for the whole body would not answer and
  // the test would time out.
  upload.write('{')
  const [reply] = (await once(upload, 'response')) as [IncomingMessage]
  expect(reply.statusCode).toBe(401)
  // The upload is still open after the reply and has to be dropped by hand.
  upload.destroy()
})

it('mails only invoices and only to addresses', async () => {
  const { body } = await client.call('GET', 'applicationSettings/getApplicationSettings')
  const ownersInfo = { emailPassword: 'secret' }
  // Stores a mailbox password first, so that the end of the test can check that it does not leak
  // into the mail.
  await client.call('PUT', 'applicationSettings/updateApplicationSettings', { ...body, ownersInfo })
  const invoices = join(shop.folder, 'invoices')
  mkdirSync(invoices)
  writeFileSync(join(invoices, 'INV1.pdf'), 'invoice')
  writeFileSync(join(shop.folder, 'secret.pdf'), 'secret')
  // The link lies inside the invoices folder but leads out of it, so comparing the path's text
  // alone would let it through.
  symlinkSync(join(shop.folder, 'secret.pdf'), join(invoices, 'link.pdf'))
  const mail = (email: string, invoicePdf: string) =>
    client.call<{ error: { message: string } }>('PUT', 'common/sendEmail', {
      email,
      invoicePdf,
      ownerInfo: { name: 'Main shop', password: '' },
    })

  const anu = 'anu@example.com,'
  // A relative and an absolute way out, the link, a database file and a missing file are all
  // refused with 400.
  for (const path of [
    '../secret.pdf',
    join(shop.folder, 'secret.pdf'),
    'link.pdf',
    '../databases/CURRENT',
    'none.pdf',
  ]) {
    expect(await mail(anu, path)).toMatchObject({ status: 400 })
  }
  const refused = await mail('nobody,', 'INV1.pdf')
  // The message is itself JSON text with an error inside, hence the second parse.
  expect(JSON.parse(refused.body.error.message)).toEqual({
    error: { message: 'Please give an e-mail address' },
  })

  // An absolute path is accepted when it lies in the invoices folder. One bad address does not
  // stop the mail: it is reported, and the good one is still served.
  expect((await mail(`${anu}nobody,`, join(invoices, 'INV1.pdf'))).body).toEqual({ rejected: ['nobody'] })
  const outbox = join(shop.folder, 'outbox')
  const sent = readdirSync(outbox).map((name) => readFileSync(join(outbox, name), 'utf8'))
  // The dot does not match a line break, so exactly one line stands between the recipient and the
  // note on the password.
  const letter = /^To: anu@example.com\n.*\nMailbox password: known\n/
  expect(sent).toEqual(expect.arrayContaining(['invoice', expect.stringMatching(letter)]))
  // The password and the file outside the folder both contain this word, so one check covers both.
  expect(sent.join()).not.toContain('secret')
})

it('adds up expenses until the end of the last day', async () => {
  await client.call('PUT', 'expenses/saveExpenseCategory', { name: 'Tea' })
  // Months count from 0, so 7 is August.
  const firstDay = new Date(2026, 7, 1).getTime()
  const lastDay = new Date(2026, 7, 3).getTime()
  // One millisecond before the period, its first, its last, and the first one after it. Only the
  // middle two count: 2 × 20.5 = 41.
  for (const time of [firstDay - 1, firstDay, lastDay + 86_399_999, lastDay + 86_400_000]) {
    await client.call('PUT', 'expenses/saveExpense', { categoryId: 'exc_2', amount: '20.5', time })
  }
  // endDate is the midnight at which the last day begins, yet that whole day belongs to the
  // period.
  const period = { startDate: String(firstDay), endDate: String(lastDay) }
  expect((await client.call('GET', 'expenses/getExpensesForCatArr', period)).body).toEqual({
    categoryReport: { exc_1: { total: 0, count: 0 }, exc_2: { total: 41, count: 2 } },
    summary: { total: 41, count: 2 },
  })
})

it('says in one sentence why it cannot open', async () => {
  const blocker = createServer()
  // Port 0 lets the system choose a free port, which is then occupied for the shop below.
  const taken = await listen(blocker, '127.0.0.1', 0)
  const open = (folder: string, port = 0) => startShop({ dataFolder: folder, port, databasePort: 0 })
  await expect(open(join(shop.folder, 'second'), taken)).rejects.toThrow(`Port ${taken} is in use`)
  await closeServer(blocker)

  // The test's own shop is still running on this folder, so a second one must not open it.
  await expect(open(shop.folder)).rejects.toThrow('is open already')
  // A plain file stands where the data folder should be, so no folder can be made there.
  const file = join(shop.folder, 'file')
  writeFileSync(file, '')
  await expect(open(file)).rejects.toThrow('cannot be kept in')
  const damaged = join(shop.folder, 'damaged')
  mkdirSync(join(damaged, 'databases'), { recursive: true })
  // Overwrites a file that the database needs for opening, to imitate damage on the disk.
  writeFileSync(join(damaged, 'databases', 'CURRENT'), 'nonsense')
  await expect(open(damaged)).rejects.toThrow('is damaged; start with --fresh')
})
