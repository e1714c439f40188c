// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { SavedAppointment } from '@/documents/appointment'
import type { SaleState } from '@/documents/openSale'
import type { Sale } from '@/documents/trade'
import { storedDocument, visitor } from './testing'
import { useTestShop } from './useTestShop'

/**
 * Two sessions work on one salon shop: `desk` is the admin, and `chair` is a second visitor who
 * logs in as ravi before each test. The conflict tests need both, since each session has its own
 * open sale.
 */
const { shop, admin: desk } = useTestShop({ kind: 'salon' })
const chair = visitor(shop)
beforeEach(() => chair.logIn('ravi'))

const at = (hour: number) => `2027-01-05T${hour}:00:00.000Z`
const appointments = async () =>
  (await desk.call<{ value: SavedAppointment }[]>('GET', 'saloon/getAllAppointments')).body.map(
    ({ value }) => value,
  )
const find = async (id: string) => (await appointments()).find(({ _id }) => _id === id)

/**
 * Hands back the body whatever the status is, so a refusal doesn't throw here. The cancellation
 * test relies on that and compares the body with the text of the refusal.
 */
const sale = async (client: typeof desk, method: string, key: string, record?: object) =>
  (await client.call<SaleState>(method, key, record)).body

async function book(hour: number): Promise<string> {
  const known = (await appointments()).map(({ _id }) => _id)
  await sale(desk, 'POST', 'sales/additemRestApi', { item: 1 })
  const block = { line: 1, start: at(hour), end: at(hour + 1), employee: 'kavya', employeeCommission: 10 }
  await sale(desk, 'POST', 'saloon/setAppointmentData', block)
  await sale(desk, 'PUT', 'sales/suspendSaleRestApi')
  return (await appointments()).map(({ _id }) => _id).find((id) => !known.includes(id))!
}

it('keeps an appointment until it is billed, and bills it once', async () => {
  const id = await book(10)
  // Only the part of the id after the underscore is sent as `suspended_sale_id` here; the
  // cancellation test sends the whole id.
  const suspended_sale_id = id.split('_')[1]!
  expect((await find(id))?.sales_items).toMatchObject([
    { ItemType: 'Service', employeeCommission: 10, appointmentData: { start: at(10), employees: ['kavya'] } },
  ])
  expect(await sale(desk, 'GET', 'sales/allSuspendedSalesRestApi')).toEqual([])
  // Reading an appointment gives its total without opening it: the chair's own cart is still empty
  // two lines below.
  const { total } = await sale(chair, 'POST', 'saloon/getAppointmentById', { sale_id: id })
  expect(total).toBeGreaterThan(0)
  expect(await sale(chair, 'GET', 'sales/getSalesRestApi')).toMatchObject({ cart: [] })

  // Both tills have it; one changes it and puts it back in its place.
  for (const till of [desk, chair])
    await sale(till, 'POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id })
  // No employee is given, as only the time moves from 10 to 14 o'clock.
  const later = { line: 1, start: at(14), end: at(15) }
  await sale(chair, 'POST', 'saloon/setAppointmentData', later)
  await sale(chair, 'PUT', 'sales/suspendSaleRestApi')
  expect((await find(id))?.sales_items[0]?.appointmentData?.start).toBe(at(14))

  // Suspending emptied the chair's hands, so it must open the appointment again before it can bill
  // it.
  await sale(chair, 'POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id })
  const pay = { payment_type: 'Cash', amount_tendered: total, bQuickOrder: false }
  const { sale_id } = await sale(chair, 'POST', 'sales/quickSaleRestApi', pay)
  expect(await find(id)).toBeUndefined()
  // The first four characters of `sale_id` are a prefix that the id of the stored document doesn't
  // have.
  const stored = await storedDocument<Sale>(shop, 'maindb', `sale_${sale_id!.slice(4)}`)
  expect(stored.sale_items[0]).toMatchObject({ ItemType: 'Service', appointmentData: { start: at(14) } })
  // The desk still holds the copy that it opened before the chair billed the appointment. Paying
  // for that copy must fail, or the visit would be billed twice.
  expect(await desk.call('POST', 'sales/quickSaleRestApi', pay)).toMatchObject({
    status: 400,
    body: { message: 'This order is no longer open' },
  })
})

it('refuses to bill or to change what somebody else has changed meanwhile', async () => {
  const id = await book(12)
  const suspended_sale_id = id.split('_')[1]!
  // Both tills open the same state and add a line to their own copy. The chair saves first, which
  // makes the desk's copy outdated for suspending as well as for paying.
  for (const till of [desk, chair]) {
    await sale(till, 'POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id })
    await sale(till, 'POST', 'sales/additemRestApi', { item: 2 })
  }
  await sale(chair, 'PUT', 'sales/suspendSaleRestApi')
  const refusal = { status: 400, body: { message: expect.stringContaining('changed this appointment') } }
  expect(await desk.call('PUT', 'sales/suspendSaleRestApi')).toMatchObject(refusal)
  const pay = { payment_type: 'Cash', amount_tendered: 10_000 }
  expect(await desk.call('POST', 'sales/quickSaleRestApi', pay)).toMatchObject(refusal)
  // The booked service and the chair's item make two lines; a third would mean that the desk's
  // line had slipped in.
  expect((await find(id))?.sales_items).toHaveLength(2)
})

it('remembers what became of an appointment, and bills none that was cancelled', async () => {
  const id = await book(11)
  const setStatus = (status: string) => desk.call('PUT', 'saloon/updateStatus', { _id: id, status })
  await setStatus('arrived')
  expect((await find(id))?.status).toBe('arrived')
  await setStatus('cancelled')
  // A cancelled appointment can't be opened for billing, but setting it back to `booked` makes the
  // same call succeed below.
  const resumed = await sale(desk, 'POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id: id })
  expect(resumed).toBe('This sale is no longer suspended')
  await setStatus('booked')
  expect((await find(id))?.status).toBe('booked')
  expect(await sale(desk, 'POST', 'sales/unsuspendSaleRestApi', { suspended_sale_id: id })).toHaveProperty(
    'cart',
  )
})

it.each([
  [{ line: 9, start: at(10), end: at(11) }, 'This line is no longer in the sale'],
  [{ line: 1, start: at(11), end: at(11) }, 'An appointment ends after it begins'],
  [{ line: 1, start: at(10), end: at(11), employeeCommission: 101 }, 'A commission goes up to 100 percent'],
])('refuses %j', async (block, message) => {
  await sale(desk, 'POST', 'sales/additemRestApi', { item: 1 })
  expect(await desk.call('POST', 'saloon/setAppointmentData', block)).toMatchObject({ body: { message } })
})

it('keeps resources under the ids that clients gave them', async () => {
  // `_deleted` and `$index` must not reach the store, where CouchDB's `_deleted` would mark the
  // document as removed. The comparison below names each field expected, so a leftover one fails
  // the test.
  const resource = { _id: 'resource_1778733000000', name: 'Chair 9', _deleted: true, $index: 4 }
  await desk.call('POST', 'saloon/addAppointment', resource)
  expect(await storedDocument(shop, 'maindb', resource._id)).toEqual({
    _id: resource._id,
    _rev: expect.anything(),
    name: 'Chair 9',
  })
})
