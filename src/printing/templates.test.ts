/*
 * Mounts the print pages with sample records and compares the text a customer would read. The
 * helper invoice lays changes over sampleSale and the default settings, and rows reduces a table
 * to its cell texts. Expected amounts follow from the figures in sampleSale, so changing those
 * means working out the numbers here again. The last test checks how labels are spread over sheets
 * without mounting a page.
 */
import { mount, type VueWrapper } from '@vue/test-utils'
import { beforeEach, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import CreditReceiptForPrint from './CreditReceiptForPrint.vue'
import InvoiceUnified from './InvoiceUnified.vue'
import { labelSheets } from './labelSheets'
import PurchaseInvoice from './PurchaseInvoice.vue'
import type { BarcodeSettings, Label, PrintedCreditPayment, PrintedSale } from '@/receipts/records'
import { sampleSale } from './sampleSale'

const settings = defaultSettings() as SettingsDocument

// On a real page showTemplate fills rootState; mounting a component directly skips that step.
beforeEach(() => {
  rootState.mergedConfigurationsData = settings
})

/**
 * Changes are laid over whole fields: a cart given here replaces the sample cart instead of
 * merging with it.
 */
const invoice = (changes: Partial<PrintedSale> = {}, layout: object = {}) =>
  mount(InvoiceUnified, {
    props: {
      serverSalesDataClone: { salesData: { ...sampleSale, ...changes } },
      mergedConfigurationsData: { ...settings, invoiceSettings: { ...settings.invoiceSettings, ...layout } },
    },
  })

const rows = (page: VueWrapper, table: string) =>
  page.findAll(`${table} tr`).map((row) => row.findAll('td, th').map((cell) => cell.text()))

it('prints names as they are, whatever they hold', () => {
  const name = '<img src=x onerror=alert(1)> Café & "Söhne"'
  const page = invoice({ customer: name, cart: [{ ...sampleSale.cart[0]!, name }] })
  expect(page.find('img').exists()).toBe(false)
  // Three pieces mean that the name occurs twice, once for the customer and once for the line,
  // with its characters unaltered.
  expect(page.text().split(name)).toHaveLength(3)
})

it('breaks the lines of the return policy on every receipt where the shop marked them', () => {
  const returnPolicy = { desc: '', policyMessage: 'No returns**No change' }
  const payment = { employee: 'Ravi', comment: '', payments: { Cash: 1 }, paidAmount: 1, balanceCredit: 1 }
  const page = mount(CreditReceiptForPrint, {
    props: {
      creditPaymentData: { creditPaymentData: payment as unknown as PrintedCreditPayment },
      ConfigurationsData: { ...settings, returnPolicy },
    },
  })
  // The mark "**" must come out as a line break and not as text.
  expect(page.find('footer').text()).toBe('No returns\nNo change')
})

it('adds up from the first line to the change', () => {
  // Raising the total from 542.60 to 543 forces a row for rounding, and 550 paid leaves 7 in
  // change.
  const page = invoice({ total: 543, amount_change: 7 })
  // The first line is 300 less 10 percent, plus twice 24.30 of tax: 318.60. The second already
  // contains its tax and stays at 224.
  expect(rows(page, '.lines').map((cells) => cells.at(-1))).toEqual(['Total', '318.60', '224.00'])
  expect(rows(page, '.summary')).toEqual([
    ['Subtotal', '500.00'],
    ['Discount', '-30.00'],
    ['Taxable amount', '470.00'],
    ['CGST', '36.30'],
    ['SGST', '36.30'],
    ['Round off', '0.40'],
    ['Total', 'Rs 543.00'],
    ['Cash', '550.00'],
    ['Change', '7.00'],
  ])
})

it('tells what is left on a gift card, and nothing of it when the bill is printed again', () => {
  const payments = [{ payment_type: 'Gift Card', payment_amount: 542.6 }]
  // Change of 0 prints no row, so the last one is either the balance or, where none is known, the
  // payment itself.
  const lastRow = (left?: number) =>
    rows(invoice({ payments, amount_change: 0, cur_customersLoyality_value: left }), '.summary').at(-1)
  expect([lastRow(57.4), lastRow()]).toEqual([
    ['Gift Card Balance', '57.40'],
    ['Gift Card', '542.60'],
  ])
})

it('names a discount on the bill as it was typed', () => {
  // The label is read from the second row because the subtotal stands above the discount. Leaving
  // out bPercent selects the percentage, and false selects the amount.
  const labelOf = (bPercent?: boolean) =>
    rows(invoice({ globalDiscountInfo: { percent: 5.88, amt: 30, bPercent } }), '.summary')[1]![0]
  expect([labelOf(), labelOf(false)]).toEqual(['Discount (bill 5.88%)', 'Discount (bill 30.00)'])
})

it('prints a purchase that adds up to the change from the till', () => {
  const line = { line: 1, name: 'Rice', quantity: 1, purchasePrice: 100, discount: 0, itemTaxList: [] }
  // 100 + 12.40 is 112.40, so a total of 112 needs -0.40 of rounding. The 88 in amountDue is what
  // remains of the 200 paid, and it is printed as change.
  const receiveData = {
    cart: [{ ...line, subTotal: 100, total: 112.4 }],
    taxes: { IGST: 12.4 },
    total: 112,
    amountDue: 88,
    payments: [{ payment_type: 'Cash', payment_amount: 200 }],
  }
  const page = mount(PurchaseInvoice, {
    props: { serverReceiveDataClone: { receiveData }, ConfigurationsData: settings },
  })
  expect(rows(page, '.sums')).toEqual([
    ['Taxable amount', '100.00'],
    ['IGST', '12.40'],
    ['Round off', '-0.40'],
    ['Total', 'Rs 112.00'],
    ['Cash', '200.00'],
    ['Change', '88.00'],
  ])
})

it('says of a rejected bill that it is one', () => {
  expect(invoice({ bRejected: true }).find('h1').text()).toMatch(/^Rejected: /)
  expect(invoice().find('h1').text()).not.toContain('Rejected')
})

it('shows the columns that are switched on and filled', () => {
  // The text "0" must count as off, although the first sample line has a discount that would fill
  // the column. Warranty is on but missing from the sample, so its column stays away too.
  const page = invoice({}, { showHSN: true, showWarranty: true, showGSTAmt: false, showDiscount: '0' })
  expect(rows(page, '.lines')[0]).toEqual(['#', 'Item', 'HSN', 'Qty', 'Price', 'Total'])
})

it('keeps the hints of a new shop off its bills', () => {
  expect(invoice().find('footer').text()).toBe('Items once sold will not be allowed to return')
  const page = invoice({}, { declarationNote: 'Keep out of reach of children.**Store below 25 °C.' })
  expect(page.find('footer p').element.textContent).toBe('Keep out of reach of children.\nStore below 25 °C.')
})

it('goes on behind the used places of an A4 sheet of labels', () => {
  const a4 = { ...settings.barcode, a4: true, width: 60, height: 90, marginRight: 0, marginBottom: 0 }
  const labels = Array.from({ length: 8 }, (_, index): Label => ({ barcode: String(index) }))
  const sheets = labelSheets(labels, a4 as BarcodeSettings, 2)
  // A sheet has six places here. Two are already used and stay undefined, four labels fill the
  // rest, and the other four start a second sheet, which is not padded to six.
  expect(sheets.map((sheet) => sheet.map((label) => label?.barcode))).toEqual([
    [undefined, undefined, '0', '1', '2', '3'],
    ['4', '5', '6', '7'],
  ])
})
