/*
 * Puts the lists that goods refer to into the books: units, categories, racks, manufacturers,
 * taxes and the like. Ids come from positions, counted from 1, and the simulation works out the
 * same ids from the same catalogue order. It therefore has to run before a Simulation is made.
 */
import type { Books } from '../books/books'
import type { Catalogue } from './catalogues/catalogue'

const named = (type: string, names: string[]) =>
  names.map((name, index) => ({ _id: `${type}_${index + 1}`, id: index + 1, name }))

/** The ids of the GST rates among the tax masters. */
export const taxIds: Record<number, number[]> = { 0: [], 12: [1], 18: [2], 5: [3] }

export function addMasters(books: Books, { categories, manufacturers, racks }: Catalogue): void {
  // The set keeps 'pcs' first, as unit_1, and drops repeats: categories with kg, no unit and kg
  // give pcs 1 and kg 2.
  const units = new Set(['pcs', ...categories.flatMap(({ unit }) => unit ?? [])])
  // The tax order 12, 18, 5 has to agree with taxIds. The profile's taxes [2] thus mean 18
  // percent.
  books.add(
    ...named('unit', [...units]),
    ...categories.map(({ name, description = '' }, index) => ({
      _id: `category_${index + 1}`,
      id: index + 1,
      name,
      description,
    })),
    ...named('rack', racks),
    ...named('manufacturer', manufacturers),
    { _id: 'subCategory_1', id: 1, name: 'Pain relief' },
    ...[12, 18, 5].map((percent, index) => ({
      _id: `tax_${index + 1}`,
      id: index + 1,
      name: 'GST',
      percent,
    })),
    { _id: 'discount_1', id: 1, name: 'Festival', discount: 10 },
    { _id: 'charge_1', id: 1, name: 'Service', percent: 2 },
    {
      _id: 'slab_1',
      id: 1,
      name: 'Garments',
      taxName: 'GST',
      rates: [
        { min: 0, max: 1000, percent: 5 },
        { min: 1001, max: 100000, percent: 12 },
      ],
    },
    {
      _id: 'profile_1',
      id: 1,
      name: 'Dine in',
      description: '',
      slab: 0,
      normalTaxes: [2],
      preparedTaxes: [2],
      liquorTaxes: [],
      charges: [1],
    },
    {
      _id: 'variant_1',
      id: 1,
      name: 'Size',
      values: { 1: { name: 'S' }, 2: { name: 'M' }, 3: { name: 'L' } },
    },
    {
      _id: 'variant_2',
      id: 2,
      name: 'Colour',
      values: { 1: { name: 'Red' }, 2: { name: 'Blue', deleted: 1 }, 3: { name: 'Green' } },
    },
  )
}
