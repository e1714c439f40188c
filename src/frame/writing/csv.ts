import Papa from 'papaparse'

/** Column name → value; every value of a file is text. */
export type CsvRow = Record<string, string>

/** Rows to write: records, or the JSON text of them. */
export type ExportRows = object[] | string

export const lineEnd = '\r\n'

/** What spreadsheets take for a formula and carry out, with the apostrophes that keep them from it. */
const formula = /^'*[=+\-@\t\r\n]/
const plainNumber = /^[+-]?[\d,]*\.?\d+%?$/

/** A customer may be named `=HYPERLINK(…)`: an apostrophe in front makes it a text again. */
const harmlessCell = (text: string): string =>
  formula.test(text) && !plainNumber.test(text) ? `'${text}` : text

const textOfCell = (cell: string): string =>
  cell.startsWith("'") && formula.test(cell) ? cell.slice(1) : cell

const lineBreaks = (text: string) => text.match(/\r\n|\r|\n/g)?.length ?? 0

/** Where a comma stands in amounts, spreadsheets write semicolons between the columns. */
function delimiterOf(text: string): string {
  const [heading = ''] = text.replace(/"[^"]*"/g, '').split(/\r|\n/, 1)
  return heading.includes(';') && !heading.includes(',') ? ';' : ','
}

const isEmptyRow = (values: string[]) => !values.join('').trim()

/** Fails with a message for the user that names the line in question. */
export function parseCsv(text: string): CsvRow[] {
  const noText = text.search(/[\0\uFFFD]/)
  if (noText >= 0) throw new Error(`Line ${lineBreaks(text.slice(0, noText)) + 1} is not CSV text in UTF-8`)

  const { data, errors } = Papa.parse<string[]>(text, { delimiter: delimiterOf(text) })
  const [names, ...rows] = data
  /** Quoted values may hold line breaks of their own. */
  const lineOf = (index: number) =>
    data.slice(0, index).reduce((line, values) => line + 1 + lineBreaks(values.join('')), 1)

  if (errors[0]) throw new Error(`Line ${lineOf(errors[0].row ?? 0)}: a double quote is missing or misplaced`)
  if (!names?.join('').trim()) throw new Error('Line 1 holds no column names')

  // Spreadsheets also write rows and columns that hold nothing but their borders.
  const isColumn = names.map((name, column) => !!name.trim() || rows.some((values) => values[column]?.trim()))
  return rows.flatMap((values, index) => {
    if (isEmptyRow(values)) return []
    if (values.length < names.length)
      throw new Error(`Line ${lineOf(index + 1)} holds ${values.length} of ${names.length} columns`)
    const cells = names.map((name, column) => [name, textOfCell(values[column]!)])
    return [Object.fromEntries(cells.filter((_, column) => isColumn[column]))]
  })
}

function cellText(value: unknown): string {
  if (value instanceof Date) return value.toISOString()
  return typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '')
}

const addedByLists = ['$index', '_rev', '_id', 'person_id']

/** Takes out of every row what only the app needs. */
export function formatExportDat<Row extends object>(rows: Row[]): Row[] {
  for (const row of rows) for (const field of addedByLists) Reflect.deleteProperty(row, field)
  return rows
}

const quoted = (text: string) => `"${text.replace(/"/g, '""')}"`

const rowsPerStep = 1000

/** Gives the screen its turn after every thousand rows. */
export async function csvOf(rows: ExportRows, withHeader: boolean, excluded: string[] = []): Promise<string> {
  const records: object[] = typeof rows === 'string' ? JSON.parse(rows) : rows
  const names = new Set<string>()
  for (const record of records) for (const name of Object.keys(record)) names.add(name)
  const columns = [...names].filter((name) => !excluded.includes(name))
  const header = columns.map((name) => (/[",\r\n]/.test(name) ? quoted(name) : name))
  let text = withHeader ? header.join(',') + lineEnd : ''
  for (let from = 0; from < records.length; from += rowsPerStep) {
    for (const record of records.slice(from, from + rowsPerStep))
      text +=
        columns.map((name) => quoted(harmlessCell(cellText(Reflect.get(record, name))))).join(',') + lineEnd
    await new Promise((resolve) => setTimeout(resolve))
  }
  return text
}
