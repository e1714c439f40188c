/*
 * Pins the figures of computeItem and computePurItem to amounts that can be worked out by hand,
 * along with what the two leave behind: rows in a rate table and a field on the purchase line.
 */
import { expect, it } from 'vitest'
import { computeUtils, type PurchaseLineInput, type RateTable, type SaleLineInput } from './computeUtils'

const { computeItem, computePurItem } = computeUtils
const localGst = (percent: number) => [
  { name: 'CGST', percent: percent / 2 },
  { name: 'SGST', percent: percent / 2 },
]

const lineWithAllParts: SaleLineInput = {
  item_id: 1,
  quantity_purchased: '2',
  sellingPrice: 118,
  bSPTaxInclusive: true,
  purchasePrice: 80,
  discount_percent: 10,
  gDiscountPercent: 5,
  itemTaxList: localGst(18),
  chargesList: [{ name: 'Service', percent: 2 }],
  chargesTaxList: [{ name: 'GST', percent: 18 }],
}

it('prices a sold line with discounts, taxes and charges', () => {
  const calculations: RateTable = {}
  // 118 with 18% tax inside is 100 without, so two cost 200; 15% off leaves 170. The 2% charge
  // adds 3.4, and tax is 30.6 on the goods plus 0.612 on the charge.
  expect(computeItem(lineWithAllParts, 1, calculations)).toEqual({
    quantity: 2,
    itemId: 1,
    sellingPrice: 118,
    discountPercent: 15,
    cost: 160,
    priceWithoutDiscount: 200,
    discountAmt: 30,
    totalWithoutCharges: 170,
    taxes: { CGST: 15.3, SGST: 15.3, IGST: 0, CESS: 0 },
    chargesAmt: 3.4,
    subTotal: 173.4,
    tax: 31.212,
    totalTaxPercent: 18,
    total: 204.612,
    profit: 13.400000000000006,
  })
  // The tax amounts are those on the goods, 9% of 170 each; tax on the charge is in the total
  // only.
  expect(calculations).toEqual({
    18: { subTotal: 173.4, total: 204.612, taxes: { 'CGST-9': 15.3, 'SGST-9': 15.3 } },
  })
  // Factor 0 drops the 5% share of the bill discount, leaving 10% of 200.
  expect(computeItem(lineWithAllParts, 0).discountAmt).toBe(20)
})

it('adds a line to the row of its GST rate once, and a line without GST to none', () => {
  const calculations: RateTable = {}
  const line = { item_id: 1, quantity_purchased: 1, sellingPrice: 100, purchasePrice: 0 }
  const cess = { name: 'CESS', percent: 12 }
  computeItem({ ...line, itemTaxList: [{ name: 'IGST', percent: 18 }, cess] }, 1, calculations)
  computeItem({ ...line, itemTaxList: [cess] }, 1, calculations)
  computeItem(line, 1, calculations)
  // Only the first line counts: 100 plus 18 and 12. CESS rides along in the row but cannot open
  // one.
  expect(calculations).toEqual({ 18: { subTotal: 100, total: 130, taxes: { 'IGST-18': 18, 'CESS-12': 12 } } })
})

// The line alone comes to 200 less 10%, so 180. "onTaxable" adds the percents, 15% off 200;
// "onTotal" takes 5% off 201.6 and works back to 171 before tax.
it.each([
  [undefined, { subTotal: 180, tax: 21.6, total: 201.6 }],
  [
    { method: 'onTaxable', percent: 5 },
    { subTotal: 170, tax: 20.4, total: 190.4 },
  ],
  [
    { method: 'onTotal', percent: 5 },
    { subTotal: 171, tax: 20.52, total: 191.52 },
  ],
])('prices a purchase line with %o off the whole purchase', (discount, expected) => {
  const line: PurchaseLineInput = {
    item_id: 1,
    quantity_purchased: 2,
    purchasePrice: 100,
    discount: 10,
    itemTaxList: [{ name: 'IGST', percent: 12 }],
  }
  const figures = computePurItem(line, discount)
  for (const [field, value] of Object.entries(expected))
    expect(figures).toHaveProperty(field, expect.closeTo(value, 9))
  expect(figures.discountAmt).toBe(20)
  // The computation writes this into the line it is given, so each case makes its own line.
  expect(line.discount_percent).toBe(10)
})
