/*
 * Adds a shirt stocked by size and colour and a phone stocked by single units, each with its
 * opening stock. For both, a number is drawn first, the item is added under it, and the batches
 * then refer to that same number. All batches share one opening entry with the given time and
 * user.
 */
import type { Books, Seller } from '../books/books'
import { addBatch, addItem } from '../books/stock'
import { taxIds } from './masters'

/**
 * These keys are the value numbers that go into stock keys and attributeInfo, so changing one
 * moves stock to another variant.
 */
const sizes = { 1: 'S', 2: 'M', 3: 'L' }
const colours = { 1: 'Red', 3: 'Green' }

/** Goods whose stock is kept by variant, and by serial and IMEI numbers. */
export function addTrackedGoods(
  books: Books,
  nextNumber: (type: string) => number,
  user: Seller,
  time: number,
): void {
  const opening = { time, user, comment: 'Opening stock' }
  const shirt = nextNumber('item')
  addItem(books, shirt, {
    name: 'Cotton T-shirt',
    hsn: '6109',
    categoryId: 10,
    category: 'Clothing',
    purchasePrice: 260,
    sellingPrice: 399,
    mrp: 449,
    bSPTaxInclusive: true,
    purchaseTaxes: taxIds[12],
    salesTaxes: taxIds[12],
    hasVariants: true,
    attributes: [1, 2],
  })
  for (const [size, sizeName] of Object.entries(sizes)) {
    for (const [colour, colourName] of Object.entries(colours)) {
      // Object.entries gives keys as strings, which suits stockKey, but attributeInfo holds
      // numbers. L/Red becomes 1_3_2_1 with { 1: 3, 2: 1 }.
      const variant = {
        stockKey: `1_${size}_2_${colour}`,
        attributeInfo: { 1: Number(size), 2: Number(colour) },
        skuName: `${sizeName}/${colourName}`,
      }
      addBatch(books, shirt, { ...variant, quantity: 12 }, opening)
    }
  }

  const phone = nextNumber('item')
  addItem(books, phone, {
    name: 'Feature phone',
    hsn: '8517',
    categoryId: 8,
    category: 'Electrical',
    purchasePrice: 1150,
    sellingPrice: 1499,
    mrp: 1699,
    bSPTaxInclusive: true,
    purchaseTaxes: taxIds[18],
    salesTaxes: taxIds[18],
    is_serialized: true,
    imeiCount: 2,
    isWarranty: true,
    warranty: 12,
    warrantyTerms: 'months',
  })
  const uniqueDetails = [1, 2, 3, 4, 5].map((number) => ({
    serialnumber: `FP-${1000 + number}`,
    imeiNumbers: [`35693803564${1000 + number * 2}`, `35693803564${1001 + number * 2}`],
  }))
  // The quantity is counted from the list, so it cannot differ from the number of serials.
  addBatch(books, phone, { quantity: uniqueDetails.length, uniqueDetails }, opening)
}
