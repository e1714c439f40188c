import Papa from 'papaparse'
import { itemsServerApis } from '@/api/itemsServerApis'
import { shopClock } from '@/frame/writing/shopClock'
import { shopClockText } from '@/frame/writing/shopDates'
import { saveTextFile } from '@/platform/saveTextFile'
import { formatExportDat } from '@/frame/commonControllerValidationSvc'
import { endpoint, restClient } from '@/api/restClient'
import { harmlessCell, textOfCell } from './spreadsheetText'

/** Column name → value; every value of a file is text. */
export type CsvRow = Record<string, string>

/** Rows to write: records, or the JSON text of them. */
type ExportRows = object[] | string

const lineEnd = '\r\n'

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

const upload = (key: string, data: unknown): Promise<unknown> =>
  restClient('error', { upload: endpoint<{ data: unknown }>('POST', key) }).upload({ data })

function cellText(value: unknown): string {
  if (value instanceof Date) return value.toISOString()
  return typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '')
}

const quoted = (text: string) => `"${text.replace(/"/g, '""')}"`

const rowsPerStep = 1000

/** Gives the screen its turn after every thousand rows. */
async function csvOf(rows: ExportRows, withHeader: boolean, excluded: string[] = []): Promise<string> {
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

/** Spreadsheets take the file for UTF-8 only when it begins with this mark. */
const utf8Mark = '\uFEFF'

/** CSV files into records for the shop server, and records into CSV files on the device. */
export const exportImportDataSvc = {
  uploadFile: async (text: string, key: string): Promise<unknown> => upload(key, parseCsv(text)),

  /** For callers to come: items and their stock lines from two files. */
  importItemsWithBatche: async (
    { file, batchesFile }: { file: string; batchesFile: string },
    key: string,
  ): Promise<unknown> => upload(key, { batchesFile: parseCsv(batchesFile), file: parseCsv(file) }),

  async JSONToCSVConvertor(
    rows: ExportRows,
    namePrefix: string,
    withHeader: boolean,
    excluded?: string[],
  ): Promise<void> {
    const name = `${namePrefix}_${shopClockText(shopClock.now(), 'D-M-YYYY_h:mm a')}.csv`
    await exportImportDataSvc.saveCSVFile(await csvOf(rows, withHeader, excluded), name)
  },

  /** Without the fields that only the app needs. */
  JSONToCSVConvertorEx: (rows: object[], namePrefix: string): Promise<void> =>
    exportImportDataSvc.JSONToCSVConvertor(
      formatExportDat(rows.map((row) => ({ ...row }))),
      namePrefix,
      true,
    ),

  /** One titled block, or two. */
  async reportJSONToCSVConvertor(
    rows: ExportRows,
    title: string,
    withHeader: boolean,
    _address?: string,
    secondRows?: ExportRows,
    secondTitle = '',
  ): Promise<void> {
    const block = async (blockRows: ExportRows, blockTitle: string) =>
      `${blockTitle}${lineEnd}\n${await csvOf(blockRows, withHeader)}`
    const blocks = [await block(rows, title)]
    if (secondRows) blocks.push(await block(secondRows, secondTitle))
    await exportImportDataSvc.saveCSVFile(blocks.join(`${lineEnd}${lineEnd}\n`), `${title}.csv`)
  },

  exportFile: () => itemsServerApis.exportItems(),
  exportFileTemplate: () => itemsServerApis.exportItemsTemplate(),

  saveCSVFile: (text: string, fileName: string): Promise<void> => saveTextFile(utf8Mark + text, fileName),

  /**
   * For callers to come: reads a chosen file slice by slice; a letter cut in two by a slice arrives whole with the
   * next one.
   */
  async parseFile(file: Blob, onSlice: (text: string) => void): Promise<void> {
    const sliceSize = 65536
    const decoder = new TextDecoder()
    let start = 0
    do {
      const bytes = await file.slice(start, start + sliceSize).arrayBuffer()
      start += sliceSize
      onSlice(decoder.decode(bytes, { stream: start < file.size }))
    } while (start < file.size)
  },
}
