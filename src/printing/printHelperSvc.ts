/*
 * Turns shop records into print jobs: the records, and for most templates the settings, are
 * written into the address of a print page, which the desktop shell opens in a window. Receipts,
 * tickets, bills and reports go through print, which builds the job, and on to runPrintWindow,
 * which waits for the page, prints it copy by copy and closes the window. Labels take their own
 * path through openLabels. Outside the shell the print methods give up early, while shownPageUrl
 * and labelPageUrl give a browser the same pages. Settings come from rootState unless the caller
 * passes its own, and a job without them is reported as unprinted.
 */
import type { PrintOptions } from '@/platform/desktopShell'
import type {
  BarcodeSettings,
  PrintedCreditPayment,
  InvoiceSettings,
  KotPrintInfo,
  LabelRequest,
  OrderBill,
  PrintedPlan,
  PrintedPurchase,
  PrintedSale,
  TemplateSettings,
} from '@/receipts/records'
import { shopClock } from '@/frame/writing/shopClock'
import { shopClockText } from '@/frame/writing/shopDates'
import { isOn } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { loggerSvc } from '@/logging/loggerSvc'
import { hasPrinter, tellUnprinted } from './unprinted'

/** The print pages, each with the name under which it takes the settings in force. */
const templates = {
  invoiceUnified: 'mergedConfigurationsData',
  purchaseInvoice: 'ConfigurationsData',
  creditReceiptForPrint: 'ConfigurationsData',
  kotPrint: 'ConfigurationsData',
  orderBillPrint: 'ConfigurationsData',
  productionPlanPrint: 'ConfigurationsData',
  reportPrintTemplate: undefined,
  barcode_elements: undefined,
} as const
export type PrintTemplate = keyof typeof templates

interface Job {
  /** What it is called when it is not printed. */
  name: string
  printer: string
  /**
   * May be text, since runPrintWindow parses it. A value of 0, or one that is no number, prints
   * nothing.
   */
  copies: number | string
  options?: Partial<PrintOptions>
  window: PreviewRequest & { width: number }
}

export interface PreviewRequest {
  show: boolean
  print: boolean
  /** Millimetres; absent for the natural width. */
  width?: number
  /** Pixels. */
  height: number
}

const hiddenA4 = { show: false, print: true, width: 210, height: 600 }
/** A printer that is off may neither take a job nor refuse it. */
const patience = 30_000
/**
 * Cuts off the fraction, so 210 mm gives 793.59 and then 793 pixels.
 */
const inPixels = (millimetres: number) => Math.trunc(millimetres * 3.779)

export function printTemplateUrl(template: PrintTemplate, records: object): string {
  // Each record becomes one parameter holding JSON. The encoding keeps an "&" or "#" inside a name
  // from ending the parameter early; recordsOfAddress undoes both steps on the page.
  const parameters = Object.entries(records).map(
    ([name, record]) => `${name}=${encodeURIComponent(JSON.stringify(record, withoutMailboxPassword))}`,
  )
  return `./resourcesTemplates/${template}.html?${parameters.join('&')}`
}

/** Wherever it stands: a terminal may have a copy in its own section. */
const withoutMailboxPassword = (field: string, value: unknown) =>
  field === 'emailPassword' ? undefined : value

const shellPrinting = () => (configDataSvc.isAppRunOnNW() ? globalThis.desktopShell?.printing : undefined)

/** One copy on the sales printer, unless `jobOf` says otherwise. */
function print(
  name: string,
  template: PrintTemplate,
  data: object,
  jobOf: (settings: InvoiceSettings) => Partial<Job> = () => ({}),
  settings: TemplateSettings | undefined = rootState.mergedConfigurationsData,
): void {
  // Comes before the settings check, so that a browser gets no message about a job it could not
  // have printed anyway.
  if (!shellPrinting()) return
  if (!settings) return tellUnprinted(name, 'the settings of the shop have not arrived yet')
  const { invoiceSettings } = settings
  // What jobOf returns is spread last and replaces the defaults: a kitchen ticket brings its own
  // printer and copies but keeps the hidden A4 window.
  const job = {
    name,
    printer: invoiceSettings.salesPrinter,
    copies: 1,
    window: hiddenA4,
    ...jobOf(invoiceSettings),
  }
  // The caller does not wait for the job. A rejection while listing printers, opening the window
  // or printing ends in the handler here instead of reaching the code that made the sale.
  runPrintWindow(addressOf(template, data, settings), job).catch((error) => {
    loggerSvc.error(error)
    tellUnprinted(name, `the printer "${job.printer}" did not take it`)
  })
}

function addressOf(template: PrintTemplate, data: object, settings?: TemplateSettings): string {
  const settingsName = templates[template]
  // A template without a settings name gets the data alone. For the others appType goes into a
  // copy, which leaves the shared settings untouched.
  const records = settingsName
    ? { ...data, [settingsName]: { ...settings, appType: rootState.appType } }
    : data
  return printTemplateUrl(template, records)
}

