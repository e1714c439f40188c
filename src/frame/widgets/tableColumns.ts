import { amountText, figureText } from '../writing/moneyText'

/** A column of a `DataTable`. */
export interface Column<Row> {
  /** Names the slot that draws its cells, where there is one. */
  key: string
  title: string
  /** What its cells show, and what the widest one is known by. */
  value: (row: Row) => string | number | undefined
  /** `money` has two decimals, both have separators and stand under each other at the right. */
  kind?: 'money' | 'number'
  /** What the sum row says under it. */
  sum?: string | number
  sortable?: boolean
  /** Where the screen is too narrow for all columns, this one is shown only on this page. */
  page?: number
}

export interface SortOrder {
  key: string
  isDescending: boolean
}

export function cellText<Row>({ kind }: Column<Row>, value: string | number | undefined): string {
  if (typeof value !== 'number') return value ?? ''
  if (kind === 'money') return amountText(value)
  return kind ? figureText(value) : String(value)
}

const sizeOf = (value: string | number | undefined) =>
  typeof value === 'number' ? (value < 0 ? -10 * value : value) : (value?.length ?? 0)

/** The row with the longest text in this column. */
export function widestRow<Row>(rows: readonly Row[], { value }: Column<Row>): Row | undefined {
  let widest: Row | undefined
  let size = -1
  for (const row of rows) {
    const own = sizeOf(value(row))
    if (own > size) [widest, size] = [row, own]
  }
  return widest
}
