/*
 * Fills a salon's calendar for four weeks either side of today and bills much of what is past. For
 * each stylist and open day it walks from morning to closing, makes a booking, and then bills it,
 * keeps it as a suspended sale or drops it as free time. Times are held as if the shop's wall
 * clock were UTC, and only a bill's time is turned into real time. The books must already hold
 * customers and bookable services, since both are picked from there.
 */
import type { AppointmentData, ServiceLine } from '@/documents/trade'
import type { Item } from '@/documents/item'
import { fullName, type Customer } from '@/documents/person'
import type { Books, Seller } from '../books/books'
import { saleLine, sell } from '../books/sales'
import { newSale, type SuspendedSale } from '../carts/openSale'
import { withItemData } from '../carts/saleLines'
import { pick, whole, type Random } from './random'

const day = 86_400_000
const minute = 60_000
/** The shop's clock is ahead of the world's. */
const timeZone = 330 * minute

/**
 * Their order decides the person_id each one gets as an employee, and appointments refer to them
 * by name.
 */
export const stylists = [
  { name: 'kavya', first_name: 'Kavya', last_name: 'Menon' },
  { name: 'sana', first_name: 'Sana', last_name: 'Sheikh' },
  { name: 'joyce', first_name: 'Joyce', last_name: 'Dsouza' },
  { name: 'arun', first_name: 'Arun', last_name: 'Shetty' },
]

export const appointmentSms = {
  value: true,
  appointment: true,
  appointmentSMS: 'Dear CUSTOMER, we look forward to seeing you on DATE. COMPANY',
}

/** In quarters of an hour; the rest takes three. */
const lengths: Record<string, number> = {
  'Haircut, children': 2,
  'Hair colour, global, with gloss': 8,
  'Hair spa': 4,
  Highlights: 10,
  Facial: 4,
  Threading: 1,
  'Bridal make-up': 10,
  'Party make-up': 5,
}

/**
 * details holds what a service adds to an ordinary sale line; it is laid over the line whether the
 * booking is billed or kept.
 */
interface Booking {
  customer: Customer
  services: { item: Item; details: ServiceLine & { appointmentData: AppointmentData } }[]
}

/** As it stands on the shop's wall clock, wherever the calendar is looked at. */
const wallTime = (time: number) => new Date(time).toISOString().slice(0, 19)

/** Chairs, and the appointments of the four weeks before today and after it. Most of what is past was billed. */
export function addAppointments(
  books: Books,
  random: Random,
  nextNumber: (type: string) => number,
  seller: Seller,
  today: number,
): void {
  // The index is added to a moment 60 days back, which keeps the four ids distinct.
  books.add(
    ...['Chair 1', 'Chair 2', 'Chair 3', 'Make-up room'].map((name, index) => ({
      _id: `resource_${today - 60 * day + index}`,
      name,
    })),
  )
  // Only items with this hsn can be booked. An empty list would make pick return undefined and
  // bookingAt fail on item.info.
  const items = books.ofType<Item>('item').filter(({ info }) => info.hsn === '999721')
  const customers = books.ofType<Customer>('customer').filter(({ person_id }) => person_id)

  function bookingAt(start: number, employee: string): Booking & { end: number } {
    const services: Booking['services'] = []
    // One booking in four has two services, done back to back: start moves on to the end of the
    // first. A haircut for children at 10:00 ends at 10:30, and a facial after it at 11:30.
    for (let left = random() < 0.25 ? 2 : 1; left; left--) {
      const item = pick(random, items)
      const end = start + (lengths[item.info.name] ?? 3) * 15 * minute
      const helper = random() < 0.1 ? pick(random, stylists).name : employee
      // The helper is drawn from all stylists and may be the same person, so the set prevents a
      // name from standing twice.
      const employees = [...new Set([employee, helper])]
      const appointmentData = { start: wallTime(start), end: wallTime(end), employees }
      services.push({
        item,
        details: { ItemType: 'Service', appointmentData, employeeCommission: pick(random, [0, 5, 10, 10]) },
      })
      start = end
    }
    return { customer: pick(random, customers), services, end: start }
  }

  // Takes the item's first batch, so a bookable item needs at least one.
  const sold = ({ item }: Booking['services'][number]) => ({
    item_id: item.item_id,
    stockKey: Object.keys(item.batches)[0]!,
    quantity: 1,
  })

  function bill({ customer, services }: Booking, time: number): void {
    const sale = sell(books, {
      sale_id: nextNumber('sale'),
      time,
      employee: seller,
      customer_id: customer.person_id,
      lines: services.map(sold),
      roundOffMethod: 'none',
      pay: (total) => [{ payment_type: pick(random, ['Cash', 'Debit Card']), payment_amount: total }],
    })
    // Matches lines to services by position, so it relies on sell keeping the order of the lines
    // it was given.
    sale.sale_items.forEach((line, index) => Object.assign(line, services[index]!.details))
  }

  // Stores the booking as an open sale under a counter of its own, so no sale number is used up.
  // sale_time is yesterday for each one; the real hours stand in appointmentData.
  function keep({ customer, services }: Booking, status: string): void {
    const { lines: _, ...sale } = newSale(seller)
    const sale_id = nextNumber('suspendedSale')
    const appointment: SuspendedSale = {
      _id: `suspendedSale_${sale_id}`,
      sale_id,
      status,
      sales_items: services.map((service, index) => ({
        ...withItemData(books, saleLine(books, sold(service), index + 1)),
        ...service.details,
      })),
      sales_info: {
        ...sale,
        customer_id: customer.person_id,
        customer: fullName(customer),
        sale_time: today - day,
      },
    }
    books.add(appointment)
  }

  for (let date = today - 28 * day; date <= today + 28 * day; date += day) {
    const weekday = new Date(date).getUTCDay()
    // Closed on Mondays, unless today is one, so that today's calendar has something to show.
    const isOpen = weekday !== 1 || date === today
    for (const { name } of isOpen ? stylists : []) {
      const closing = date + 18 * 60 * minute
      // The first booking starts between 9:00 and 11:30, in steps of a quarter of an hour. Only
      // the start has to lie before 18:00; a long service may end later.
      let time = date + (9 * 4 + whole(random, 0, 10)) * 15 * minute
      while (time < closing) {
        // Made before it is known whether the time is taken, because a free stretch is skipped by
        // the length of the booking that is dropped.
        const booking = bookingAt(time, name)
        // weekday % 6 is 0 for Sunday and Saturday, which are fuller than weekdays: 0.7 against
        // 0.4.
        const isBusy = random() < (date === today ? 0.9 : weekday % 6 ? 0.4 : 0.7)
        if (isBusy && random() < 0.07) keep(booking, 'cancelled')
        else if (isBusy && date < today && random() < 0.7) bill(booking, booking.end - timeZone)
        else if (isBusy)
          keep(booking, date === today && time < date + 14 * 60 * minute ? 'arrived' : 'suspended')
        time = booking.end + whole(random, 1, 12) * 15 * minute
      }
    }
  }
}
