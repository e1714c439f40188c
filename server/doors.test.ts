// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { Agent, request as httpRequest, type IncomingMessage, type RequestOptions } from 'node:http'
import { join } from 'node:path'
import { describe, expect, it, vi } from 'vitest'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { permissionTree, profiles } from './permissions'
import { restKeys, type Key } from './rest/keys'
import { freePort, storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

// The requests below are mostly meant to be refused, and what is logged meanwhile would bury the
// results.
vi.spyOn(console, 'warn').mockImplementation(() => {})
vi.spyOn(console, 'error').mockImplementation(() => {})

/**
 * The port is chosen before the shop starts, because the shop is told to listen on it and the
 * tests for order mails and the live day call it directly.
 */
const orderMailPort = await freePort()
const { shop, admin } = useTestShop({ orderMailPort })

/**
 * These two sets of rights do not contain each other. The test about giving rights needs that:
 * neither account may do what the other may.
 */
const settingsAlone = permissionTree({ applicationSettings: ['installUpdate'] })
const hiring = permissionTree({ sales: ['makeSale'], employees: ['create', 'view', 'update', 'delete'] })

/**
 * Creates the account as the owner and logs in with a second client, so the returned client holds
 * only the employee's session. The answer to the creation is not checked; the login that must give
 * 200 shows that name and password work. The returned logIn takes another password, for tests that
 * change it.
 */
async function employee(name: string, rights: object, password = 'secret', of = shop) {
  const [client, owner] = [visitor(of), visitor(of)]
  const form = { name, password, first_name: name, profile: '', roles: [rights] }
  await owner.logIn('admin')
  await owner.call('POST', 'employees', form)
  const logIn = (typed = password) =>
    client.call('POST', 'login/loginRestApi', { username: name, password: typed })
  expect(await logIn()).toMatchObject({ status: 200 })
  return { ...client, logIn }
}

/**
 * A bare request without a session. The path is passed as an option and so goes out as written,
 * while a parsed URL would resolve the ".." in it. The body is thrown away by resume(), which
 * leaves status and headers to look at and lets the connection finish.
 */
const send = (port: number | string, path: string, { headers, ...options }: RequestOptions = {}) =>
  new Promise<IncomingMessage>((resolve, reject) =>
    httpRequest({ port, path, headers, ...options }, (reply) => resolve(reply.resume()))
      .on('error', reject)
      .end(),
  )

it('answers whatever address it is asked for, on every port', async () => {
  const ports = [orderMailPort, new URL(shop.url).port, new URL(shop.dbUrl).port]
  // Among the paths are broken percent signs, bytes that are not UTF-8 (%ff makes
  // decodeURIComponent throw), empty segments and names that objects inherit. What the answer says
  // does not matter, as long as it is no failure of the server.
  for (const port of ports)
    for (const path of ['//', '//%', '/%ff', '/core//..//', '/?%', '/__proto__/constructor'])
      expect((await send(port, path)).statusCode).toBeLessThan(500)
  // An ordinary request afterwards shows that the shop is still running.
  expect(await admin.call('GET', 'licence/pingtestApi')).toMatchObject({ status: 200 })
})

// Both marks are tried: _deleted, with which CouchDB removes a document, and deleted: '1', by
// which the shop itself passes over a record.
it.each([
  [
    'PUT',
    'customers/update',
    { customer: { person_id: '3', first_name: 'Gone', _deleted: true } },
    'customer_3',
  ],
  ['PUT', 'globalConfigs/updateTax', { id: 1, name: 'GST', percent: 5, deleted: '1' }, 'tax_1'],
  ['PUT', 'items/updateBatch', { item: { item_id: 3, _deleted: true, deleted: '1' } }, 'item_3'],
])('deletes nothing by a mark: %s %s %j', async (method, key, record, id) => {
  await admin.call(method, key, record)
  // The answer to the request is left open, since a mark may be ignored or the record refused.
  // What counts is that the document can still be read under its id and bears no mark.
  const stored = await storedDocument<{ error?: string }>(shop, 'maindb', id)
  expect(stored).toMatchObject({ _id: id })
  expect(stored.deleted).toBeUndefined()
})

// Each row names something that is no customer's number, such as the id of an item. The answer has
// to be 400, so the record is turned down as wrong and does not end in a failure.
it.each([
  ['POST', 'crm/visit', { date: '2026-05-14T04:30:00.000Z', customers: [{ _id: 'item_3', name: 'Anu' }] }],
  ['DELETE', 'customers/delete', { customer: { person_id: 'tags' } }],
  ['POST', 'sales/addCustomer2OrdersRestApi', { customer_id: 'tags' }],
])('takes nothing else for a customer: %s %s', async (method, key, record) => {
  expect(await admin.call(method, key, record)).toMatchObject({ status: 400 })
})

it('removes the value of an attribute, but not the attribute, by a mark', async () => {
  const created = { name: 'Cut', values: [{ name: 'Slim' }, { name: 'Wide' }] }
  const { id } = (await admin.call('POST', 'globalConfigs/createVariant', created)).body
  // The values were created as a list but are stored under numbers from 1, so key 1 is "Slim".
  // Only that one is sent, and "Wide" under 2 has to survive although the request leaves it out.
  const values = { 1: { name: 'Slim', deleted: 1 } }
  await admin.call('PUT', 'globalConfigs/updateVariant', { id, name: 'Cut', values, deleted: '1' })
  const stored = await storedDocument(shop, 'maindb', `variant_${id}`)
  expect(stored).toMatchObject({ values: { 1: { deleted: 1 }, 2: { name: 'Wide' } } })
  // The same request also carried a mark for the attribute as a whole, which must not be stored.
  expect(stored.deleted).toBeUndefined()
})

// '1e999' turns into Infinity when read as a number, while 1e300 is finite and has to be refused
// for its size. The text has 200,000 characters. The last record is small, but its 1,500 lists
// stand one inside the other.
it.each([
  ['an endless number', 'items/saveInventoryRestApi', { item_id: 3, newQuantity: '1e999' }],
  ['a number that nobody counts to', 'items/saveInventoryRestApi', { item_id: 3, newQuantity: 1e300 }],
  [
    'a long text',
    'customers/update',
    { customer: { person_id: '3', first_name: 'A', comments: 'x'.repeat(2e5) } },
  ],
  [
    'what is nested deeper than devices can store',
    'customers/update',
    {
      customer: {
        person_id: '3',
        first_name: 'A',
        comments: JSON.parse('['.repeat(1500) + ']'.repeat(1500)),
      },
    },
  ],
])('refuses %s', async (_case, key, record) => {
  expect(await admin.call('PUT', key, record)).toMatchObject({ status: 400 })
})

// Goes through the whole table of keys, so a newly added one is covered without a change here. If
// it is open to everybody on purpose, it has to be added to the list below. The module "login" is
// left out.
it('leaves open to every employee only what changes nothing but their own', async () => {
  const nobody = await employee('guest', permissionTree({}))
  const open: string[] = []
  for (const [module, keys] of Object.entries<Record<string, Key>>(restKeys))
    for (const [name, key] of Object.entries(keys))
      for (const method of ['POST', 'PUT', 'DELETE'] as const)
        if (key[method] && module !== 'login') {
          // An empty record is enough, because any status but 403 counts as open: even a 400 shows
          // that the request got past the check of rights.
          const { status } = await nobody.call(method, `${module}/${name}`, {})
          if (status !== 403) open.push(`${module}/${name}`)
        }
  // The comparison heeds the order, which is that of restKeys. A key that is open for two methods
  // would appear twice.
  expect(open).toEqual([
    'applicationSettings/updateApplicationSettings',
    'items/validateUniqueDetails',
    'items/validateBulkUniqueDetails',
    'sales/cancel_saleRestApi',
    'receivings/cancelReceivingsRestApi',
    'saloon/getAppointmentById',
  ])
})

it('refuses records of another form than any client sends, and changes nothing', async () => {
  await admin.call('POST', 'sales/additemRestApi', { item: 3 })
  const before = await admin.call('GET', 'sales/getSalesRestApi')
  // The first entry is valid and the second is not. If entries were applied one by one, the
  // quantity of 9 would remain in the sale although the answer is 400; the comparison with the
  // sale as it was before rules that out.
  expect(await admin.call('POST', 'sales/editItemRestApi', [{ line: 1, quantity: 9 }, null])).toMatchObject({
    status: 400,
  })
  expect(await admin.call('GET', 'sales/getSalesRestApi')).toEqual(before)
})

it('lets nobody without the right sell, take up or delete what others have put aside', async () => {
  const nobody = await employee('nobody', permissionTree({}))
  await admin.call('POST', 'sales/additemRestApi', { item: 3 })
  await admin.call('PUT', 'sales/suspendSaleRestApi')
  const list = () => admin.call<{ sale_id: number }[]>('GET', 'sales/allSuspendedSalesRestApi')
  const [{ sale_id }] = (await list()).body as [{ sale_id: number }]
  for (const [method, key] of [
    ['POST', 'sales/unsuspendSaleRestApi'],
    ['DELETE', 'sales/deleteSuspendedSale'],
    ['GET', 'counterOrders/deleteOrderRestApi'],
    ['GET', 'homedelivery/deleteHomeDeliveryRestApi'],
    ['GET', 'licence/pingtestApi'],
  ] as const) {
    // One record serves all five calls, each of which finds its own field in it. The restart
    // matters for the ping, which without it is an ordinary question.
    const record = { suspended_sale_id: sale_id, sale_id, restart: true }
    expect(await nobody.call(method, key, record)).toMatchObject({ status: 403 })
  }
  // A 403 alone would not show that the sale was left in place, so the owner looks at the list
  // again.
  expect((await list()).body).toHaveLength(1)
})

it('lets whoever corrects past sales finish them, and no new ones', async () => {
  const bookkeeper = await employee('books', permissionTree({ sales: ['salesHistory'], reports: [] }))
  // The million tendered covers whatever the cart costs, so a refusal cannot come from too little
  // money.
  const finish = ({ call }: Pick<typeof admin, 'call'>, more = {}) =>
    call('POST', 'sales/quickSaleRestApi', { amount_tendered: 1e6, ...more })
  await admin.call('POST', 'sales/additemRestApi', { item: 3 })
  const saleId = (await finish(admin)).body.sale_id
  await bookkeeper.call('PUT', 'sales/initSalesEdit', { saleId })
  // The bookkeeper may finish this cart because it belongs to a sale that was opened for
  // correction. The same call with a fresh cart and no saleIdToEdit is refused two lines on.
  expect(await finish(bookkeeper, { saleIdToEdit: saleId })).toMatchObject({ status: 200 })
  await bookkeeper.call('POST', 'sales/additemRestApi', { item: 3 })
  expect(await finish(bookkeeper)).toMatchObject({ status: 403 })
})

it('lets nobody change a stored bill who may only make and see them', async () => {
  const trader = await employee(
    'trader',
    permissionTree({ sales: ['makeSale', 'salesHistory'], purchases: [] }),
  )
  // The records are empty and name no bill, yet the answer has to be 403: the right is judged
  // before the content. The key is passed to expect so that a failure tells which call it was.
  for (const [method, key] of [
    ['GET', 'sales/deleteSaleRestApi'],
    ['DELETE', 'sales/deleteSale'],
    ['GET', 'sales/saveEditSalesRestApi'],
    ['PUT', 'sales/initSalesEdit'],
    ['PUT', 'sales/rejectSale'],
    ['GET', 'receivings/deleteRecvRestApi'],
    ['DELETE', 'receivings/deletePurchase'],
    ['GET', 'receivings/saveRecvEditRestApi'],
    ['PUT', 'receivings/initEditPurchase'],
    ['PUT', 'receivings/rejectPurchase'],
  ] as const)
    expect(await trader.call(method, key, {}), key).toMatchObject({ status: 403 })
})

it('leaves a suspended sale with its payments to those who may cancel them', async () => {
  const taker = await employee('taker', permissionTree({ orderCounter: [] }))
  await admin.call('POST', 'sales/additemRestApi', { item: 3 })
  // A payment is added before the sale is put aside, since the payment is what the taker must not
  // be able to make disappear.
  await admin.call('POST', 'sales/add_paymentRestApi', { payment_type: 'Cash', amount_tendered: 5 })
  await admin.call('PUT', 'sales/suspendSaleRestApi')
  const list = () => admin.call<{ sale_id: number }[]>('GET', 'sales/allSuspendedSalesRestApi')
  const suspended_sale_id = (await list()).body.at(-1)!.sale_id
  // Taking the sale up and cancelling it might each be refused or not; neither answer is checked.
  // Only the outcome counts: the sale is the last in the list again, under the same number.
  await taker.call('POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id })
  await taker.call('POST', 'sales/cancel_saleRestApi')
  expect((await list()).body.at(-1)).toMatchObject({ sale_id: suspended_sale_id })
})

describe('in a restaurant', () => {
  // A second shop of another type runs beside the first, with an admin of its own. Helpers that
  // use the outer shop by default must be given this one.
  const { shop: restaurant, admin: cashier } = useTestShop({ appType: 'restaurant' })

  it.each(['hotel', 'homeDelivery', 'paymentCounter'])(
    'lets whoever has the right "%s" alone sell',
    async (module) => {
      // The password is written out only because the shop comes after it among the parameters.
      const seller = await employee(
        module.toLowerCase(),
        permissionTree({ [module]: [] }),
        'secret',
        restaurant,
      )
      const { body } = await seller.call('POST', 'sales/additemRestApi', { item: 3 })
      // Pays exactly the total that the cart reported, so the sale can be finished at once.
      const cash = { payment_type: 'Cash', amount_tendered: body.total }
      expect(await seller.call('POST', 'sales/quickSaleRestApi', cash)).toMatchObject({ status: 200 })
    },
  )

  it.each([
    ['runner', {}],
    ['auditor', { reports: [] }],
  ])('keeps the payments of an order from a %s who may take none', async (name, more) => {
    const waiter = await employee(
      name,
      permissionTree({ tables: ['takeOrder'], ...more }),
      'secret',
      restaurant,
    )
    // The length of the name gives each run a table of its own: 900 + 6 = 906 for "runner" and 900
    // + 7 = 907 for "auditor".
    const place = { table_no: 900 + name.length, order_no: 1 }
    const cash = { payment_type: 'Cash', amount_tendered: 5 }
    await cashier.call('POST', 'tables/createTableRestApi', place)
    await waiter.call('POST', 'sales/additemRestApi', { item: 3 })
    await waiter.call('POST', 'sales/saveTableOrderRestApi', { ...place, isNewOrder: true })
    // Both load the order before the payment is made, so the waiter works on a cart that was taken
    // up without it.
    for (const till of [cashier, waiter])
      await till.call('POST', 'sales/loadAllOrderItemBeforeCheckOutRestApi', place)
    await cashier.call('POST', 'sales/add_paymentRestApi', cash)

    // The waiter tries to remove the cash, to add a cheque and to delete the order. Only the last
    // answer is checked here; the bill below, with its single payment of 5 in cash, settles the
    // other two.
    await waiter.call('GET', 'sales/delete_paymentRestApi', { payment_id: 'Cash' })
    await waiter.call('POST', 'sales/add_paymentRestApi', { ...cash, payment_type: 'Cheque' })
    expect(await waiter.call('POST', 'sales/deleteOrdersOfTableRestApi', place)).toMatchObject({
      status: 403,
    })
    expect((await cashier.call('GET', 'sales/getOrderBill', place)).body.payments).toEqual([
      { payment_type: 'Cash', payment_amount: 5 },
    ])
  })

  // The counterpart to the test before: the same right to take orders is enough to take up a sale
  // without payments again.
  it('gives a waiter back what the shop put aside', async () => {
    const waiter = await employee('waiter', permissionTree({ tables: ['takeOrder'] }), 'secret', restaurant)
    await waiter.call('POST', 'sales/additemRestApi', { item: 3 })
    await waiter.call('PUT', 'sales/suspendSaleRestApi')
    const { body } = await waiter.call<{ sale_id: number }[]>('GET', 'sales/allSuspendedSalesRestApi')
    const suspended_sale_id = body.at(-1)!.sale_id
    expect(await waiter.call('POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id })).toMatchObject({
      body: { cart: [{ item_id: 3 }] },
    })
  })
})

it('lets whoever manages the items change the settings of items, and no others', async () => {
  const keeper = await employee('keeper', permissionTree({ itemManagement: [] }))
  const { body } = await keeper.call('GET', 'applicationSettings/getApplicationSettings')
  // Sends the complete settings back with one section exchanged, as the right is judged by what
  // differs and not by what is sent.
  const save = (sections: object) =>
    keeper.call('PUT', 'applicationSettings/updateApplicationSettings', { ...body, ...sections })
  expect(await save({ itemSettings: { allowExpiredStockSale: true } })).toMatchObject({ status: 200 })
  expect(await save({ ownersInfo: { company: 'Mine' } })).toMatchObject({ status: 403 })
})

it('lets nobody give rights, or reach a login, beyond what they may do themselves', async () => {
  const manager = await employee('manager', hiring)
  const owner = await employee('owner', settingsAlone)
  const hire = (name: string, rights: object) =>
    manager.call('POST', 'employees', { name, password: 'x', first_name: name, profile: '', roles: [rights] })
  expect(await hire('cashier', permissionTree({ sales: ['makeSale'] }))).toMatchObject({ status: 200 })
  // A pharmacy has no tables: whoever hires has no right to them, and nobody needs one.
  const withTables = permissionTree({ sales: ['makeSale'], takeAway: ['makeSale'], tables: ['takeOrder'] })
  expect(await hire('other', withTables)).toMatchObject({ status: 200 })
  // Objects inherit these names, so a lookup by name could find something where no employee
  // exists. They are refused as invalid with 400, not for want of rights.
  for (const name of ['__proto__', 'constructor'])
    expect(await hire(name, permissionTree({}))).toMatchObject({ status: 400 })
  expect(await hire('friend', profiles.adminProfile!)).toMatchObject({ status: 403 })
  // The rights are the same as those of "cashier", who was accepted above, so it is the name that
  // is refused here.
  expect(await hire('admin_pharmacy', permissionTree({ sales: ['makeSale'] }))).toMatchObject({ status: 403 })
  const raise = { first_name: 'M', profile: 'adminProfile' }
  // Raising oneself is refused just like hiring somebody with more rights.
  expect(await manager.call('PUT', 'employees/manager', raise)).toMatchObject({ status: 403 })
  // Whoever sets a password can log in with it. The manager may therefore not reset that of
  // "owner" either, who has few rights, but one that the manager lacks.
  for (const username of ['owner', 'admin'])
    expect(await manager.call('POST', 'login/resetPassword', { username, password: 'x' })).toMatchObject({
      status: 403,
    })
  expect(await manager.call('DELETE', 'employees/owner')).toMatchObject({ status: 403 })

  // The right to the settings is enough to make a backup and to list it, but not to put it back. A
  // restore brings back logins and rights along with the rest, so it needs more.
  await owner.call('POST', 'backUpAndRestore/takeBackUp')
  const [restoreLocation] = (await owner.call<string[]>('GET', 'backUpAndRestore/listBackUps')).body
  for (const key of [
    'backUpAndRestore/restoreBackUp',
    'demoApp/resetKassaroDbs',
    'demoApp/createDemoEmployee',
  ])
    expect(await owner.call('POST', key, { restoreLocation })).toMatchObject({ status: 403 })
})

it('takes the right to one thing in a module for no more than that', async () => {
  const { applicationSettings, ...others } = permissionTree({ applicationSettings: ['installUpdate'] })
  // allowAll is set to false by hand, which leaves installUpdate as the one right within the
  // module. Everything tried below lies outside it, even in the same module.
  const rights = { ...others, applicationSettings: { ...applicationSettings, allowAll: false } }
  const updater = await employee('updater', rights)
  const { body } = await updater.call('GET', 'applicationSettings/getApplicationSettings')
  for (const [method, key, record] of [
    ['GET', 'sales/deleteWholeSaleRestApi'],
    ['POST', 'demoApp/runTaxnsMaker', { sales: 1 }],
    ['GET', 'licence/pingtestApi', { restart: true }],
    ['PUT', 'applicationSettings/updateApplicationSettings', { ...body, ownersInfo: {} }],
  ] as const)
    expect(await updater.call(method, key, record)).toMatchObject({ status: 403 })
  // Seeing customers does not include writing to them.
  const onlooker = await employee('onlooker', permissionTree({ customers: ['view'] }))
  expect(await onlooker.call('POST', 'crm/create', {})).toMatchObject({ status: 403 })
})

it('registers the one terminal in front of somebody who may set nothing', async () => {
  const clerk = await employee('clerk', permissionTree({}))
  const settings = async () =>
    (await clerk.call<SettingsDocument>('GET', 'applicationSettings/getApplicationSettings')).body
  const register = async (...names: string[]) => {
    const { terminals, ...more } = await settings()
    const added = Object.fromEntries(names.map((name) => [name, {}]))
    // Sends the known terminals along with the new ones, so the record for "Counter" still
    // contains "Conter".
    const record = { ...more, terminals: { ...terminals, ...added } }
    return clerk.call('PUT', 'applicationSettings/updateApplicationSettings', record)
  }
  expect(await register('One', 'Two')).toMatchObject({ status: 403 })
  // Both are accepted one after the other, but only the later one remains: a misspelt name can be
  // corrected without any right to the settings, and terminals do not pile up.
  for (const name of ['Conter', 'Counter']) expect(await register(name)).toMatchObject({ status: 200 })
  expect((await settings()).terminals).toEqual({ Counter: {} })
})

it('reads no more than a request can need, and nothing from those who may not ask', async () => {
  const guest = await employee('visitor', permissionTree({}))
  const text = ['x'.repeat(3e6)]
  // The text would be too large for many a request, yet the answer is 403: rights come before
  // reading. The next call is one that the list above shows open to everybody, so there the size
  // decides.
  expect(await guest.call('POST', 'items/import', text)).toMatchObject({ status: 403 })
  expect(await guest.call('POST', 'saloon/getAppointmentById', text)).toMatchObject({ status: 413 })
  // An import may be larger than other requests, but has a limit too: 16 million characters are
  // beyond it.
  expect(await admin.call('POST', 'items/import', { items: [] })).not.toMatchObject({ status: 413 })
  expect(await admin.call('POST', 'items/import', ['x'.repeat(16e6)])).toMatchObject({ status: 413 })
})

it('reads one large body at a time, and sells meanwhile', async () => {
  const seller = await employee('mailer', profiles.salesProfile!)
  // Announces three million bytes and waits to be asked for them. Once "continue" arrives, the
  // server has begun to read this body, and since none of it is sent, the reading goes on until
  // the request is destroyed.
  const headers = { cookie: seller.token(), 'content-length': 3e6, expect: '100-continue' }
  const slow = httpRequest(`${shop.url}/common/sendEmail`, { method: 'PUT', headers }).on('error', () => {})
  await new Promise((resolve) => slow.on('continue', resolve).flushHeaders())
  const answered = vi.fn()
  const next = admin.call('POST', 'items/import', ['x'.repeat(3e6)]).then(answered)
  // Half a second is long enough for the import to be answered if it did not wait its turn. The
  // question about the sale, which has no large body, has to get through in the meantime.
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(await admin.call('GET', 'sales/getSalesRestApi')).toMatchObject({ status: 200 })
  expect(answered).not.toHaveBeenCalled()
  slow.destroy()
  // If the broken request kept its place, this would never end and the test would run out of time.
  await next
})

it('takes names that every object knows for ordinary ones', async () => {
  const sell = async (payment_type: string) => {
    const { body } = await admin.call('POST', 'sales/additemRestApi', { item: 3 })
    return admin.call('POST', 'sales/quickSaleRestApi', { payment_type, amount_tendered: body.total })
  }
  for (const name of ['__proto__', 'constructor']) {
    expect(await sell(name)).toMatchObject({ status: 200 })
    // The sale with such a payment type is valid, but there is no stock under such a key. Finding
    // an inherited property in its place would let the change through.
    const batch = { item: { item_id: 3, stockKey: name, sellingPrice: 1 } }
    expect(await admin.call('PUT', 'items/updateBatch', batch)).toMatchObject({ status: 400 })
    const change = { item_id: 3, stockKey: name, newQuantity: 1 }
    expect(await admin.call('PUT', 'items/saveInventoryRestApi', change)).toMatchObject({ status: 400 })
  }
  const { body } = await admin.call<{ paysummary: object[] }>('GET', 'sales/manageRestApi')
  // The summary has to list the two names as payment types of their own, each counted once.
  for (const payment_type of ['__proto__', 'constructor'])
    expect(body.paysummary).toContainEqual({ payment_type, payment_amount: expect.any(Number), count: 1 })
  // A fresh object shows whether anything was written to the prototype that all plain objects
  // share.
  expect({}).not.toHaveProperty('payment_type')
  expect({}).not.toHaveProperty('sellingPrice')

  expect(await sell('Gift Card')).toMatchObject({ status: 400 })
})

it('puts out whoever came in with a password that is changed or restored, in the same moment', async () => {
  // Two clients are logged in to one account, so that the change of password has to end both
  // sessions.
  const old = await employee('asha', profiles.salesProfile!)
  const own = await employee('asha', profiles.salesProfile!)
  await admin.call('POST', 'backUpAndRestore/takeBackUp')
  // Takes the last backup in the list, as others may have been made before. It was written while
  // the password was still "secret".
  const [restoreLocation] = (await admin.call<string[]>('GET', 'backUpAndRestore/listBackUps')).body.slice(-1)

  await admin.call('POST', 'login/resetPassword', { username: 'asha', password: 'new' })
  for (const client of [old, own])
    expect(await client.call('GET', 'sales/getSalesRestApi')).toMatchObject({ status: 401 })
  expect(await old.logIn('new')).toMatchObject({ status: 200 })

  // The restore is not awaited, so the twenty requests arrive while it is under way. The first
  // ones may still succeed; the last has to be refused, because the session belongs to a password
  // that the restored data no longer hold.
  const restored = admin.call('POST', 'backUpAndRestore/restoreBackUp', { restoreLocation })
  const meanwhile = await Promise.all(
    Array.from({ length: 20 }, () => old.call('POST', 'sales/additemRestApi', { item: 3 })),
  )
  expect(await restored).toMatchObject({ status: 200 })
  expect(meanwhile.at(-1)).toMatchObject({ status: 401 })
  expect(await old.logIn('new')).toMatchObject({ status: 401 })
  expect(await old.logIn('secret')).toMatchObject({ status: 200 })
})

it('logs out whoever is no longer logged in', async () => {
  // Without a session the answer is still 200 and not 401, so a client whose session has ended can
  // log out like any other.
  expect(await visitor(shop).call('POST', 'login/logOutRestApi')).toMatchObject({ status: 200 })
})

it('makes whoever guesses passwords wait, and nobody else', async () => {
  // Each guess comes from a new visitor, so the count cannot hang on a session.
  const guess = () => visitor(shop).logIn('ravi', 'guess')
  for (let count = 0; count < 5; count++) expect(await guess()).toMatchObject({ status: 401 })
  const start = performance.now()
  // The sixth guess is left running while the admin logs in. It has to take more than 900 ms, the
  // admin's login less, so the wait may not hold up other requests.
  const next = guess()
  await visitor(shop).logIn('admin')
  const others = performance.now() - start
  expect(await next).toMatchObject({ status: 401 })
  expect(performance.now() - start).toBeGreaterThan(900)
  expect(others).toBeLessThan(900)
})

it('keeps a private note of any length, and from other devices', async () => {
  // Seven characters repeated 2,000 times make 14,000, and each takes three bytes in UTF-8, so the
  // note is long in bytes as well.
  const notes = 'ಬ್ಯಾಂಕ್'.repeat(2000)
  await admin.call('GET', 'customers/SaveNotesRestApi', { notes })
  expect(await admin.call('GET', 'customers/getNotesRestApi')).toMatchObject({ body: { results: { notes } } })
  expect(await storedDocument(shop, 'coredb', 'notepad_admin')).toMatchObject({ error: 'not_found' })
})

it('sends orders for pages of its own machine alone, under a head that nobody extends', async () => {
  const path = '/kassaroRestSvc_retail/PHPMailer/examples/gmail_sample.php'
  const query = new URLSearchParams({
    emailid: 'a@example.com',
    email: 'b\r\nBcc: c@example.com',
    Content: 'x',
  })
  const order = (headers: Record<string, string>) => send(orderMailPort, `${path}?${query}`, { headers })
  // Each header alone has to be enough for a refusal: a foreign origin, the "null" that browsers
  // send for pages without one, a foreign host name, and the browser's own word that the request
  // comes from another site.
  for (const headers of [
    { origin: 'http://example.com' },
    { origin: 'null' },
    { host: 'example.com' },
    { 'sec-fetch-site': 'cross-site' },
  ])
    expect((await order(headers as never)).statusCode).toBe(403)
  expect((await order({ origin: shop.url })).statusCode).toBe(200)
  const mails = readdirSync(join(shop.folder, 'outbox'))
  // One mail stands for the one accepted order; the four refused ones have left nothing behind.
  expect(mails).toHaveLength(1)
  // The address contained a line break followed by a Bcc line. No line of the stored mail may
  // begin that way, or the sender of a form could add recipients.
  expect(readFileSync(join(shop.folder, 'outbox', mails[0]!), 'utf8')).not.toMatch(/^Bcc/m)
})

it('shows the day to pages of its own machine alone', async () => {
  const ask = (origin: string) =>
    send(orderMailPort, '/socket.io/?EIO=4&transport=polling', { headers: { origin } })
  // The same handshake is answered or refused by its origin alone.
  expect((await ask(shop.url)).statusCode).toBe(200)
  expect((await ask('http://example.com')).statusCode).toBe(403)
})

it('goes on answering on a connection after a request that was too large', async () => {
  // With a single socket that is kept open, the second request goes over the connection of the
  // first as long as the server leaves it open. Any unread rest of the large body would then be
  // taken for the start of the next request.
  const agent = new Agent({ keepAlive: true, maxSockets: 1 })
  const logIn = (body: string) =>
    new Promise<IncomingMessage>((resolve, reject) =>
      httpRequest(`${shop.url}/login/loginRestApi`, { method: 'POST', agent }, (reply) =>
        resolve(reply.resume()),
      )
        .on('error', reject)
        .end(body),
    )
  expect((await logIn('x'.repeat(2e6))).statusCode).toBe(413)
  expect((await logIn(JSON.stringify({ name: 'admin', password: 'admin123' }))).statusCode).toBe(200)
  // The kept connection would otherwise stay open after the test.
  agent.destroy()
})
