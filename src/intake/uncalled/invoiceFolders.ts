import dayjs from 'dayjs'
import type { InvoiceFolders } from '@/documents/customerApp'
import { markup } from '@/frame/writing/markup'
import { go } from '@/frame/navigation/navigation'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'
import { appType } from '../companion/deviceId'

/** What the shop notes of an invoice whose PDF it keeps. */
export interface InvoiceInfo {
  invoiceNumber?: string | number
  total?: number
  /** "sale" by default. */
  invoiceType?: string
  /** The customer's number in the companion app. */
  nuvikId?: string | number
}

const files = () => globalThis.desktopShell!.files

const layout = () => rootState.mergedConfigurationsData!.customerApp!.sNuvikInvoiceSyncPath!
const appFolder = () => `${layout().ROOT}${appType().toUpperCase()}/`
const pathOf = (folder: Exclude<keyof InvoiceFolders, 'ROOT'>, name = '') =>
  appFolder() + layout()[folder] + name

const fileName = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** A PDF is named by the milliseconds of its invoice's time, which names the invoice everywhere. */
export const invoiceIdOf = (path: string): string => fileName(path).split('.')[0]!

/** A folder for each day: "2026-Mar-01". */
const dayFolder = (epoch: string) => `${appFolder()}${dayjs(Number(epoch)).format('YYYY-MMM-DD')}`

const copy = async (from: string, to: string) => files().write(to, await files().read(from))

const howToFix = markup`Please try this to fix:<br><b>1. Run as Adminstrator</b>, or<br><b>2. Change the Nuvik Invoice Folder</b>`

/**
 * Invoices as PDF files on the desktop's disk, on their way to the customers' app. The shop
 * server makes the folders.
 */
export const invoiceFolders = {
  getRootFolder: layout,
  getFolders: () => files().list(appFolder()),
  getFilesFromFolder: (folder: string) => files().list(folder),
  getAllPendings: () => files().list(pathOf('PENDING SYNC')),
  getUnMappedSales: () => files().list(pathOf('NOT REGISTERED')),

  getPathofUnMappedPdf: (pdfFileName: string) => pathOf('NOT REGISTERED', pdfFileName),
  getPendingPdfPathByEpoch: (epoch: string) => pathOf('PENDING SYNC', `${epoch}.pdf`),
  getMappedPdfPathByEpoch: (epoch: string) => `${dayFolder(epoch)}/${epoch}.pdf`,
  getInfoFilePathByPdfPath: (pdfPath: string) => pathOf('INFO', `${invoiceIdOf(pdfPath)}.json`),

  async createInfoFile({ path, ...info }: InvoiceInfo & { path: string }): Promise<void> {
    await files().write(invoiceFolders.getInfoFilePathByPdfPath(path), new Blob([JSON.stringify(info)]))
  },
  async getInfo(pdfPath: string): Promise<InvoiceInfo> {
    return JSON.parse(await (await files().read(invoiceFolders.getInfoFilePathByPdfPath(pdfPath))).text())
  },

  saveToPendingFolder: (pdfPath: string) => copy(pdfPath, pathOf('PENDING SYNC', fileName(pdfPath))),
  async saveInvoiceHistory(pdfPath: string): Promise<void> {
    const day = dayFolder(invoiceIdOf(pdfPath))
    await files().makeFolder(day)
    await copy(pdfPath, `${day}/${fileName(pdfPath)}`)
  },
  deleteThisFile: (path: string) => files().delete(path),

  /** Says how to mend it when the folders cannot be used. */
  async checkPermission(): Promise<void> {
    const test = pathOf('INFO', 'test.txt')
    const written = String(Date.now())
    try {
      await files().write(test, new Blob([written]))
      const read = await (await files().read(test)).text()
      if (read !== written) throw new Error('File Permission Issue. Failed to Write/Read File')
      await files().delete(test)
    } catch (error) {
      loggerSvc.error(error)
      await showPopup({ title: 'File Permission Issue', text: howToFix }, popupButtons.close)
      void go('app.storeConfig')
    }
  },
}
