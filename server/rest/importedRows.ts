import { Refusal } from '../failures'

/** Runs for each row; a refusal names the row as spreadsheets count it, after the line of column names. */
export async function forEachRow<Row>(rows: Row[], work: (row: Row) => unknown): Promise<void> {
  if (!rows.length) throw new Refusal('The file holds no rows')
  for (const [place, row] of rows.entries()) {
    try {
      await work(row)
    } catch (error) {
      throw error instanceof Refusal ? new Refusal(`Row ${place + 2}: ${error.message}`) : error
    }
  }
}

/** "12,50" is an amount where people write it with a comma; "1,200" could be two. */
export const withPoint = (text: string): string =>
  /^-?\d+,\d\d?$/.test(text.trim()) ? text.replace(',', '.') : text

/** Spreadsheets shorten long numbers: "8.9101E+12" is no barcode any more. */
export const isShortened = (text = ''): boolean => /^\d([.,]\d+)?E\+\d+$/i.test(text.trim())

/** A day without a time becomes a moment that is on that day from Hawaii to New Zealand. */
export function dateFrom(column: string, text: string): string {
  const day = text.trim().slice(0, 10)
  // There is no 31 June, though it can be parsed.
  const isDay = /^\d{4}-\d\d-\d\d$/.test(day) && new Date(`${day}T00:00Z`).toJSON()?.startsWith(day)
  if (!isDay || isNaN(Date.parse(text))) throw new Refusal(`${column} "${text}" is no date like 2026-12-31`)
  return new Date(text.trim().length > 10 ? text : `${text.trim()}T10:00Z`).toISOString()
}
