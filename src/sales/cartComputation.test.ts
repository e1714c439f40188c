/*
 * Checks with worked numbers, at 18 percent tax, both the totals returned for sale and purchase
 * lines and the figures that pricing leaves on each line.
 */
import { expect, it } from 'vitest'
import { computeCart, computePurchaseCart } from './cartComputation'

const taxes = [
  { name: 'CGST', percent: 9 },
  { name: 'SGST', percent: 9 },
]
/**
 * Builds a new line on each call, since pricing writes its results onto the line it is given.
 */
const sold = () => ({
  item_id: 1,
  quantity_purchased: 2,
  sellingPrice: 118,
  bSPTaxInclusive: true,
  purchasePrice: 80,
  discount_percent: 10,
  gDiscountPercent: 5,
  itemTaxList: taxes,
  chargesList: [{ name: 'Service', percent: 2 }],
  chargesTaxList: [{ name: 'GST', percent: 18 }],
})

it.each([
  ['none', 204.61],
  ['round', 205],
  ['upward', 205],
  ['downward', 204],
])('rounds the total of a sale once, %s', (method, total) => {
  const line = sold()
  const totals = computeCart([line], method)
  // 118 with tax inside is 100 without it, so two make 200; 15 percent off leaves 170, and the 2
  // percent charge brings 173.4.
  expect(totals).toMatchObject({ total, subTotal: 173.4, tax: 31.21, cost: 160, profit: 13.4, totalItems: 2 })
  expect(line).toHaveProperty('computations.total', expect.closeTo(204.612, 9))
})

it('tells what the discount on the whole bill took off, by pricing without it', () => {
  const line = { ...sold(), chargesList: [], chargesTaxList: [] }
  expect(computeCart([line], 'none', 0).total).toBe(212.4)
  expect(computeCart([line], 'none').total).toBe(200.6)
})

it('prices a purchase, which has neither cost nor profit', () => {
  const line = { item_id: 1, quantity_purchased: 2, purchasePrice: 100, discount: 10, itemTaxList: taxes }
  const discount = { method: 'onTaxable', percent: 5 }
  // Both discounts count from 200: 20 and 10 come off and leave 170, while discountAmt holds the
  // line's own 20.
  expect(computePurchaseCart([line], 'none', discount)).toMatchObject({
    total: 200.6,
    subTotal: 170,
    discountAmt: 20,
    cost: 0,
    profit: 0,
    chargesAmt: 0,
    totalItems: 2,
  })
  expect(line).toMatchObject({ discount_percent: 10, globalDiscountInfo: discount })
})
