import { createApp } from 'vue'
import type { PrintedSale } from '@/receipts/records'
import { rootState } from '@/state/rootState'
import { html2PdfSvc, isMailedAfterSale } from './html2PdfSvc'
import InvoiceUnified from '@/printing/InvoiceUnified.vue'

/** The cashier's next screen comes first. */
const delay = 1000

/** Mails the finished sale in the layout in which it is printed, where the shop wants that. */
export async function mailInvoice(sale: PrintedSale & { customer_id?: string }): Promise<void> {
  if (!isMailedAfterSale()) return
  await new Promise((resolve) => setTimeout(resolve, delay))
  const page = document.createElement('div')
  page.id = 'print2pdf'
  const invoice = createApp(InvoiceUnified, {
    serverSalesDataClone: { salesData: sale },
    mergedConfigurationsData: rootState.mergedConfigurationsData,
  })
  invoice.mount(page)
  html2PdfSvc.setInfo(sale)
  html2PdfSvc.html2Pdf(page, rootState.appType === 'restaurant' ? 'takeAway' : 'sales')
  invoice.unmount()
}
