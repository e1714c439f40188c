import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Reservation, Table } from '@/documents/table'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Shop } from './data'
import { Refusal } from './failures'
import { printedTime } from './shopTime'

/** Times of reservations are the shop's local ones, written so that their order as texts is that of the clock. */
export const reservationTime = (time: number, settings: SettingsDocument) =>
  printedTime(time, settings, 'YYYY-MM-DD HH:mm:ss')

export interface Period {
  from: string
  /** Not part of it: the next guests may come at that very moment. */
  until: string
}

export type StoredReservation = Reservation & StoredDocument

export const isWithin =
  ({ from, until }: Period) =>
  ({ book_time, booking_end_time }: Reservation): boolean =>
    book_time < until && from < booking_end_time

export function today(settings: SettingsDocument, now = Date.now()): Period {
  const day = printedTime(now, settings, 'YYYY-MM-DD')
  return { from: `${day} 00:00:00`, until: `${day} 24:00:00` }
}

/** The earliest first. */
export async function reservationsIn(
  { maindb }: Pick<Shop, 'maindb'>,
  period: Period,
): Promise<StoredReservation[]> {
  const all = await maindb.all<StoredReservation>('reservation_')
  return all.filter(isWithin(period)).sort((one, other) => (one.book_time < other.book_time ? -1 : 1))
}

const minute = 60_000

export const shortestReservation = ({ tableReservations }: SettingsDocument): number =>
  Number(tableReservations.MinReservationDuration) || 0

/** The period that somebody asks for, from texts or numbers. */
export function askedPeriod(start: unknown, end: unknown, settings: SettingsDocument): Period {
  const [from, until] = [start, end].map((time) => Date.parse(String(time ?? '')))
  if (!Number.isFinite(from) || !Number.isFinite(until))
    throw new Refusal('Please enter the start and the end')
  if (until! <= from!) throw new Refusal('A reservation ends after it begins')
  const shortest = shortestReservation(settings)
  if (until! - from! < shortest * minute)
    throw new Refusal(`A reservation takes at least ${shortest} minutes`)
  return { from: reservationTime(from!, settings), until: reservationTime(until!, settings) }
}

/** Tables carry their reservations from today on. */
export async function listOnTables(shop: Pick<Shop, 'maindb'>, settings: SettingsDocument): Promise<void> {
  const { maindb } = shop
  const day = today(settings)
  const ahead = await reservationsIn(shop, { from: day.from, until: '9999' })
  const tables = await maindb.all<Table>('table_')
  for (const table of tables) {
    const own = ahead.filter(({ table_no }) => table_no === table.table_no)
    const before = table.reservations ?? []
    const noOfreservations = own.filter(isWithin(day)).length
    const isSame =
      own.length === before.length &&
      own.every(({ reservation_id }, index) => reservation_id === before[index]!.reservation_id)
    if (isSame && (table.noOfreservations ?? 0) === noOfreservations) continue
    const reservations = own.map(({ _id, _rev, ...reservation }) => reservation)
    maindb.save({ ...table, reservations, noOfreservations })
  }
}
