/*
 * Checks on random bills that the printed figures add up exactly. Each bill is built with the
 * server's own cart functions, then passed through summaryRows, invoiceLines and taxBreakUp, and
 * the sums are compared with the totals the server gave. The cases share one random generator, so
 * adding or reordering draws changes the bills that follow.
 */
import { expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { PrintedSale, TemplateSettings } from '@/receipts/records'
import { taxBreakUp } from '@/receipts/saleLineFigures'
import { money } from '@/sharedRules/roundOff'
import { shareSpotDiscount, spotPercentOf } from '../../server/books/sales'
import { newSale, type OpenLine } from '../../server/carts/openSale'
import { currentTerms, saleState } from '../../server/carts/saleState'
import { pick, randomFrom, whole } from '../../server/seed/random'
import { invoiceLines, summaryRows } from './saleInvoice'

const settings = defaultSettings() as SettingsDocument
const random = randomFrom(30)

/** A bill of a few lines as the server tells it, with a discount given as an amount. */
function randomBill(servicePercent: number, discountMethod: string): PrintedSale {
  const lines = Array.from({ length: whole(random, 1, 6) }, (_, place) => {
    const rate = pick(random, [0, 5, 12, 18])
    // Half the rate goes to each tax: 18 becomes CGST 9 and SGST 9, while a rate of 0 leaves the
    // list empty.
    const itemTaxList = rate ? ['CGST', 'SGST'].map((name) => ({ name, percent: rate / 2 })) : []
    const chargesList = servicePercent ? [{ name: 'Service', percent: servicePercent }] : []
    return {
      line: place + 1,
      name: 'Cola',
      quantity_purchased: whole(random, 1, 9),
      purchasePrice: 1,
      sellingPrice: whole(random, 100, 99_999) / 100,
      bSPTaxInclusive: random() < 0.5,
      itemTaxList,
      chargesList,
      chargesTaxList: chargesList.length ? itemTaxList : [],
      discount_percent: pick(random, [0, 0, 5, 100]),
      gDiscountPercent: 0,
    } as unknown as OpenLine
  })
  const spotAmount = whole(random, 0, 99) / 100
  const spotDiscount = spotPercentOf(spotAmount, lines, discountMethod)
  // Must run before saleState, because it puts the discount into the lines from which the totals
  // are then worked out.
  shareSpotDiscount(lines, spotDiscount, discountMethod)
  const sale = { ...newSale({ name: '', displayName: '' }), lines, spotDiscount, spotAmount }
  return saleState(sale, { ...currentTerms('restaurant', settings), discountMethod })
}

it.each([
  [0, 'onTotal'],
  [0, 'onTaxable'],
  [7.5, 'onTotal'],
])('prints sums that agree with each other: service charge %f, discount %s', (percent, discountMethod) => {
  const salesConfig = { ...settings.salesConfig, discountMethod }
  const layout = { ...settings, salesConfig } as TemplateSettings
  for (let bill = 0; bill < 300; bill++) {
    const sale = randomBill(percent, discountMethod)
    // Without payments, no payment row gets among the figures to be added up.
    const rows = summaryRows({ ...sale, payments: [] }, layout)
    // Strips the currency and separators but keeps the sign and the point: "Rs 543.00" becomes 543
    // and "-30.00" becomes -30.
    const figures = rows.map(({ label, value }) => [label, Number(value.replace(/[^\d.-]/g, ''))] as const)
    const sumOf = (list: readonly (readonly [string, number])[]) =>
      money(list.reduce((sum, [, amount]) => sum + amount, 0))
    // Lines may be discounted by 100 percent, and a bill of nothing else has no charge to show.
    expect(rows.some(({ label }) => label === 'Charges')).toBe(percent > 0 && sale.total > 1)
    // The taxable amount is a sum of the rows above it, where there are any.
    const isSum = (label: string, place: number) =>
      label === 'Total' || (label === 'Taxable amount' && place > 0)
    // Sums are left out because they repeat other rows. In 500 - 30 + 36.30 + 36.30 = 542.60, a
    // taxable amount of 470 would count twice. As the first row it is the starting figure and
    // stays in.
    expect(sumOf(figures.filter(([label], place) => !isSum(label, place)))).toBe(sale.total)

    const rates = taxBreakUp(invoiceLines(sale, layout), sale)
    expect(sumOf(rates.map(({ taxable }) => ['', taxable]))).toBe(sale.discounted_subtotal)
    for (const [name, amount] of Object.entries(sale.taxes))
      expect(sumOf(rates.map(({ taxes }) => ['', taxes[name]!]))).toBe(amount)
  }
})
