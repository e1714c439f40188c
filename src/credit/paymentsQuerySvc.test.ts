/*
 * Checks what is owed against local databases that each test fills, from the stored documents up
 * to the sums and dates that paymentsQuerySvc returns. The builders make minimal documents, and
 * the clock starts at noon in the shop, so that ages in days fall clearly on one side of a day's
 * start.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { LocalCopy } from '@/databases/localCopy'
import { defaultSettings } from '@/documents/defaultSettings'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { startSupplierDataSvc } from '@/people/supplierDataSvc'
import { rootState } from '@/state/rootState'
import { eventually, openLocalDatabases } from '@/testing/localDatabases'
import { paymentsQuerySvc } from './paymentsQuerySvc'

const day = 86_400_000
/** Noon in the shop. */
const today = new Date().setUTCHours(6, 30, 0, 0)
const daysAgo = (days: number) => today - days * day

/**
 * Sold yesterday and wholly on credit unless `more` says otherwise. `more` replaces fields whole:
 * a `sales_info` in it must bring its own customer, amounts and time, and the arguments for them
 * no longer count.
 */
const sale = (id: number, customer_id: string, pending_amount: number, more: object = {}) => ({
  _id: `sale_${id}`,
  sale_id: id,
  bRejected: false,
  mods: [],
  payments: [],
  sales_info: { customer_id, pending_amount, total: pending_amount, sale_time: daysAgo(1) },
  ...more,
})

const saleReturn = (id: number, parentId: number, customer_id: string, ...payments: [string, number][]) => ({
  _id: `saleReturn_${id}`,
  info: { parentId, customer_id },
  payments: payments.map(([payment_type, payment_amount]) => ({ payment_type, payment_amount })),
})

const customer = (person_id: string, more: object = {}) => ({
  _id: `customer_${person_id}`,
  person_id,
  first_name: 'Anu',
  last_name: 'Rao',
  email: '',
  phone_number: '98',
  ...more,
})

startCustomerDataSvc()
startSupplierDataSvc()
beforeEach(() => {
  rootState.mergedConfigurationsData = defaultSettings() as never
  // Fake timers are not switched on, so this sets the date alone. Timeouts keep running, and
  // waiting for database news still works.
  vi.setSystemTime(today)
})
afterEach(() => void vi.useRealTimers())

describe('what a customer owes', () => {
  // In the second row 40 of 100 comes off: cash paid back leaves the credit as it was, and the 5
  // belong to customer 4, so their key matches no bill. `undefined` comes from an empty record, as
  // a customer without open bills gets no group. The 0.0000000005 lies below the 0.000000001 from
  // which a bill counts as open.
  it.each<[string, object[], number | undefined]>([
    ['the sum of the open bills, to the paisa', [sale(1, '3', 10.1), sale(2, '3', 20.2)], 30.3],
    [
      'less the credit that returns gave back',
      [
        sale(1, '3', 100, { mods: [1, 2] }),
        saleReturn(1, 1, '3', ['Sale on credit', 40], ['Cash', 10]),
        saleReturn(2, 1, '4', ['Sale on credit', 5]),
      ],
      60,
    ],
    [
      'nothing once returns gave all of it back',
      [
        sale(1, '3', 100, { mods: [1] }),
        saleReturn(1, 1, '3', ['Sale on credit', 60.1], ['Sale on credit', 39.9]),
      ],
      undefined,
    ],
    [
      'nothing for a rejected sale, noise, or the bill of somebody else',
      [sale(1, '3', 10, { bRejected: true }), sale(2, '3', 0.0000000005), sale(3, '4', 10)],
      undefined,
    ],
  ])('is %s', async (_, maindb, owed) => {
    await openLocalDatabases({ maindb: [customer('3'), ...maindb] })
    const { pendingAmount } = await paymentsQuerySvc.getPendingPaymentsByCustomer('3')
    expect(pendingAmount).toBe(owed)
  })

  it('is read once, and anew after the next sale, whichever tab it came to', async () => {
    await openLocalDatabases({ maindb: [customer('3'), sale(1, '3', 10)] })
    const db = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
    // Counts reads of the database, not calls to the service: the second call gets the promise
    // kept from the first.
    const read = vi.spyOn(db, 'credit')
    const owed = async () => (await paymentsQuerySvc.getPendingPaymentsByCustomer('3')).pendingAmount
    expect([await owed(), await owed()]).toEqual([10, 10])
    expect(read).toHaveBeenCalledOnce()
    const inOtherTab = new LocalCopy(db.name)
    await inOtherTab.write([sale(2, '3', 5)])
    // The other copy's write reaches this one as news, at a time the test cannot know. Until that
    // clears the kept bills, the answer is still 10.
    await eventually(async () => expect(await owed()).toBe(15))
    await inOtherTab.close()
  })
})

