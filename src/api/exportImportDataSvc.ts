import { itemsServerApis } from './itemsServerApis'
import { csvOf, formatExportDat, lineEnd, parseCsv, type ExportRows } from '@/frame/writing/csv'
import { shopClock } from '@/frame/writing/shopClock'
import { shopClockText } from '@/frame/writing/shopDates'
import { saveTextFile } from '@/platform/saveTextFile'
import { endpoint, restClient } from './restClient'

const upload = (key: string, data: unknown): Promise<unknown> =>
  restClient('error', { upload: endpoint<{ data: unknown }>('POST', key) }).upload({ data })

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
