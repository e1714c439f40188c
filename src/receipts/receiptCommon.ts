import { isOn } from '@/documents/settingsDocument'
import type { SaleState } from '@/documents/openSale'
import { popupHtml } from '@/frame/writing/markup'
import type { RootState } from '@/state/rootState'
import { convertNumberToWords } from './amountInWords'
import { invoiceStyles } from './invoiceStyles'

/** What a screen must have to show the receipt of a sale. */
export interface ReceiptHost extends RootState {
  serverSalesDataClone: { salesData: Partial<SaleState> }
}

/** What receipts and invoices are laid out with: the styles of their regions, and the words and sums in them. */
export interface ReceiptLayout extends Partial<ReturnType<typeof invoiceStyles>> {
  fuelReceipt: boolean
  /** Columns of the item table. */
  tdCount: number
  /** Of a fuel receipt it stays what it was. */
  amountInWords?: string
  convertNumberToWords: typeof convertNumberToWords
  getTotalTax(): number
  getValue(rates?: Record<string, number>): { percentage?: string; amount?: number }
  formatNewLines: typeof formatNewLines
}

const columnFlags = [
  ...(['showSNum', 'showItemName', 'showItemNumber', 'showQuantity', 'showHSN', 'showUnit'] as const),
  ...(['showMRP', 'showPrice', 'showPriceExTax', 'showDiscTotal', 'showDiscPrice'] as const),
  ...(['showTaxableAmt', 'showDiscount', 'showTotalWithTax', 'showWarranty'] as const),
  ...(['showExpiryDate', 'showBatchId'] as const),
]

type Flags = Partial<Record<(typeof columnFlags)[number] | 'showGSTAmt', string | number | boolean>>

/** Each tax of the sale has a column of its own. */
function getItemRowTdCount(settings: Flags | undefined, taxes: SaleState['taxes'] = {}): number {
  if (!settings) return 0
  const taxColumns = isOn(settings.showGSTAmt) ? Object.keys(taxes).length : 0
  return columnFlags.filter((flag) => isOn(settings[flag])).length + taxColumns
}

/** The shop marks its line breaks with "**"; everything else in the text is plain text. */
export const formatNewLines = (text?: string, marker = '**'): string =>
  text ? text.split(marker).map(popupHtml).join('<br>') : ''

export const receiptCommon = {
  /** Called each time before a receipt opens, with the sale in its place: nothing here follows later changes. */
  receiptCommonFunc(scope: ReceiptHost): void {
    const { invoiceSettings } = scope.mergedConfigurationsData ?? {}
    const sale = () => scope.serverSalesDataClone.salesData
    const fuelReceipt = scope.appType === 'petrolbunk'
    const layout: ReceiptLayout = {
      fuelReceipt,
      ...invoiceStyles(invoiceSettings ?? {}),
      formatNewLines,
      tdCount: getItemRowTdCount(invoiceSettings, sale().taxes),
      convertNumberToWords,
      getValue(rates = {}) {
        const [first] = Object.entries(rates)
        return first ? { percentage: first[0], amount: first[1] } : {}
      },
      getTotalTax() {
        const total = Object.values(sale().taxes ?? {}).reduce((sum, tax) => sum + Number(tax), 0)
        return (sale().totalTax = total)
      },
    }
    if (!fuelReceipt) layout.amountInWords = convertNumberToWords(sale().total ?? 0)
    Object.assign(scope, layout)
  },
}
