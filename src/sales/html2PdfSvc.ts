import { commonServerApis, type EmailRequest } from '@/api/commonServerApis'
import { configDataSvc } from '@/api/configDataSvc'
import { inBackground } from '@/api/inBackground'
import { loggerSvc } from '@/logging/loggerSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { mailSender } from '@/receipts/mailSender'
import { isOn } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import printCss from '@/printing/print.css?inline'

export type SaleKind = 'sales' | 'takeAway'

interface MailedSale {
  sale_id?: string
  customer_id?: string
  email?: string
}

/** Of the sale that is mailed next. */
let recipient: { email?: string } | undefined
let fileName = 'invoice.pdf'
let ownerInfo: EmailRequest['ownerInfo'] | undefined

/** Only the desktop shell writes files. Each switch must have been ticked: a word does not count. */
export function isMailedAfterSale(): boolean {
  const { value, afterSale } = rootState.mergedConfigurationsData?.enableEmail ?? {}
  return value === true && afterSale === true && configDataSvc.isAppRunOnNW()
}

/** Each address is followed by a comma; the typed ones are a list already. */
function recipients(): string {
  const { enableEmail, ownersInfo } = rootState.mergedConfigurationsData!
  const { toOwner, toOthers, toCustomer, othersEmail } = enableEmail
  return [
    isOn(toOwner) && ownersInfo.email,
    isOn(toOthers) && othersEmail,
    isOn(toCustomer) && recipient?.email,
  ]
    .filter(Boolean)
    .map((address) => `${address},`)
    .join('')
}

/** With the styles of the print pages and of the components in it: the file is made far from this page. */
function asDocument(element: Element): string {
  const markup = element.outerHTML
  const scopes = [...new Set(markup.match(/data-v-\w+/g))]
  const rules = [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .map(({ cssText }) => cssText)
    .filter((rule) => scopes.some((scope) => rule.includes(scope)))
  return `<!doctype html><meta charset="utf-8"><style>${printCss}\n${rules.join('\n')}</style>${markup}`
}

async function send(markup: string, name: string, request: EmailRequest): Promise<void> {
  const { printing, files } = globalThis.desktopShell!
  const invoicePdf = await printing.writePdf(markup, name, { format: 'A4', orientation: 'landscape' })
  try {
    await inBackground(() => commonServerApis.sendEmailApi({ ...request, invoicePdf }))
  } finally {
    await files.delete(invoicePdf)
  }
}

/** Mails a finished sale as a PDF, without a word to the cashier: first who and what, then the page. */
export const html2PdfSvc = {
  setInfo(sale: MailedSale): void {
    recipient = sale.customer_id ? customerDataSvc.getCustomerById(sale.customer_id) : sale
    if (sale.sale_id) fileName = `${sale.sale_id.toLowerCase().replace(/\s+/g, '-')}.pdf`
    ownerInfo = mailSender()
  },

  html2Pdf(element: Element, kind?: SaleKind): void {
    if (!kind || !ownerInfo || !isMailedAfterSale()) return
    const request: EmailRequest = {
      email: recipients(),
      data: { customer: 'customer', nearDueAmt: 'nda', overDueAmt: 'oda', pendingAmt: 'pa', totalAmt: 'ta' },
      title: 'Invoice',
      subject: `Thank you from ${ownerInfo.name}`,
      emailType: 'Invoice',
      type: kind,
      ownerInfo,
      reportParams: { start: 'start', end: 'end', title: 'title' },
    }
    send(asDocument(element), fileName, request).catch(loggerSvc.error)
  },
}
