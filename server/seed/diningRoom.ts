/*
 * Sets up a restaurant's tables, reservations and the orders being served at the moment of
 * opening. The fixed lists describe the evening in relative terms, as table numbers, positions and
 * minutes ago, and `addDiningRoom` turns them into documents with real times and numbers.
 * Reservations are made first because orders refer to them; then each order gets its kitchen
 * tickets and is put on its table. Dishes and customers must already be in the books. Tables are
 * stored last, when their orders are complete.
 */
import type { Item } from '@/documents/item'
import type { Customer } from '@/documents/person'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Table, TableOrder } from '@/documents/table'
import type { Books } from '../books/books'
import { saleLine } from '../books/sales'
import { listedTicket, newTicket } from '../carts/kitchenTickets'
import { newSale } from '../carts/openSale'
import { withItemData } from '../carts/saleLines'
import { orderNumber } from '../carts/tableOrders'
import { today, withReservations, type StoredReservation } from '../reservations'
import { localTime } from '../shopTime'

const waiter = { name: 'ravi', displayName: 'Ravi Kumar' }

/** Where guests sit, and the numbers of the first and the last table there. */
const areas: [name: string, first: number, last: number][] = [
  ['Window', 1, 6],
  ['Hall', 7, 14],
  ['Family room', 15, 18],
  ['Garden', 19, 24],
]

/**
 * One entry is one order, not one table: table 11 has two entries, for two parties.
 */
interface Evening {
  table_no: number
  guests: number
  order_desc?: string
  /** The position of the reservation that they came with. */
  reservation?: number
  /** The position of a customer whom the waiter knows. */
  customer?: number
  /** Minutes ago, and what was ordered then: number and dish. */
  tickets: [minutes: number, dishes: [number, string][]][]
}

/** What is on the tables when the shop opens for the first time. */
const evening: Evening[] = [
  {
    table_no: 2,
    guests: 2,
    tickets: [
      [
        12,
        [
          [1, 'Masala dosa'],
          [1, 'Upma'],
          [2, 'Filter coffee'],
        ],
      ],
    ],
  },
  {
    table_no: 4,
    guests: 4,
    customer: 3,
    tickets: [
      [
        48,
        [
          [2, 'Tomato soup'],
          [1, 'Paneer tikka'],
          [1, 'Chicken 65'],
        ],
      ],
      [
        31,
        [
          [1, 'Butter chicken'],
          [1, 'Dal makhani'],
          [6, 'Butter naan'],
          [2, 'Jeera rice'],
        ],
      ],
      [6, [[4, 'Gulab jamun']]],
    ],
  },
  {
    table_no: 5,
    guests: 1,
    tickets: [
      [
        3,
        [
          [1, 'Mini meals'],
          [1, 'Buttermilk 200 ml'],
        ],
      ],
    ],
  },
  {
    table_no: 8,
    guests: 6,
    order_desc: 'Birthday',
    reservation: 0,
    customer: 10,
    tickets: [
      [
        72,
        [
          [2, 'Gobi manchurian'],
          [2, 'Fish finger'],
          [6, 'Lemon soda 300 ml'],
        ],
      ],
      [
        50,
        [
          [2, 'Chicken biryani'],
          [1, 'Mutton biryani'],
          [2, 'Vegetable biryani'],
          [1, 'Egg curry'],
        ],
      ],
    ],
  },
  {
    table_no: 11,
    guests: 2,
    tickets: [
      [
        21,
        [
          [1, 'North Indian thali'],
          [1, 'South Indian meals'],
        ],
      ],
    ],
  },
  {
    table_no: 11,
    guests: 3,
    order_desc: 'Other end of the table',
    tickets: [
      [
        9,
        [
          [3, 'Masala tea'],
          [2, 'Medu vada'],
        ],
      ],
    ],
  },
  {
    table_no: 16,
    guests: 5,
    tickets: [
      [
        95,
        [
          [1, 'Hot and sour soup'],
          [2, 'Sweet corn soup'],
          [1, 'Baby corn chilli'],
        ],
      ],
      [
        64,
        [
          [2, 'Hakka noodles'],
          [1, 'Vegetable fried rice'],
          [1, 'Kadai mushroom'],
          [4, 'Tandoori roti'],
        ],
      ],
    ],
  },
  {
    table_no: 20,
    guests: 2,
    tickets: [
      [
        34,
        [
          [2, 'Ice cream, two scoops'],
          [1, 'Filter coffee'],
        ],
      ],
    ],
  },
  {
    table_no: 23,
    guests: 4,
    tickets: [
      [
        17,
        [
          [1, 'Fish curry'],
          [2, 'Steamed rice'],
          [1, 'Aloo gobi'],
        ],
      ],
    ],
  },
]