/** Where a browser finds a print page: web servers refuse addresses as long as these, so it travels behind a "#". */
export const shownPageUrl = (template: PrintTemplate, data: object): string =>
  addressOf(template, data, rootState.mergedConfigurationsData).replace('?', '#')

/**
 * The steps are awaited in turn, so the copies of one job follow each other. Separate jobs are not
 * queued and may overlap.
 */
async function runPrintWindow(address: string, { name, printer, copies, options, window: wanted }: Job) {
  const shell = shellPrinting()!
  const printers = await shell.printers()
  const { show, height } = wanted
  const window = await shell.open(address, { show, width: inPixels(wanted.width), height })
  let late: ReturnType<typeof setTimeout> | undefined
  try {
    await new Promise((resolve) => setTimeout(resolve, APPCONFIG.printLoadDelay ?? 0))
    // Returning here still runs the finally block, so a hidden window is closed even when nothing
    // is printed.
    if (!wanted.print || !hasPrinter(name, printer, printers)) return
    // One timer covers all copies of the job. It tells but does not cancel: the loop goes on
    // waiting, and the paper may still come out after the message.
    late = setTimeout(() => tellUnprinted(name, `the printer "${printer}" has not taken it yet`), patience)
    // One call a copy: what printers make of a copy count differs.
    for (let copy = 1; copy <= parseInt(String(copies), 10); copy++) {
      // The printer and the header setting stand after the options, so options cannot replace
      // them.
      await window.print({ ...options, printer, headerFooterEnabled: false })
    }
  } finally {
    // Still undefined if the job ended before printing, which clearTimeout accepts.
    clearTimeout(late)
    if (!show) window.close()
  }
}

const marginsType = ({ disablePrinterMargin }: InvoiceSettings): 0 | 1 => (isOn(disablePrinterMargin) ? 1 : 0)

const pageOptions = (settings: InvoiceSettings) => ({
  landscape: isOn(settings.landscape),
  marginsType: marginsType(settings),
})

/**
 * A missing, empty or 0 name leaves the kind alone: "Receipt POS 12", or just "Receipt".
 */
const named = (kind: string, name?: string | number | null) => (name ? `${kind} ${name}` : kind)

/**
 * Writes into the caller's own cart, so that its lines count from 1 without gaps in their present
 * order.
 */
const numberLines = (cart: { line: number }[]) => cart.forEach((entry, index) => (entry.line = index + 1))

function labelParams(request: LabelRequest, barcodeSettings: BarcodeSettings) {
  const printObj = {
    printer: barcodeSettings.printer,
    headerFooterEnabled: false,
    landscape: barcodeSettings.orientation !== 'portrait',
    marginsType: barcodeSettings.margin === 'none' ? 1 : 0,
  }
  return { ...request, barcodeSettings, printObj }
}

/** The page of labels, for a browser. */
export const labelPageUrl = (request: LabelRequest): string =>
  shownPageUrl('barcode_elements', {
    params: labelParams(request, rootState.mergedConfigurationsData!.barcode),
  })

const labelsName = ({ item }: LabelRequest) =>
  item.length === 1 ? 'A label' : `A set of ${item.length} labels`

async function openLabels(params: LabelRequest & { barcodeSettings: BarcodeSettings }): Promise<void> {
  const { printer, paperWidth, a4, width, marginLeft, marginRight } = params.barcodeSettings
  const shell = shellPrinting()
  if (!shell || !hasPrinter(labelsName(params), printer, await shell.printers())) return
  // An explicit paperWidth wins, then the A4 width, then the label with its side margins, such as
  // 2 + 50 + 2 = 54. The conversion comes first because "+" would join text instead of adding it.
  const paper = paperWidth ?? (isOn(a4) ? 210 : Number(marginLeft) + Number(width) + Number(marginRight))
  await shell.open(printTemplateUrl('barcode_elements', { params }), {
    show: !!params.preview,
    width: inPixels(Number(paper)) + 18,
    height: 600,
  })
}

