import type { AppType } from '../appTypes'
import type { Doc } from '../store'

const table = (table_no: number) => ({
  _id: `table_${table_no}`,
  table_no,
  desc: table_no <= 4 ? 'Window' : table_no <= 9 ? 'Hall' : 'Garden',
  orders: [],
})

const room = (number: number) => ({ _id: `room_${number}`, id: String(number) })

const offers = [
  { _id: 'tariff_1', name: 'Weekday' },
  { _id: 'tariff_2', name: 'Weekend' },
  { _id: 'addOn_1', name: 'Breakfast' },
]

/** Where guests sit and sleep. */
export const places: Partial<Record<AppType, Doc[]>> = {
  restaurant: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12].map(table),
  lodging: [...[101, 102, 103, 104, 201, 202, 203, 204].map(room), ...offers, { _id: 'kzHotelSettings_1' }],
}
