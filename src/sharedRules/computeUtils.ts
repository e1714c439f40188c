import { byNames } from './named'

export type Decimal = number | string

/** A tax or a charge of a line. One that names an item is left out of every sum. */
export interface PercentInput {
  name: string
  percent: Decimal
  item_id?: Decimal
}

/** What the figures of a sold or returned line come from, as it stands in a sale document. */
export interface SaleLineInput {
  item_id: Decimal
  quantity_purchased: Decimal
  sellingPrice: Decimal
  bSPTaxInclusive?: boolean
  /** Unit cost without tax. */
  purchasePrice: Decimal
  discount_percent?: Decimal | null
  /** The line's share of the discount on the whole bill. */
  gDiscountPercent?: Decimal | null
  itemTaxList?: PercentInput[]
  chargesList?: PercentInput[]
  chargesTaxList?: PercentInput[]
}

export interface PurchaseLineInput {
  item_id: Decimal
  quantity_purchased: Decimal
  purchasePrice: Decimal
  bPPTaxInclusive?: boolean
  discount?: Decimal | null
  itemTaxList?: PercentInput[]
  /** Written by the computation: the line's `discount`. */
  discount_percent?: Decimal
}

export interface PurchaseDiscountInput {
  method?: string
  percent?: number
}

export type TaxAmounts = Record<string, number>

/** One document's figures by GST rate ("18"), with amounts under keys such as "CGST-9". Filled line by line. */
export type RateTable = Record<string, { subTotal: number; total: number; taxes: TaxAmounts }>

const decimal = (value: Decimal) => (typeof value === 'number' ? value : parseFloat(value))
const decimalOrZero = (value: Decimal | null | undefined) => (value ? decimal(value) : 0)
/** Old documents may hold something else than a list. */
export const countedEntries = (entries?: PercentInput[]) =>
  Array.isArray(entries) ? entries.filter((entry) => !entry.item_id) : []

const getTotalPercent = (entries?: PercentInput[]) =>
  countedEntries(entries).reduce((sum, { percent }) => sum + decimal(percent), 0)

const computepxax0dot01 = (percent: number, amount: number) => percent * amount * 0.01

const calculatePriceExcludingTax = (price: number, taxPercent: number) => price / (1 + taxPercent * 0.01)

const getPriceTaxEx = (price: number, bTaxInclusive: boolean | undefined, taxPercent: number) =>
  bTaxInclusive ? calculatePriceExcludingTax(price, taxPercent) : price

function computeTaxAmounts(entries: PercentInput[] | undefined, base: number): TaxAmounts {
  const amounts: TaxAmounts = Object.assign(byNames<number>(), { CGST: 0, SGST: 0, IGST: 0, CESS: 0 })
  for (const { name, percent } of countedEntries(entries)) {
    amounts[name] = computepxax0dot01(decimal(percent), base)
  }
  return amounts
}

/** Half of a local GST rate is CGST and half SGST; an interstate one is all IGST. Other taxes set no rate. */
const ratesPerEntry: Record<string, number> = { CGST: 2, SGST: 2, IGST: 1 }

function computeTaxAmountsByPercentFilter(
  { subTotal, total }: { subTotal: number; total: number },
  entries: PercentInput[] | undefined,
  base: number,
  calculations: RateTable | undefined,
): void {
  const taxes = countedEntries(entries)
  const gst = taxes.find(({ name, percent }) => Object.hasOwn(ratesPerEntry, name) && decimal(percent))
  if (!calculations || !gst) return
  const rate = String(decimal(gst.percent) * ratesPerEntry[gst.name]!)
  const row = (calculations[rate] ??= { subTotal: 0, total: 0, taxes: {} })
  row.subTotal += subTotal
  row.total += total
  // Two entries of one name and percent are one tax.
  const amounts = new Map(
    taxes.map(({ name, percent }) => [`${name}-${percent}`, computepxax0dot01(decimal(percent), base)]),
  )
  for (const [key, amount] of amounts) row.taxes[key] = (row.taxes[key] ?? 0) + amount
}

