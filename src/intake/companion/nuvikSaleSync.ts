/*
 * Uploads invoice PDFs to the companion service, either one directly or the pending ones from
 * their folder. A sync reads a few files, sends them in one request and deletes those whose ids
 * come back in the reply. The folder is the only queue: what is not deleted is found again by the
 * next sync.
 */
import { inBackground } from '@/api/inBackground'
import { fileUtilsSvc } from '@/frame/fileUtilsSvc'
import { loggerSvc } from '@/logging/loggerSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { invoiceFolders, invoiceIdOf, type InvoiceInfo } from './invoiceFolders'
import { nuvikCommonSvc } from './nuvikCommonSvc'

const atOnce = 5

/** An invoice as the service takes it, with its PDF. */
async function uploadOf(path: string, info: InvoiceInfo) {
  const invoiceId = invoiceIdOf(path)
  // An invoice without a number goes by its id, one without a type counts as a sale.
  const { invoiceNumber = invoiceId, total = 0, invoiceType: type = 'sale', nuvikId } = info
  const { shopId, appType } = nuvikCommonSvc.getShopInfo()
  return {
    invoiceInfo: { invoiceNumber, time: invoiceId, total },
    items: [],
    invoiceId,
    type,
    media: { data: await fileUtilsSvc.encodeToBase64(path), type: 'pdf' },
    nuvikId,
    shopId,
    appType,
    customerInfo: nuvikId ? customerDataSvc.getCustomerByNuvikNumber(nuvikId) : undefined,
  }
}

type Upload = Awaited<ReturnType<typeof uploadOf>>

const submit = (invoiceDocs: Upload[]) =>
  nuvikCommonSvc.apiCaller<string[]>('updatePdfInvoice', {
    shopInfo: nuvikCommonSvc.getShopInfo(),
    invoiceDocs,
  })

const pathOf = (id: string) => invoiceFolders.getPendingPdfPathByEpoch(id)

/** A file that cannot be read must not keep the others back. */
async function nextUploads(): Promise<Upload[]> {
  const uploads: Upload[] = []
  for (const name of await invoiceFolders.getAllPendings()) {
    // Counts what could be read, not what was tried: of seven pending with two unreadable, the
    // other five still go.
    if (uploads.length === atOnce) break
    const path = pathOf(invoiceIdOf(name))
    try {
      uploads.push(await uploadOf(path, await invoiceFolders.getInfo(path)))
    } catch (error) {
      loggerSvc.error(error)
    }
  }
  return uploads
}

let isSyncing = false

/** Customers who use the companion app find their invoices there. */
export const nuvikSaleSync = {
  submitInvoice: async (path: string, info: InvoiceInfo) => submit([await uploadOf(path, info)]),

  /** A few at a time; what the service did not take stays for the next call. */
  async syncPendingsToCloud(): Promise<void> {
    // A call during a running sync is dropped, not queued; otherwise both would send the same
    // files.
    if (isSyncing) return
    isSyncing = true
    try {
      const uploads = await nextUploads()
      if (!uploads.length) return
      const { data } = await inBackground(() => submit(uploads))
      // A reply without data takes nothing, so the files stay.
      const taken = uploads.filter(({ invoiceId }) => data?.includes(invoiceId))
      if (!taken.length) loggerSvc.error('all invoices failed')
      for (const { invoiceId } of taken)
        await invoiceFolders.deleteThisFile(pathOf(invoiceId)).catch(loggerSvc.error)
    } catch (error) {
      loggerSvc.error(error)
    } finally {
      // Also reached by the early return above; without it no later sync would start.
      isSyncing = false
    }
  },
}
