/*
 * Opens the print templates in a browser under print media and measures in millimetres what would
 * land on the paper. Each test builds its records, hands them to a template through the address
 * and reads the boxes of the drawn elements. No shop server takes part; the served client and the
 * browser are enough. The measures cover the width of barcode bars, the side margins of a bill on
 * a roll and the right edge of a purchase on a sheet.
 */
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { sampleSale } from '@/printing/sampleSale'
import { openBrowser, serveClientElsewhere } from './till'

let browser: Browser
let client: Awaited<ReturnType<typeof serveClientElsewhere>>
beforeAll(async () => {
  ;[browser, client] = await Promise.all([openBrowser(), serveClientElsewhere()])
})
afterAll(() => Promise.all([browser.close(), client.close()]))

/**
 * CSS pixels in a millimetre: 96 to the inch of 25.4 mm, about 3.78. A roll of 48 mm becomes a
 * viewport of 181 pixels.
 */
const millimetre = 96 / 25.4

async function printed(template: string, records: object, width: number) {
  const page = await browser.newPage({ viewport: { width: Math.round(width * millimetre), height: 600 } })
  await page.emulateMedia({ media: 'print' })
  // Each top-level key of the records becomes one parameter with its value as JSON. They stand
  // behind the #, so the browser does not send them to the server.
  const query = new URLSearchParams(
    Object.entries(records).map(([name, record]) => [name, JSON.stringify(record)]),
  )
  await page.goto(`${client.url}resourcesTemplates/${template}.html#${query}`)
  return page
}

it.each([
  [46, '0004200000000', 2],
  [46, '0004200', 4],
  [22, '0004200', 2],
  [22, '0004200000000', undefined],
])('prints on a label of %i mm the code %s with bars of %s dots', async (width, barcode, dots) => {
  const label = [{ data: [{ key: 'barcodeImage' }] }]
  // The design holds nothing but the barcode, so the search for an svg below finds a single one.
  // The viewport stays at 60 mm while the label's own width comes from these settings.
  const barcodeSettings = { ...defaultSettings().barcode, width, designs: label, currentDesign: 0 }
  const page = await printed('barcode_elements', { params: { item: [{ barcode }], barcodeSettings } }, 60)
  const bars = page.locator('svg')
  // A row without dots expects a refusal in words instead of bars.
  if (!dots) return expect(await page.getByText('This code does not fit').isVisible()).toBe(true)
  // Drawn width over viewBox width gives the CSS pixels of one unit of the drawing.
  const module = await bars.evaluate(
    (svg: SVGSVGElement) => svg.getBoundingClientRect().width / svg.viewBox.baseVal.width,
  )
  // Turns pixels into dots of a printer with 203 to the inch. A unit of 0.9458 pixels gives 0.9458
  // / 96 * 203 = 2 dots; a fraction of a dot would fail.
  expect((module / 96) * 203).toBeCloseTo(dots, 2)
})

/** Its taxes do not stand side by side on a roll. */
const dearSale = {
  ...sampleSale,
  discounted_subtotal: 114_061.67,
  taxes: { CGST: 15_968.64, SGST: 15_968.64, CESS: 1140.62 },
}

it.each([
  ['the 48 mm that a small roll prints', 48, 1],
  ['a small roll without margins of the printer', 58, 5],
  ['a large roll', 72, 1],
])('keeps a bill clear of the edges of %s', async (_, width, edge) => {
  const mergedConfigurationsData = defaultSettings()
  const page = await printed(
    'invoiceUnified',
    { serverSalesDataClone: { salesData: dearSale }, mergedConfigurationsData },
    width,
  )
  const cells = await page
    .locator('td, th, p, h1')
    .evaluateAll((elements) =>
      elements.map((element) => element.getBoundingClientRect()).map(({ left, right }) => ({ left, right })),
    )
  // Elements that are not drawn have a box of zeros, and their left of 0 would break the check of
  // the margin.
  const shown = cells.filter(({ left, right }) => right > left)
  // Without this an empty page would pass, since Math.min of nothing is Infinity and Math.max is
  // -Infinity.
  expect(shown.length).toBeGreaterThan(20)
  expect(Math.min(...shown.map(({ left }) => left)) / millimetre).toBeGreaterThanOrEqual(edge)
  // The right side gets 0.2 mm of tolerance: with a width of 58 and an edge of 5 the text may
  // reach 53.2 mm.
  expect(Math.max(...shown.map(({ right }) => right)) / millimetre).toBeLessThanOrEqual(width - edge + 0.2)
})

it('keeps the totals of a dear purchase with long batch numbers on a sheet', async () => {
  const figures = { purchasePrice: 12_345.67, discount: 12.5, subTotal: 1_543_209.86, total: 1_728_395.05 }
  const batch = { batchId: 'LONGBATCH-2026-0012A', expiry: '2029-01-31', mrp: 15_000, unit: 'strips' }
  const line = { line: 1, name: 'Pantoprazole 40 mg', quantity: 125, itemTaxList: [], ...batch, ...figures }
  const receiveData = { cart: [line], taxes: { IGST: 185_185.19 }, total: 1_728_395.05, payments: [] }
  const records = { serverReceiveDataClone: { receiveData }, ConfigurationsData: defaultSettings() }
  const page = await printed('purchaseInvoice', records, 210)
  const ends = await page
    .locator('.lines .total, .sums td')
    .evaluateAll((cells) => cells.map((cell) => cell.getBoundingClientRect().right))
  // On a sheet 210 mm wide this leaves more than 3 mm free at the right of the widest row.
  expect(Math.max(...ends) / millimetre).toBeLessThan(207)
})
