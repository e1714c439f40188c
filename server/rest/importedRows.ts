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
