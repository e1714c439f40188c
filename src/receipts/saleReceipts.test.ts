/*
 * Runs one sale through the receipt, the invoice, the delivery paper and the shared layout, and
 * compares the rows and texts as they are printed. The settings in `rootState` are renewed before
 * each test; a test changes what it needs there or in the sale, and only then asks for the
 * content.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import type { CartLine, SaleState } from '@/documents/openSale'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { rootState } from '@/state/rootState'
import { receiptCommon, type ReceiptLayout } from './receiptCommon'
import ReceiptStrip from './ReceiptStrip.vue'
import { saleInvoice, saleReceipt, type SaleReceiptHost } from './saleReceipts'

const gst = (percent: number, Amt: number) => ['CGST', 'SGST'].map((name) => ({ name, percent, Amt }))

const line = (more: Partial<CartLine>) =>
  ({
    name: 'Cough syrup',
    unit: 'pcs',
    quantity: 3,
    price: 100,
    total: 300,
    discount: 10,
    ...more,
  }) as CartLine

/**
 * 270 after the discount and 48.60 of tax make 318.60, so a total of 319 leaves 0.40 to round off.
 * The payment is large enough to need a thousands separator, and the negative change is printed
 * differently by receipt and invoice.
 */
const sale: Partial<SaleState> = {
  sale_id: 'POS 12',
  cart: [
    line({
      discounted_price: 30,
      discounted_total: 270,
      serialnumber: 'S1',
      itemTaxList: gst(9, 0),
      taxes: gst(9, 24.3),
    }),
    line({ name: 'Taken back', quantity: 0 }),
  ],
  subtotal: 300,
  discount: 30,
  discounted_subtotal: 270,
  total: 319,
  amount_change: -5,
  taxes: { CGST: 24.3, SGST: 24.3 },
  payments: [{ payment_type: 'Cash', payment_amount: 1318.6 }],
}

let settings: SettingsDocument
/**
 * Inherits from `rootState`, so settings are found through the prototype when they are read, while
 * the sale is the host's own. The copy of the sale is shallow: tests share its cart.
 */
const host = (more: Partial<SaleState> = {}) =>
  Object.assign(Object.create(rootState), {
    serverSalesDataClone: { salesData: { ...sale, ...more } },
  }) as SaleReceiptHost

// Both names get the same object, so a setting changed in a test counts for the shop and for the
// terminal alike.
beforeEach(() => {
  settings = defaultSettings() as SettingsDocument
  Object.assign(rootState, { ConfigurationsData: settings, mergedConfigurationsData: settings })
})

const sumsOf = ({ sums }: ReturnType<typeof saleReceipt>) =>
  sums.map(({ label, value }) => `${label} ${value}`)

// The line keeps its 300 because the 30 comes off among the sums; a line of 270 would take it off
// a second time.
it('lists what was bought, and takes the discount off once', () => {
  const { lines, sums } = saleReceipt(host())
  expect(lines).toMatchObject([
    {
      name: 'Cough syrup',
      figures: ['Rs 100.00', '3 pcs', '10.00 %', 'Rs 300.00'],
      notes: [['CGST 9.00% SGST 9.00%'], ['Serial No: S1']],
    },
  ])
  expect(sums.map(({ label, value }) => [label, value])).toEqual([
    ['Subtotal:', 'Rs 300.00'],
    ['Discount', '-Rs 30.00'],
    ['CGST', '+Rs 24.30'],
    ['SGST', '+Rs 24.30'],
    ['Round off', '+Rs 0.40'],
    ['Sales Total:', 'Rs 319.00'],
    ['Cash:', 'Rs -1,318.60'],
    ['Change Due:', 'Rs 0.00'],
  ])
})

it('follows the settings', () => {
  // With this switch off, the line shows its `discounted_total`, 270, as the last expectation
  // checks.
  settings.discount.showTotalDiscount = '0' as never
  Object.assign(settings.invoiceSettings, {
    showItemName: false,
    showAmountInWord: false,
    showTableNo: false,
  })
  // The sale has no `customer`, so the name in `wcInfo` is taken.
  const receipt = saleReceipt(host({ tableNo: 4, wcInfo: { name: 'Ravi', phone_number: '' } }))
  expect(receipt).toMatchObject({ table: undefined, words: '', lines: [{ name: undefined }] })
  expect(receipt.facts[0]).toContainEqual(['Customer:', 'Ravi'])
  expect(receipt.lines[0]!.figures.at(-1)).toBe('Rs 270.00')
})

it('shows a delivery with the total that it left with', () => {
  settings.paperReceipt.receiptShowTaxes = 'receipt_show_taxes' as never
  // Without a delivery total there are no tax rows among the sums, and the change is printed as it
  // is, even below 0.
  expect(sumsOf(saleInvoice(host()))).toEqual([
    ...['Subtotal: 300.00', 'Sale Discount: -30.00', 'Subtotal 270.00', 'Sales Total: Rs 319.00'],
    ...['Cash -1,318.60', 'Change Due -5.00'],
  ])
  // The 99 replaces the sale's own total, the tax rows come in and the change row goes.
  expect(sumsOf(saleInvoice(host(), 99))).toEqual([
    ...['Subtotal: 300.00', 'Sale Discount: -30.00', 'Subtotal 270.00', 'CGST: 24.30', 'SGST: 24.30'],
    ...['Sales Total: Rs 99.00', 'Cash -1,318.60'],
  ])
})

it('takes no markup but the line breaks of the shop', () => {
  settings.returnPolicy.policyMessage = 'No <b>returns</b>**& no change'
  const content = saleReceipt(host({ customer: '<img src=x>' }))
  const page = mount(ReceiptStrip, { props: { content } })
  expect(page.find('img, .policy b').exists()).toBe(false)
  expect(page.find('.policy').html()).toContain('No &lt;b&gt;returns&lt;/b&gt;<br>&amp; no change')
})

it('lays a receipt out anew each time', () => {
  const scope = host() as SaleReceiptHost & ReceiptLayout
  // Writes the layout onto the host itself. Two of the 8 columns belong to CGST and SGST, so the
  // sale without taxes further down has 6.
  receiptCommon.receiptCommonFunc(scope)
  expect(scope).toMatchObject({
    fuelReceipt: false,
    tdCount: 8,
    amountInWords: 'Three Hundred Nineteen ',
    midTrStyle: { 'border-bottom': 'solid 1px gray' },
  })
  // Reads the sale when it is called, and stores the sum there as `totalTax`.
  expect(scope.getTotalTax()).toBe(48.6)
  rootState.appType = 'petrolbunk'
  scope.serverSalesDataClone.salesData = { total: 5 }
  receiptCommon.receiptCommonFunc(scope)
  expect(scope).toMatchObject({ fuelReceipt: true, tdCount: 6, amountInWords: 'Three Hundred Nineteen ' })
})
