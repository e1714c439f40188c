import type { Rate } from '@/documents/masters'

/** A slab carries GST by price range, so an item has either a slab or the tax of that name. */
const isGst = ({ name }: Rate): boolean => name === 'GST'

/** Why a tax cannot join those that an item has. */
export function taxRefusal(tax: Rate, taxes: readonly Rate[], salesSlab?: number): string | undefined {
  if (taxes.some(({ name }) => name === tax.name)) return `${tax.name} is already added. `
  return isGst(tax) && salesSlab ? `Remove slab before adding tax ${tax.name}` : undefined
}

/** Why an item cannot have a slab. */
export function slabRefusal(
  purchaseTaxes: readonly Rate[],
  salesTaxes: readonly Rate[],
  includesTax: boolean,
): string | undefined {
  if (includesTax) return 'Failed to add slab, Please Remove inclusive taxs and try again!'
  if (purchaseTaxes.some(isGst))
    return 'GST already added for purchase tax, Please remove from purchase tax and try again!'
  if (salesTaxes.some(isGst))
    return 'GST already added for sales tax, Please remove from sales tax and try again!'
  return undefined
}
