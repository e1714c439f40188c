/*
 * Checks how stored sale lines become calendar events and commission figures, and how those events
 * are laid out on a day, a week or a month. The layout tests send their times through
 * `eventsOfSaved` first, so they also depend on its reading of stored times. Places are counted in
 * quarters of an hour since midnight, so 40 is 10:00.
 */
import { expect, it } from 'vitest'
import type { SavedAppointment } from '@/documents/appointment'
import type { Sale, StoredSaleLine } from '@/documents/trade'
import { eventsOfCompleted, eventsOfSaved, serviceFigures } from './appointmentEvents'
import { daysOf, gatherCrowds, hoursOf, placeEvents, titleOf } from './calendarPages'

/**
 * The times carry no zone, so they are meant as the salon's own clock shows them. `values` is
 * spread last and can therefore take the appointment away again, with `appointmentData:
 * undefined`.
 */
const service = (values: Partial<StoredSaleLine> = {}, hours = '10:30-11:00', employees = ['kavya']) => {
  const [start, end] = hours.split('-').map((time) => `2026-05-14T${time}:00`) as [string, string]
  return {
    ItemType: 'Service',
    name: 'Haircut',
    sellingPrice: 250,
    purchasePrice: 0,
    quantity_purchased: 1,
    itemTaxList: [],
    appointmentData: { start, end, employees },
    ...values,
  } as unknown as StoredSaleLine
}

const gst = [
  { name: 'CGST', percent: 9 },
  { name: 'SGST', percent: 9 },
]

// Figures are commission, subtotal, total with tax, and subtotal per employee. In the last row
// 1180 contains 18 percent tax, which leaves 1000. Both discounts are taken from that 1000, not
// one after the other: 1000 - 100 - 100 = 800. With tax that is 944, and the commission is 80.
it.each([
  ['halves between two', { quantity_purchased: 2 }, ['a', 'b'], [25, 500, 500, 250]],
  ['whole without names', { quantity_purchased: 2 }, [], [50, 500, 500, 500]],
  ['none', { employeeCommission: 0 }, ['a'], [0, 250, 250, 250]],
  [
    'of the price without tax and discounts',
    {
      sellingPrice: 1180,
      bSPTaxInclusive: true,
      itemTaxList: gst,
      discount_percent: 10,
      gDiscountPercent: 10,
    },
    ['a'],
    [80, 800, 944, 800],
  ],
])('shares a commission of 10 percent: %s', (_, values, employees, figures) => {
  const line = service({ employeeCommission: 10, ...values }, undefined, employees)
  const { employeeCommissionAmt, subTotal, total, perEmployeeSubTotal } = serviceFigures(line)
  expect([employeeCommissionAmt, subTotal, total, perEmployeeSubTotal]).toEqual(figures)
})

it('shows each service with a time, under what people call its sale', () => {
  const goods = service({ appointmentData: undefined, name: 'Shampoo' })
  const saved = (status?: string): SavedAppointment => ({
    _id: 'suspendedSale_42',
    status,
    sales_info: { customer_id: '3', customer: 'Anu Rao' },
    sales_items: [service(), goods, service({ name: 'Facial' }, '11:00-12:00')],
  })
  // `toMatchObject` also compares the length of an array, so this proves that the shampoo, which
  // has no time, gives no event.
  expect(eventsOfSaved(saved())).toMatchObject([
    { _id: 'suspendedSale_42', num: '42', title: 'Anu Rao: Haircut', look: '', employees: ['kavya'] },
    { _id: 'suspendedSale_42', num: '42', title: 'Anu Rao: Facial' },
  ])
  expect(
    ['arrived', 'cancelled', 'deleted', 'other'].map((status) => eventsOfSaved(saved(status))[0]?.look),
  ).toEqual(['arrived', 'dead', 'dead', ''])

  // Here the shampoo has a time but is no 'Service', and is left out. The number comes from `num`,
  // not from the `_id`, and without a customer the title is the service alone.
  const sale_items = [service(), service({ ItemType: undefined, name: 'Shampoo' })]
  const sale = { _id: 'sale_9', sales_info: { num: 7, customer_id: '' }, sale_items } as unknown as Sale
  expect(eventsOfCompleted(sale)).toMatchObject([{ _id: 'sale_9', num: '7', title: 'Haircut', look: 'done' }])
})

it('sets those at the same time side by side, and opens earlier for who comes early', () => {
  const times = ['07:40-08:10', '10:00-12:00', '10:30-11:00', '11:00-11:30', '12:00-12:05']
  const events = times.flatMap((hours) =>
    eventsOfSaved({ _id: 'suspendedSale_1', sales_info: {}, sales_items: [service({}, hours)] }),
  )
  const places = placeEvents(events)
  // 07:40 is rounded down to 30 and 08:10 up to 33. The event at 11:00 takes over lane 1, which is
  // free again at 44. At 48 both lanes are free, so a new crowd begins with a single lane.
  expect(places.map(({ from, to, lane, lanes }) => [from, to, lane, lanes])).toEqual([
    [30, 33, 0, 1],
    [40, 48, 0, 2],
    [42, 44, 1, 2],
    [44, 46, 1, 2],
    [48, 49, 0, 1],
  ])
  // Quarter 30 lies in the hour from 7. The last event ends at 49, within the opening hours, so 19
  // stays.
  expect(hoursOf(places)).toEqual({ first: 7, last: 19 })
})

it('gathers in a week what stands in three lanes, one crowd after the other', () => {
  const times = [
    '09:00-10:00',
    '10:00-12:00',
    '10:30-11:00',
    '10:30-11:30',
    '12:00-13:00',
    '12:00-12:30',
    '12:15-14:00',
  ]
  const places = placeEvents(
    times.flatMap((hours) =>
      eventsOfSaved({ _id: 'suspendedSale_1', sales_info: {}, sales_items: [service({}, hours)] }),
    ),
  )
  const { places: single, crowds } = gatherCrowds(places)
  expect(single.map(({ from }) => from)).toEqual([36])
  // The second crowd starts at 48, just where the first one ends, and touching is not overlapping.
  // It lasts until 56 because its latest end counts, that of 12:15-14:00.
  expect(crowds).toEqual([
    { from: 40, to: 48, count: 3 },
    { from: 48, to: 56, count: 3 },
  ])
})

// December 31, 2026 is a Thursday. Its month page runs from Sunday, November 29 to January 2,
// which is 35 days, and the week's title takes its year from the last day.
it.each([
  ['month', 35, 'December 2026'],
  ['week', 7, 'Dec 27 – Jan 2, 2027'],
  ['day', 1, 'December 31, 2026'],
] as const)('shows whole weeks of a %s', (view, days, title) => {
  const date = new Date(2026, 11, 31)
  expect(daysOf(view, date)).toHaveLength(days)
  expect(titleOf(view, date)).toBe(title)
})