/** Half hours from now, and how many of them. */
const reserved: [table_no: number, start: number, length: number, contact: string, desc: string][] = [
  [8, -3, 6, '9800000011', 'Birthday, cake in the cold room'],
  [3, 2, 3, '9800000021', ''],
  [15, 3, 4, '9800000034', 'Family of six, one high chair'],
  [15, 8, 4, '9800000048', ''],
  [1, 4, 2, '9800000052', 'By the window'],
  [15, 50, 5, '9800000060', 'Office dinner'],
  [19, 52, 4, '9800000077', ''],
]

const halfHour = 30 * 60_000

function reservationDocs(settings: SettingsDocument, nextNumber: (type: string) => number, now: number) {
  // Rounds down to the half hour that has begun, so that bookings start on the hour or half past,
  // counted in UTC. At 19:10 the first reservation, with start -3 and length 6, runs from 17:30 to
  // 20:30.
  const base = Math.floor(now / halfHour)
  return reserved.map(([table_no, start, length, customer_contact_info, Description]): StoredReservation => {
    // Numbers are drawn in list order, and the returned list keeps that order, since `evening`
    // points to reservations by position.
    const reservation_id = String(nextNumber('reservation'))
    return {
      _id: `reservation_${reservation_id}`,
      reservation_id,
      table_no,
      book_time: localTime((base + start) * halfHour, settings),
      booking_end_time: localTime((base + start + length) * halfHour, settings),
      booking_call_time: localTime(now - 5 * halfHour, settings),
      customer_contact_info,
      Description,
    }
  })
}

/** Adds the tables, and the orders that are being served. */
export function addDiningRoom(
  books: Books,
  settings: SettingsDocument,
  nextNumber: (type: string) => number,
  now: number,
): void {
  // Dishes are looked up by name; if two items share one, the later wins.
  const items = new Map(books.ofType<Item>('item').map((item) => [item.info.name, item]))
  const customers = books.ofType<Customer>('customer')
  // The areas follow each other without gaps from 1 to 24, so table n stands at position n - 1.
  // The orders are placed by that rule below.
  const tables = areas.flatMap(([desc, first, last]) =>
    Array.from({ length: last - first + 1 }, (_, index): Table => {
      const table_no = first + index
      return { _id: `table_${table_no}`, table_no, desc, orders: [] }
    }),
  )

  function lineOf([quantity, name]: [number, string], index: number) {
    // A dish name that the books don't have stops the seeding here, as `undefined` can't be taken
    // apart. Names in `evening` and in the catalogue must therefore agree to the letter.
    const { item_id, batches } = items.get(name)!
    // Takes the first batch listed for the item.
    const stockKey = Object.keys(batches)[0]!
    // `index` starts at 0 for each ticket, so line numbers begin again at 1.
    return withItemData(books, saleLine(books, { item_id, stockKey, quantity }, index + 1))
  }

  const reservations = reservationDocs(settings, nextNumber, now)
  for (const { table_no, tickets, customer: known, reservation, guests, order_desc = '' } of evening) {
    // Compares with `undefined` because position 0 is a real reservation, the one for table 8; a
    // plain truth test would lose it.
    const reservation_id = reservation === undefined ? '' : reservations[reservation]!.reservation_id
    // The counter belongs to the table, so the two parties at table 11 draw two numbers from the
    // same one.
    const order_no = nextNumber(orderNumber(table_no))
    // A position beyond the end of the customer list gives `undefined`, and the order then goes on
    // without a customer.
    const customer = known === undefined ? undefined : customers[known]
    const Kots = tickets.map(([minutes, dishes]) => {
      // Each ticket gets a sale of its own, holding just the dishes ordered at that time. An
      // unknown guest is an empty `customer_id`.
      const sale = { ...newSale(waiter), customer_id: customer?.person_id ?? '', lines: dishes.map(lineOf) }
      const sale_id = nextNumber('suspendedSale')
      // `sale_time` is counted back from `now`: the three tickets of table 4 were written 48, 31
      // and 6 minutes ago.
      const ticket = newTicket(sale, {
        sale_id,
        table_no,
        order_no,
        customer,
        sale_time: now - minutes * 60_000,
      })
      // The ticket is stored as a document of its own, while the order keeps the form that
      // `listedTicket` makes of it.
      books.add(ticket)
      return listedTicket(ticket, settings)
    })
    const order: TableOrder = { order_no, parent_order_no: -1, guests, reservation_id, order_desc, Kots }
    // Adds to what is there, so the second party at table 11 joins the first instead of replacing
    // it.
    tables[table_no - 1]!.orders.push(order)
  }
  const day = today(settings, now)
  // `withReservations` comes after the loop, so it receives tables that already have their orders.
  books.add(...reservations, ...tables.map((table) => withReservations(table, reservations, day)))
}
