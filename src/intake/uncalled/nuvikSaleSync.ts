import { inBackground } from '@/api/inBackground'
import { loggerSvc } from '@/logging/loggerSvc'
import { invoiceFolders, invoiceIdOf } from './invoiceFolders'
import { nuvikSalesSvc, type InvoiceUpload } from './nuvikSalesSvc'

const atOnce = 5

const pathOf = (id: string) => invoiceFolders.getPendingPdfPathByEpoch(id)

/** A file that cannot be read must not keep the others back. */
async function nextUploads(): Promise<InvoiceUpload[]> {
  const uploads: InvoiceUpload[] = []
  for (const name of await invoiceFolders.getAllPendings()) {
    if (uploads.length === atOnce) break
    const path = pathOf(invoiceIdOf(name))
    try {
      const info = await invoiceFolders.getInfo(path)
      uploads.push(await nuvikSalesSvc.getAPIParamFromData({ ...info, path }))
    } catch (error) {
      loggerSvc.error(error)
    }
  }
  return uploads
}

let isSyncing = false

/** Customers who use the companion app find their invoices there. */
export const nuvikSaleSync = {
  ...invoiceFolders,

  /** A few at a time; what the service did not take stays for the next call. */
  async syncPendingsToCloud(): Promise<void> {
    if (isSyncing) return
    isSyncing = true
    try {
      const uploads = await nextUploads()
      if (!uploads.length) return
      const { data } = await inBackground(() => nuvikSalesSvc.submitInvoices(uploads))
      const taken = uploads.filter(({ invoiceId }) => data?.includes(invoiceId))
      if (!taken.length) loggerSvc.error('all invoices failed')
      for (const { invoiceId } of taken)
        await invoiceFolders.deleteThisFile(pathOf(invoiceId)).catch(loggerSvc.error)
    } catch (error) {
      loggerSvc.error(error)
    } finally {
      isSyncing = false
    }
  },
}
