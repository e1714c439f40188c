import { isDeepStrictEqual } from 'node:util'
import type { ItemInfo } from '@/documents/item'
import type { Masters, SlabRow } from '@/documents/masters'
import type { PercentEntry } from '@/documents/trade'
import type { Books } from './books'

/** GST is halved between the centre and the state, unless it crosses a border. */
function asOnLine({ name, percent }: PercentEntry, interState: boolean): PercentEntry[] {
  if (name !== 'GST') return [{ name, percent }]
  if (interState) return [{ name: 'IGST', percent }]
  return ['CGST', 'SGST'].map((half) => ({ name: half, percent: percent / 2 }))
}

/** The same taxes on the other side of a border: a stored bill keeps the rates of its day. */
export const dividedAnew = (taxes: PercentEntry[], interState: boolean): PercentEntry[] =>
  taxes.flatMap(({ name, percent }) => {
    if (name === 'SGST') return []
    if (name === 'CGST') return asOnLine({ name: 'GST', percent: percent * 2 }, interState)
    return asOnLine({ name: name === 'IGST' ? 'GST' : name, percent }, interState)
  })

const percentOf = <Type extends 'tax' | 'charge'>(books: Books, type: Type, id: number): PercentEntry => {
  const { name, percent } = books.get<Masters[Type]>(`${type}_${id}`)
  return { name, percent }
}

/**
 * Rows often leave a gap, as between 1000 and 1001: a price in it belongs to the row above. The last row has no end:
 * nothing is sold untaxed because it is dear.
 */
function rowFor(rates: SlabRow[], price: number): SlabRow | undefined {
  const rows = [...rates].sort((one, other) => one.min - other.min)
  return price < (rows[0]?.min ?? 0) ? undefined : (rows.find(({ max }) => price <= max) ?? rows.at(-1))
}

export interface TaxTerms {
  interState?: boolean
  /** A restaurant's tax profile; 0 for none. */
  profileId?: number
}

function taxesOf(books: Books, ids: number[], slabId: number, price: number, { interState }: TaxTerms) {
  const slab = slabId ? books.get<Masters['slab']>(`slab_${slabId}`) : undefined
  const percent = slab && rowFor(slab.rates, price)?.percent
  const taxes = slab
    ? percent
      ? [{ name: slab.taxName, percent }]
      : []
    : ids.map((id) => percentOf(books, 'tax', id))
  return taxes.flatMap((tax) => asOnLine(tax, !!interState))
}

/** What a line is taxed with when it is sold at this price. */
export function salesTaxes(
  books: Books,
  { ItemType, salesTaxes, salesSlab }: ItemInfo,
  price: number,
  terms: TaxTerms = {},
) {
  if (!terms.profileId) {
    return {
      itemTaxList: taxesOf(books, salesTaxes, salesSlab, price, terms),
      chargesList: [],
      chargesTaxList: [],
    }
  }
  const profile = books.get<Masters['profile']>(`profile_${terms.profileId}`)
  const ids = { Prepared: profile.preparedTaxes, Liquor: profile.liquorTaxes }[ItemType as string]
  const itemTaxList = taxesOf(books, ids ?? profile.normalTaxes, profile.slab, price, terms)
  const chargesList = profile.charges.map((id) => percentOf(books, 'charge', id))
  return { itemTaxList, chargesList, chargesTaxList: chargesList.length ? itemTaxList : [] }
}

export const purchaseTaxes = (books: Books, info: ItemInfo, price: number, terms: TaxTerms = {}) =>
  taxesOf(books, info.purchaseTaxes, info.purchaseSlab, price, terms)

/**
 * Whether another price lies in another row of a slab. Nothing else gives a line other taxes: those of a stored bill are
 * the ones of its day, whatever the shop has set since.
 */
export const isTaxedOtherwise = <Taxes>(
  taxesAt: (price: number) => Taxes,
  old: number,
  price: number,
): boolean => !isDeepStrictEqual(taxesAt(old), taxesAt(price))

/** The masters that the functions above read for these items. */
export function taxMasters(infos: ItemInfo[]): string[] {
  return infos.flatMap((info) => [
    ...[...info.salesTaxes, ...info.purchaseTaxes].map((id) => `tax_${id}`),
    ...[info.salesSlab, info.purchaseSlab].filter(Boolean).map((id) => `slab_${id}`),
  ])
}
