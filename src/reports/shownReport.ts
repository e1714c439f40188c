import { shallowReactive } from 'vue'
import type { StateName } from '@/frame/navigation/navigationStates'
import { withoutNoise } from '@/sharedRules/roundOff'
import type { Column } from '@/frame/widgets/tableColumns'

export interface Chart {
  type: 'pie' | 'bar' | 'line'
  /** What a part is, and what is counted of it. */
  partTitle: string
  valueTitle: string
  labels: string[]
  values: number[]
}

export type ReportRow = Record<string, any>

/** A finished report as its screen shows it. */
export interface ShownReport {
  title: string
  /** Of its mails, where it isn't the title. */
  fileName?: string
  /** First and last day, in the shop's date format. */
  start?: string
  end?: string
  /** The period, where the shop has put it into words. */
  subtitle?: string
  /** Labels with their amounts. */
  sums?: Record<string, string | undefined>
  /** They stand below the rows. */
  areSumsLast?: boolean
  chart?: Chart
  columns: readonly Column<ReportRow>[]
  rows: readonly ReportRow[]
  /** What files and mails hold, where it is more than the screen shows. */
  forFile?: () => Pick<ShownReport, 'columns' | 'rows'>
  /** Each row is a sale or purchase that can be opened. */
  hasTransactions?: boolean
  /** How far the copy was that it was read from. */
  stage?: number
  /** Computes it again, for the same period and filters. */
  renew?: () => Promise<void>
}

/** The last report of each screen: what somebody sees who comes back to it. */
export const shownReports = shallowReactive<Partial<Record<StateName, ShownReport>>>({})

/** Turned around as a text: a day has no time zone in which it could become another one. */
const dayText = (date: string) => date.replace(/^(\d{4})-(\d\d)-(\d\d)$/, '$3/$2/$1')

export const periodText = ({ start, end = '', subtitle }: ShownReport): string | undefined =>
  subtitle ?? (start && `${dayText(start)} - ${dayText(end)}`)

/** Pages count only where the screen is too narrow for all columns. */
export const moneyColumn = (key: string, title: string, page?: number): Column<ReportRow> => ({
  key,
  title,
  page,
  kind: 'money',
  value: ({ [key]: amount }) => amount,
})

/** With its decimals: a tank is reconciled by them. */
export const quantityColumn = (key = 'quantity', page?: number): Column<ReportRow> => ({
  key,
  title: 'Qty',
  page,
  kind: 'number',
  value: ({ [key]: quantity }) => withoutNoise(Number(quantity)),
})

/** As it is. */
export const figureColumn = (key: string, title: string, page?: number): Column<ReportRow> => ({
  key,
  title,
  page,
  kind: 'number',
  value: ({ [key]: figure }) => figure,
})

export const textColumn = (key: string, title: string, page?: number): Column<ReportRow> => ({
  key,
  title,
  page,
  value: ({ [key]: text }) => text,
})