it.each([
  ["the shop's term", {}, 30],
  ['weeks', { payment_terms: 'weeks', by_weeks: 2 }, 14],
  ['months', { payment_terms: 'months', by_months: 1 }, 30],
])('tells near and crossed due dates by %s', async (_, terms, days) => {
  const soldAgo = (age: number) => ({
    sales_info: { customer_id: '3', pending_amount: 1, total: 9, sale_time: daysAgo(age) },
  })
  // For a term of 30 the ages are 20, 21, 29, 30 and 35 days: the first is not near yet, the next
  // two are, the last two are overdue. Each owes 1 of 9, so both sums are 2 and the total is 5 × 9
  // = 45.
  const bills = [days - 10, days - 9, days - 1, days, days + 5].map((age, index) =>
    sale(index + 1, '3', 0, soldAgo(age)),
  )
  await openLocalDatabases({ maindb: [customer('3', terms), ...bills] })
  const { nearDueDateAmt, overDueDateAmt, total } = await paymentsQuerySvc.getPendingPaymentsByCustomer('3')
  expect({ nearDueDateAmt, overDueDateAmt, total }).toEqual({
    nearDueDateAmt: 2,
    overDueDateAmt: 2,
    total: 45,
  })
})

it('counts days on the clock of the shop, where the next one has begun', async () => {
  // Noon in the shop is 6:30 UTC, so 20:00 UTC is 1:30 on its next day. A sale 29 days before
  // `today` is then 30 calendar days old and overdue.
  vi.setSystemTime(new Date(today).setUTCHours(20))
  const sales_info = { customer_id: '3', pending_amount: 1, total: 1, sale_time: daysAgo(29) }
  await openLocalDatabases({ maindb: [customer('3'), sale(1, '3', 0, { sales_info })] })
  expect(await paymentsQuerySvc.getPendingPaymentsByCustomer('3')).toMatchObject({ overDueDateAmt: 1 })
})

it('lists everybody, also a bill whose customer is gone, and only the bills of a period', async () => {
  const old = { sales_info: { customer_id: '3', pending_amount: 7, total: 7, sale_time: daysAgo(40) } }
  await openLocalDatabases({
    maindb: [customer('3'), sale(1, '3', 10), sale(2, '5', 20), sale(3, '', 30), sale(4, '3', 0, old)],
  })
  const all = await paymentsQuerySvc.getAllPendingPayments()
  // Sale 4 is 40 days old and comes before sale 1; together they owe 7 + 10. Sale 3 has no
  // customer id and appears under nobody.
  expect(all).toMatchObject({
    start_date: '',
    people: {
      3: { pendingAmount: 17, pendingTransactions: [{ sale_id: 4 }, { sale_id: 1 }] },
      5: { pendingAmount: 20 },
    },
  })
  expect(all!.people['5']!.customer).toMatchObject({ first_name: '', dueDate: { periodValue: 30 } })
  expect(Object.keys(all!.people)).toHaveLength(2)
  const recent = await paymentsQuerySvc.getAllPendingPayments({ start_date: daysAgo(2), end_date: today })
  expect(recent!.people['3']!.pendingAmount).toBe(10)
  expect(recent!.start_date).toMatch(/^\d{4}-\d\d-\d\d$/)
})

it('counts purchases and their returns in the same way', async () => {
  await openLocalDatabases({
    maindb: [
      { _id: 'supplier_4', person_id: '4', first_name: 'Medi', last_name: 'Supply' },
      {
        _id: 'receiving_1',
        receiving_id: 1,
        mods: [1],
        payments: [],
        receivings_info: { supplier_id: '4', pending_amount: 50, total: 80, receiving_time: today },
      },
      {
        _id: 'receivingReturn_1',
        info: { parentId: 1, supplier_id: '4' },
        payments: [{ payment_type: 'Purchase On Credit', payment_amount: 20 }],
      },
    ],
  })
  // The return takes 20 off the open 50, while the total stays at the full 80 of the bill.
  await eventually(async () =>
    expect(await paymentsQuerySvc.getPendingPaymentsForSupplier('4')).toMatchObject({
      pendingAmount: 30,
      total: 80,
      supplier: { first_name: 'Medi' },
    }),
  )
})
