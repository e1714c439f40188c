/*
 * Maps an app type to a function that puts goods or documents of that kind into a new shop's
 * books. Retail draws item numbers from nextNumber and goes through addItem and addBatch, while
 * restaurant and lodging add finished documents with fixed ids and need only the books. The record
 * is partial, so a caller must allow for an app type without an entry.
 */
import type { AppType } from '../appTypes'
import type { Books, Seller } from '../books/books'
import { addBatch, addItem } from '../books/stock'
import { taxIds } from './masters'

type NextNumber = (type: string) => number

/** What only one kind of shop has. */
export const specials: Partial<
  Record<AppType, (books: Books, nextNumber: NextNumber, user: Seller, time: number) => void>
> = {
  retail(books, nextNumber, user, time) {
    const opening = { time, user, comment: 'Opening stock' }
    // Spread first into both items, so a later field wins: the phone replaces this hsn with its
    // own and keeps the tax fields.
    const info = { bSPTaxInclusive: true, purchaseTaxes: taxIds[12], salesTaxes: taxIds[12], hsn: '6109' }

    const shirt = nextNumber('item')
    addItem(books, shirt, {
      ...info,
      name: 'Cotton T-shirt',
      categoryId: 6,
      category: 'Household',
      purchasePrice: 260,
      sellingPrice: 399,
      mrp: 449,
      hasVariants: true,
      attributes: [1, 2],
    })
    for (const [size, sizeName] of [
      [1, 'S'],
      [2, 'M'],
      [3, 'L'],
    ] as const) {
      for (const [colour, colourName] of [
        [1, 'Red'],
        [3, 'Green'],
      ] as const) {
        // The key lists attribute and value in pairs and must agree with attributeInfo: M/Green is
        // 1_2_2_3 and { 1: 2, 2: 3 }.
        const variant = {
          stockKey: `1_${size}_2_${colour}`,
          attributeInfo: { 1: size, 2: colour },
          skuName: `${sizeName}/${colourName}`,
        }
        addBatch(books, shirt, { ...variant, quantity: 12 }, opening)
      }
    }

    const phone = nextNumber('item')
    addItem(books, phone, {
      ...info,
      name: 'Feature phone',
      hsn: '8517',
      categoryId: 8,
      category: 'Electrical',
      purchasePrice: 1150,
      sellingPrice: 1499,
      mrp: 1699,
      is_serialized: true,
      imeiCount: 2,
      isWarranty: true,
      warranty: 12,
      warrantyTerms: 'months',
    })
    // Two IMEIs per unit, as imeiCount says. Doubling the number keeps the pairs apart: unit 1
    // ends in 1002 and 1003, unit 2 in 1004 and 1005.
    const units = [1, 2, 3, 4, 5].map((number) => ({
      serialnumber: `FP-${1000 + number}`,
      imeiNumbers: [`35693803564${1000 + number * 2}`, `35693803564${1001 + number * 2}`],
    }))
    addBatch(books, phone, { quantity: units.length, uniqueDetails: units }, opening)
  },

  restaurant(books) {
    for (let table_no = 1; table_no <= 12; table_no++) {
      // Tables 1 to 4 are Window, 5 to 9 Hall and 10 to 12 Garden.
      const desc = table_no <= 4 ? 'Window' : table_no <= 9 ? 'Hall' : 'Garden'
      books.add({ _id: `table_${table_no}`, table_no, desc, orders: [] })
    }
  },

  lodging(books) {
    const rooms = [101, 102, 103, 104, 201, 202, 203, 204].map((room) => ({
      _id: `room_${room}`,
      id: String(room),
    }))
    books.add(
      ...rooms,
      { _id: 'tariff_1', name: 'Weekday' },
      { _id: 'tariff_2', name: 'Weekend' },
      { _id: 'addOn_1', name: 'Breakfast' },
      { _id: 'kzHotelSettings_1' },
    )
  },
}
