import { fileUtilsSvc } from '@/frame/uncalled/fileUtilsSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState } from '@/state/rootState'
import { invoiceIdOf, type InvoiceInfo } from './invoiceFolders'
import { appType } from '../companion/deviceId'
import { nickNameOf, nuvikCommonSvc, ownerInfo } from './nuvikCommonSvc'

/** An invoice whose PDF lies at `path`. */
export type InvoiceFile = InvoiceInfo & { path: string }

/** Without a word when no shop is open: whoever sends it says so. */
const getShopInfo = () => ({ ...ownerInfo(), shopId: APPCONFIG.serverSerialNumber, appType: appType() })

/** As the service takes it, with its PDF. */
async function getAPIParamFromData({ path, ...info }: InvoiceFile) {
  if (!path) throw 'Missing data'
  const invoiceId = invoiceIdOf(path)
  const { invoiceNumber = invoiceId, total = 0, invoiceType: type = 'sale', nuvikId } = info
  const { shopId, appType } = getShopInfo()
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

export type InvoiceUpload = Awaited<ReturnType<typeof getAPIParamFromData>>

/** Answers with the ids that the service took. */
const submitInvoices = (invoiceDocs: InvoiceUpload[]) =>
  nuvikCommonSvc.apiCaller<string[]>('updatePdfInvoice', { shopInfo: getShopInfo(), invoiceDocs })

let isMapping = false

/** Invoices on their way to the customer's app. */
export const nuvikSalesSvc = {
  getShopInfo,
  getAPIParamFromData,
  submitInvoices,
  submitInvoice: async (invoice: InvoiceFile) => submitInvoices([await getAPIParamFromData(invoice)]),

  /** For whatever stands on the bill, be it a number or not. */
  getNickNameOfNuvikUser: async (nuvikNumber?: string) => (nuvikNumber ? nickNameOf(nuvikNumber) : ''),

  /** While a sale is being matched with a customer of the app; nobody waits for that for ever. */
  setActiveMapping(isActive: boolean): void {
    isMapping = isActive
    const { saleMappingTimeOut } = rootState.mergedConfigurationsData?.customerApp ?? {}
    setTimeout(() => (isMapping = false), saleMappingTimeOut)
  },
  getActiveMapping: () => isMapping,
}
