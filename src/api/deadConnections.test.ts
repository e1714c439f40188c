import { expect, it, vi } from 'vitest'
import type { SavedAppointment } from '@/documents/appointment'
import type { SaleState } from '@/documents/openSale'
import { rootState } from '@/state/rootState'
import { usePracticeShop } from '@/testing/practiceShop'
import { customersServerApis } from './customersServerApis'
import { homeDeliveryServerApis } from './homeDeliveryServerApis'
import { endWaitingSoon } from './http'
import { startLineWatch } from './lineWatch'
import { loginServerApis } from './loginServerApis'
import { reportsServerApis } from './reportsServerApis'
import { restaurantServerApis } from './restaurantServerApis'
import { salesServerApis } from './salesServerApis'
import { saloonServerApis } from './saloonServerApis'
import { takeOrderServerApis } from './takeOrderServerApis'

usePracticeShop(() => {}, 'restaurant')

const send = globalThis.fetch

/** The first request to each key goes out on a connection that died. Resolves with what sends it late. */
function loseFirst(keys: RegExp) {
  const seen = new Set<string>()
  const late: (() => Promise<Response>)[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    const [key] = String(url).match(keys) ?? []
    if (!key || seen.has(key)) return send(url, init)
    seen.add(key)
    late.push(() => send(url, { ...init, signal: undefined }))
    return new Promise<never>((_, reject) => {
      init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason))
    })
  })
  return late
}

const order = { table_no: 501, order_no: 1 }

async function openOrders() {
  const { custIds } = (await reportsServerApis.getCustomersApi()) as { custIds: { person_id: string }[] }
  const customer_id = custIds[0]!.person_id
  const choose = () => salesServerApis.addItem2CartApi({ item: 1 })
  await restaurantServerApis.createTableApi({ table_no: order.table_no })
  await choose()
  const ticket = { request_id: 'first', table_no: order.table_no, isNewOrder: true, isItEditKot: false }
  await takeOrderServerApis.saveTableOrderApi(ticket)
  const { orderItems } = (await takeOrderServerApis.getItemsForTableOrderApi(order)).data
  await choose()
  const delivery = (await salesServerApis.saveDeliveryRetailApi({ customer_id })) as SaleState
  await choose()
  const [start, end] = ['2027-01-05T10:00:00Z', '2027-01-05T11:00:00Z'].map((time) => new Date(time))
  const block = { line: 1, start: start!, end: end!, employees: [], employeeCommission: 0 }
  await saloonServerApis.setAppointmentData(block)
  await salesServerApis.suspendSalesApi()
  const [appointment] = await saloonServerApis.getAllAppointments()
  return {
    customer_id,
    ticket: orderItems[0]!.doc.sale_id,
    delivery: delivery.sale_id!,
    appointment: (appointment!.value as SavedAppointment)._id.replace('suspendedSale_', ''),
  }
}

it('asks again for whatever tills wait for; what comes late on a dead connection fills no cart', async () => {
  const { customer_id, ticket, delivery, appointment } = await openOrders()
  const asked: Record<string, () => Promise<unknown>> = {
    'a bill': () => takeOrderServerApis.loadAllOrderItemBeforeCheckOutApi(order),
    'a ticket': () => takeOrderServerApis.loadKotToCartApi({ sale_id: ticket }),
    'a delivery': () => homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi({ sale_id: delivery }),
    'an appointment': () => saloonServerApis.getAppointmentById({ sale_id: appointment }),
    'a customer': () => customersServerApis.addCustomer2OrdersApi({ customer_id }),
  }
  const late = loseFirst(/loadAllOrder|loadKot|unsuspendDelivery|getAppointment|addCustomer2Orders/)
  const answered: string[] = []
  for (const [name, ask] of Object.entries(asked)) void ask().then(() => answered.push(name))
  endWaitingSoon()
  await vi.waitFor(() => expect(answered.toSorted()).toEqual(Object.keys(asked).toSorted()), 10_000)

  await salesServerApis.cancelSalesApi()
  expect(late).toHaveLength(answered.length)
  for (const arrive of late) await arrive()
  const { cart, customer } = (await salesServerApis.getSalesApi()) as SaleState
  expect([cart, customer]).toEqual([[], undefined])
})

it('lets people in although the connection of their login died', async () => {
  startLineWatch()
  await loginServerApis.logOutApi()
  rootState.isLoggedIn = false
  const late = loseFirst(/loginRestApi/)
  expect(await loginServerApis.loginApi({ username: 'ravi', password: 'ravi123' })).toBe(true)
  await late[0]!()
  expect(await salesServerApis.getSalesApi()).toHaveProperty('cart')
})
