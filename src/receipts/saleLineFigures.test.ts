/*
 * Checks that a line loses its own discount and its share of the one on the bill, and that its
 * price is rightly taken as with or without tax.
 */
import { expect, it } from 'vitest'
import type { PrintedSale, PrintedSaleLine } from './records'
import { saleLineFigures } from './saleLineFigures'

/**
 * Two taxes of `percent` each, so a line made with 9 is taxed at 18 %.
 */
const gst = (percent: number, Amt: number) => ['CGST', 'SGST'].map((name) => ({ name, percent, Amt }))

const billDiscount = (percent: number) => ({ globalDiscountInfo: { percent, amt: 0 } }) as PrintedSale

// With `onTotal` the bill's 10 % counts on the 90 % that the line's own discount leaves: 19 % off
// 300 is 243. With the other method both percents are added: 20 % off is 240.
it.each([
  // What each line comes to follows from the bill: 243 + 180 taxable, 488.34 to pay.
  [
    'a price without tax',
    { price: 100, total: 300, discount: 10, taxes: gst(9, 21.87) },
    'onTotal',
    243,
    286.74,
  ],
  ['a price with tax', { price: 112, total: 224, discount: 0, taxes: gst(6, 10.8) }, 'onTotal', 180, 201.6],
  [
    'a discount on the taxable amount',
    { price: 100, total: 300, discount: 10, taxes: gst(9, 21.6) },
    'other',
    240,
    283.2,
  ],
  ['no tax', { price: 50, total: 100, discount: 0, taxes: [] }, 'onTotal', 90, 90],
])('takes the discount on the bill off a line with %s', (_, line, method, taxable, total) => {
  const figures = saleLineFigures(line as unknown as PrintedSaleLine, billDiscount(10), method)
  expect(figures.taxable).toBeCloseTo(taxable)
  expect(figures.total).toBeCloseTo(total)
})

// Tax on 4 at 5 % is exactly the 0.2 given, so the amounts alone would speak for a price without
// tax. The first row shows that the flag goes before them.
it.each([
  [true, 4],
  [false, 4.2],
])('believes a line that says whether its price includes tax: %s', (bSPTaxInclusive, total) => {
  // Rounded, the taxes are the same either way.
  const line = { price: 2, total: 4, discount: 0, taxes: gst(2.5, 0.1), bSPTaxInclusive } as PrintedSaleLine
  expect(saleLineFigures(line, billDiscount(0), 'onTotal').total).toBeCloseTo(total)
})
