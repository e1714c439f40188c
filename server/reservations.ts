/*
 * Finds, checks and lists reservations by comparing times as printed text on the shop's clock,
 * where the order of the strings stands for the order of the times. A span made for one day, for
 * everything or from a client's request goes through the same overlap test, both when stored
 * reservations are read and when a table's own are counted. Refreshing the tables reads the
 * reservations once and then saves just the tables whose list or count has changed.
 */
import { isDeepStrictEqual } from 'node:util'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Reservation, Table } from '@/documents/table'
import type { StoredDocument } from '@/documents/storedDocument'
import type { Shop } from './data'
import { Refusal } from './failures'
import { localTime, printedTime } from './shopTime'

export interface TimeSpan {
  from: string
  /** Not part of it: the next guests may come at that very moment. */
  until: string
}

/** Before and after every time of a reservation. */
export const always: TimeSpan = { from: '', until: '9999' }

export type StoredReservation = Reservation & StoredDocument

/**
 * Both comparisons are strict, so spans that merely touch don't overlap: a reservation from 18:00
 * to 20:00 is not within a span that begins at 20:00.
 */
export const isWithin =
  ({ from, until }: TimeSpan) =>
  ({ book_time, booking_end_time }: Reservation): boolean =>
    book_time < until && from < booking_end_time

export function today(settings: SettingsDocument, now = Date.now()): TimeSpan {
  const day = printedTime(now, settings, 'YYYY-MM-DD')
  // As text, "24:00:00" sorts after every time of this day and before "00:00:00" of the next one,
  // so a reservation that begins at midnight belongs to the next day.
  return { from: `${day} 00:00:00`, until: `${day} 24:00:00` }
}

/** The earliest first. */
export async function reservationsIn(
  { maindb }: Pick<Shop, 'maindb'>,
  period: TimeSpan,
): Promise<StoredReservation[]> {
  const all = await maindb.all<StoredReservation>('reservation_')
  return all.filter(isWithin(period)).sort((one, other) => (one.book_time < other.book_time ? -1 : 1))
}

const minute = 60_000

/**
 * A setting that is missing, empty or no number becomes 0, which means no minimum.
 */
export const shortestReservation = ({ tableReservations }: SettingsDocument): number =>
  Number(tableReservations.MinReservationDuration) || 0

/** The period that somebody asks for, from texts or numbers. */
export function askedPeriod(start: unknown, end: unknown, settings: SettingsDocument): TimeSpan {
  const [from, until] = [start, end].map((time) => Date.parse(String(time ?? '')))
  if (!Number.isFinite(from) || !Number.isFinite(until))
    throw new Refusal('Please enter the start and the end')
  if (until! <= from!) throw new Refusal('A reservation ends after it begins')
  const shortest = shortestReservation(settings)
  // Both times are in milliseconds here. With a minimum of 30 the bound is 1,800,000, and 18:00 to
  // 18:30 passes because only less is refused.
  if (until! - from! < shortest * minute)
    throw new Refusal(`A reservation takes at least ${shortest} minutes`)
  return { from: localTime(from!, settings), until: localTime(until!, settings) }
}

/** The table with its reservations from today on, as tables carry them. */
export function withReservations(table: Table, ahead: StoredReservation[], day: TimeSpan): Table {
  // The list takes all of the table's reservations from `ahead`, while the count takes just those
  // that overlap `day`.
  const own = ahead.filter(({ table_no }) => table_no === table.table_no)
  return {
    ...table,
    reservations: own.map(({ _id, _rev, ...reservation }) => reservation),
    noOfreservations: own.filter(isWithin(day)).length,
  }
}

export async function listOnTables(shop: Pick<Shop, 'maindb'>, settings: SettingsDocument): Promise<void> {
  const day = today(settings)
  const ahead = await reservationsIn(shop, { from: day.from, until: always.until })
  for (const table of await shop.maindb.all<Table>('table_')) {
    const listed = withReservations(table, ahead, day)
    // The defaults stand before the table's own fields, so a table that has never carried a list
    // and still has no reservations counts as unchanged and isn't written.
    if (!isDeepStrictEqual({ reservations: [], noOfreservations: 0, ...table }, listed))
      shop.maindb.save(listed)
  }
}