/** Prints through the desktop shell, each job in a window of its own. Elsewhere nothing happens. */
export const printHelperSvc = {
  print(salesData: PrintedSale): void {
    // Checked before the cart is renumbered, so a sale that is not to be printed keeps its line
    // numbers.
    if (!configDataSvc.isAppRunOnNW() || !isOn(salesData.print_after_sale)) return
    numberLines(salesData.cart)
    const { employee, tableNo } = salesData
    print(
      named('Receipt', salesData.sale_id),
      'invoiceUnified',
      { serverSalesDataClone: { salesData, employee, tableNo } },
      (settings) => ({
        copies: settings.receiptCopy,
        options: pageOptions(settings),
      }),
    )
  },

  printReceiveReciept(receiveData: PrintedPurchase): void {
    if (!isOn(receiveData.print_after_sale)) return
    numberLines(receiveData.cart)
    const { employee } = receiveData
    print(
      named('Purchase', receiveData.receiving_id),
      'purchaseInvoice',
      { serverReceiveDataClone: { receiveData, employee } },
      ({ receiptCopy }) => ({
        copies: receiptCopy,
      }),
    )
  },

  printCreditReceipt(creditPaymentData: PrintedCreditPayment): void {
    if (!isOn(creditPaymentData.print_after_sale)) return
    print(
      named('Credit receipt', creditPaymentData.paymentId),
      'creditReceiptForPrint',
      { creditPaymentData: { creditPaymentData } },
      ({ receiptCopy }) => ({
        copies: receiptCopy,
      }),
    )
  },

  // An empty printer falls back to kotPrinter just as a missing one does. The remaining fields of
  // the argument, such as tableNo, are copied to the ticket as they are.
  printKot({ kotInfo, user, ...head }: KotPrintInfo, printer?: string): void {
    const printedAt = shopClockText(shopClock.now(), 'DD MMM, HH:mm')
    const ticket = { salesData: kotInfo.kot_items, employee: user, printedAt, ...head }
    const name = head.tableNo
      ? `Kitchen ticket of table ${head.tableNo}`
      : named('Kitchen ticket', head.order_no)
    print(name, 'kotPrint', { serverSalesDataClone: ticket }, ({ kotPrinter, kotCopy }) => ({
      printer: printer || kotPrinter,
      copies: kotCopy,
    }))
  },

  /** For callers to come: the bill of a table before it is paid. */
  printOrderBill(orderData: OrderBill): void {
    print(
      named('Bill of order', orderData.order_no),
      'orderBillPrint',
      { serverSalesDataClone: { orderData } },
      ({ kotPrinter }) => ({
        printer: kotPrinter,
      }),
    )
  },

  printFuelReceipt(fuelData: object): void {
    // The flag goes on a copy, so later receipts do not inherit it. If the settings are undefined,
    // the default parameter of print applies, and the job is reported as unprinted.
    const settings = rootState.mergedConfigurationsData
    print(
      'Fuel receipt',
      'invoiceUnified',
      { fuelData },
      (invoiceSettings) => ({ options: { marginsType: marginsType(invoiceSettings) } }),
      settings && { ...settings, isFuelReceipt: true },
    )
  },

  /** For callers to come: a report's page on the desktop. */
  printReport(summaryReport: object, rData: object[]): void {
    print('Report', 'reportPrintTemplate', { summaryReport, rData })
  },

  printPPlaning(receiptData: PrintedPlan): void {
    print(named('Production plan', receiptData.ppModalData.name), 'productionPlanPrint', { receiptData })
  },

  /**
   * For callers to come: leaves the previewed width in the given settings: receipts are printed at that width from
   * then on.
   */
  printPreview(ConfigurationsData: TemplateSettings, preview: PreviewRequest): void {
    const { invoiceSettings } = ConfigurationsData
    ConfigurationsData.appType = rootState.appType
    invoiceSettings.bodyWidthPerc = preview.width || 'auto'
    const { bodyMarginLeft, bodyMarginRight, padding } = invoiceSettings
    // Both margins and the padding on either side widen the window: a body of 80 with margins of 5
    // and a padding of 2 needs 80 + 10 + 4 = 94 mm.
    const frame = Number(bodyMarginLeft) + Number(bodyMarginRight) + 2 * Number(padding)
    const width = Math.trunc((preview.width || hiddenA4.width) + frame)
    print(
      'Preview',
      'invoiceUnified',
      {},
      (settings) => ({ options: pageOptions(settings), window: { ...preview, width } }),
      ConfigurationsData,
    )
  },

  /** The label page prints by itself and closes its own window. */
  printBarcode(request: LabelRequest): void {
    const barcodeSettings: BarcodeSettings | undefined = rootState.mergedConfigurationsData?.barcode
    const labels = request.item
    if (!labels?.length || !barcodeSettings) return
    const isSplit = isOn(barcodeSettings.bLimitCopyHandling)
    const print = request.print !== undefined || !request.preview
    // Splitting wins over previewing: when the labels are both split and printed, their windows
    // open hidden.
    const preview = !!request.preview && !(isSplit && print)
    const params = { ...labelParams(request, barcodeSettings), preview, print }
    const limit = Math.trunc(Number(barcodeSettings.nLimitCopy))
    // 25 labels with a limit of 10 open windows of 10, 10 and 5. A limit that is 0, negative or no
    // number gives one window for all labels; as a step of 0 it would keep the loop from
    // advancing.
    const perWindow = isSplit && !preview && limit > 0 ? limit : labels.length
    for (let start = 0; start < labels.length; start += perWindow) {
      const part = { ...params, item: labels.slice(start, start + perWindow) }
      // The windows are not awaited, and each part handles its own failure, so one that does not
      // open leaves the others running.
      openLabels(part).catch((error) => {
        loggerSvc.error(error)
        tellUnprinted(labelsName(part), 'its page did not open')
      })
    }
  },
}
