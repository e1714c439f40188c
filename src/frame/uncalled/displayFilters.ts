/** How lists and reports show what they hold. */

import dayjs from 'dayjs'
import { rootState } from '@/state/rootState'
import { roundOff } from '@/sharedRules/roundOff'
import { byNames } from '@/sharedRules/named'

const isText = (value: unknown): value is string => typeof value === 'string'

/** By the shop's own rule; shops without one keep two decimals. */
export function roundOffNumber(value: number): number {
  const { roundOffMethod, decimalDigits } = rootState.mergedConfigurationsData?.numberFormat ?? {}
  return roundOff(value, roundOffMethod, decimalDigits)
}

/** A figure or a text of a report cell. */
export function rptFilter(value: unknown): unknown {
  if (!value || Number.isInteger(value)) return value
  return typeof value === 'number' ? roundOffNumber(value) : stringLimitFilter(value)
}

export const stringLimitFilter = (value: unknown): string | undefined =>
  isText(value) ? value.slice(0, 10) : undefined

/** Whole numbers stay as they are, others show this many decimals. */
export function decimalsLimitFilter(value: unknown, decimals = 2): string | number | undefined {
  if (typeof value !== 'number' || !Number.isFinite(value)) return undefined
  return Number.isInteger(value) ? value : roundOff(value, 'none', decimals).toFixed(decimals)
}

/** The date on one line and the time on the next; the format is written as in the settings ("yyyy-MM-dd HH:mm"). */
export function dateTimeDisplay(value: unknown, format = 'M/d/yy h:mm a'): string | undefined {
  if (!isText(value) || !dayjs(value).isValid()) return undefined
  const pattern = format.replace(/y/g, 'Y').replace(/d/g, 'D').replace(/a/g, 'A')
  return dayjs(value).format(pattern).replace(/\s+/g, ' ').replace(' ', '\n')
}

export const startFrom = <Row>(rows: readonly Row[] | undefined, start: unknown): Row[] | undefined =>
  rows?.slice(Number(start) || 0)

/** One page and all that follow; `start` may be typed text. */
export const pagination = <Row>(rows: readonly Row[] | undefined, start: string | number) =>
  startFrom(rows, parseInt(String(start), 10))

/** Lists that carry a `total` below 300 stay closed. */
export const matchAccessLevel = <Row>(rows: readonly Row[] & { total?: number }): Row[] =>
  (rows.total ?? 0) >= 300 ? [...rows] : []

/** Each value that a field has in these rows, with the number of rows that have it. */
export function unique<Row extends object>(rows: Row[] | Record<string, Row>, field: keyof Row) {
  const counts = byNames<number>()
  for (const { [field]: value } of Object.values(rows))
    if (value !== undefined && value !== null) counts[String(value)] = (counts[String(value)] ?? 0) + 1
  return counts
}