/** The figures of one sold line. Factor 0 leaves out its share of the discount on the whole bill. */
function computeItem(line: SaleLineInput, iAddGlobalDiscount = 1, calculations?: RateTable) {
  const quantity = decimal(line.quantity_purchased)
  const sellingPrice = decimal(line.sellingPrice)
  const totalTaxPercent = getTotalPercent(line.itemTaxList)
  const price = getPriceTaxEx(sellingPrice, line.bSPTaxInclusive, totalTaxPercent)
  const discountPercent =
    decimalOrZero(line.discount_percent) + decimalOrZero(line.gDiscountPercent) * iAddGlobalDiscount
  const cost = decimal(line.purchasePrice) * quantity

  const priceWithoutDiscount = quantity * price
  const discountAmt = computepxax0dot01(priceWithoutDiscount, discountPercent)
  const totalWithoutCharges = priceWithoutDiscount - discountAmt
  const chargesAmt = computepxax0dot01(getTotalPercent(line.chargesList), totalWithoutCharges)
  const subTotal = totalWithoutCharges + chargesAmt
  const tax =
    computepxax0dot01(totalTaxPercent, totalWithoutCharges) +
    computepxax0dot01(getTotalPercent(line.chargesTaxList), chargesAmt)
  const total = subTotal + tax
  computeTaxAmountsByPercentFilter({ subTotal, total }, line.itemTaxList, totalWithoutCharges, calculations)
  return {
    quantity,
    itemId: line.item_id,
    sellingPrice,
    discountPercent,
    cost,
    priceWithoutDiscount,
    discountAmt,
    totalWithoutCharges,
    taxes: computeTaxAmounts(line.itemTaxList, totalWithoutCharges),
    chargesAmt,
    subTotal,
    tax,
    totalTaxPercent,
    total,
    profit: subTotal - cost,
  }
}

/** The amounts of a purchase line after the discount on the whole purchase. */
function withPurchaseDiscount(
  priceWithoutDiscount: number,
  discountPercent: number,
  taxPercent: number,
  { method, percent = 0 }: PurchaseDiscountInput,
) {
  const withTax = (subTotal: number) => {
    const tax = computepxax0dot01(taxPercent, subTotal)
    return { subTotal, tax, total: subTotal + tax }
  }
  const plain = withTax(priceWithoutDiscount - computepxax0dot01(priceWithoutDiscount, discountPercent))
  if (method === 'onTaxable') {
    return withTax(priceWithoutDiscount * (1 - (percent + discountPercent) * 0.01))
  }
  if (method === 'onTotal') {
    const total = plain.total * (1 - percent * 0.01)
    return { ...withTax(calculatePriceExcludingTax(total, taxPercent)), total }
  }
  return plain
}

function computePurItem(
  line: PurchaseLineInput,
  globalDiscountInfo?: PurchaseDiscountInput | null,
  calculations?: RateTable,
) {
  const quantity = decimal(line.quantity_purchased)
  const purchasePrice = decimal(line.purchasePrice)
  const totalTaxPercent = getTotalPercent(line.itemTaxList)
  const discount = line.discount || 0
  const discountPercent = decimalOrZero(discount)
  line.discount_percent = discount

  const priceWithoutDiscount = quantity * getPriceTaxEx(purchasePrice, line.bPPTaxInclusive, totalTaxPercent)
  const amounts = withPurchaseDiscount(
    priceWithoutDiscount,
    discountPercent,
    totalTaxPercent,
    globalDiscountInfo || {},
  )
  computeTaxAmountsByPercentFilter(amounts, line.itemTaxList, amounts.subTotal, calculations)
  return {
    quantity,
    itemId: line.item_id,
    purchasePrice,
    discount,
    discountPercent,
    priceWithoutDiscount,
    // The line's own discount, whatever the whole purchase takes off besides.
    discountAmt: computepxax0dot01(priceWithoutDiscount, discountPercent),
    taxes: computeTaxAmounts(line.itemTaxList, amounts.subTotal),
    totalTaxPercent,
    ...amounts,
  }
}

export type SaleLineFigures = ReturnType<typeof computeItem>
export type PurchaseLineFigures = ReturnType<typeof computePurItem>

/**
 * The arithmetic of sale and purchase lines, shared with the practice server. Nothing is rounded inside a line:
 * screens and reports add up these figures and round once.
 */
export const computeUtils = {
  add: (a: number, b: number) => a + b,
  /** For callers to come: the counterpart of `add`. */
  subtract: (a: number, b: number) => a - b,
  computepxax0dot01,
  calculatePriceExcludingTax,
  getPriceTaxEx,
  computeItem,
  computePurItem,
}
