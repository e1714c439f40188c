/*
 * Gives a lodging its eight rooms, tariffs, add-on and settings document; other shop types have no
 * entry, so callers need a fallback.
 */
import type { AppType } from '@/platform/APPCONFIG'
import type { Doc } from '../storage/store'

const room = (number: number) => ({ _id: `room_${number}`, id: String(number) })

const offers = [
  { _id: 'tariff_1', name: 'Weekday' },
  { _id: 'tariff_2', name: 'Weekend' },
  { _id: 'addOn_1', name: 'Breakfast' },
]

/** Where guests sleep. */
export const places: Partial<Record<AppType, Doc[]>> = {
  lodging: [...[101, 102, 103, 104, 201, 202, 203, 204].map(room), ...offers, { _id: 'kzHotelSettings_1' }],
}
