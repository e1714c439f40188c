/*
 * Plays a short history of trade through the same booking functions for purchases, sales and
 * returns, with fixed dates and ids. People and items come first, because each later step refers
 * to them by id. Returns follow the sale or purchase that they name as `parentId`. Kit and expense
 * documents are added directly at the end.
 */
import type { Books, Seller } from '../books/books'
import type { AnyPerson } from '@/documents/person'
import { buy } from '../books/purchases'
import { sendBack, takeBack } from '../books/returns'
import { sell } from '../books/sales'
import { addBatch, addItem } from '../books/stock'

const ravi: Seller = { name: 'ravi', displayName: 'Ravi Kumar' }
/**
 * Pays the whole total in one sum, whatever it comes to.
 */
const cash = (total: number) => [{ payment_type: 'Cash', payment_amount: total }]
/**
 * Spread first into each item, so an item can override it, as Paracetamol does with
 * `bSPTaxInclusive`.
 */
const medicine = { hsn: '3004', bSPTaxInclusive: false, hasBatchNumber: true, hasExpiryDate: true }

/** A few weeks of a small pharmacy whose every figure is known. Tests count on it. */
export function addExampleShop(books: Books): void {
  addPeople(books)
  addItems(books)

  // Brings a second batch of item 1, B2, beside the opening batch B1. Later sales name B1 by its
  // stock key, so they don't draw on this one.
  buy(books, {
    receiving_id: 1,
    time: Date.parse('2026-05-01T03:30:00Z'),
    employee: ravi,
    supplier_id: '4',
    invoice_number: 'MS-881',
    lines: [
      {
        item_id: 1,
        quantity: 10,
        purchasePrice: 100,
        discount: 10,
        batch: {
          batchId: 'B2',
          expiry: '2027-09-30T00:00:00.000Z',
          manufactureDate: '2025-04-01T00:00:00.000Z',
        },
      },
    ],
    roundOffMethod: 'round',
    discount: { method: 'onTaxable', percent: 5 },
    pay: cash,
  })
  // The stock keys are those that `addItems` gave to the opening batches; a key changed there has
  // to be changed here too.
  sell(books, {
    sale_id: 1,
    time: Date.parse('2026-05-01T04:30:00Z'),
    employee: ravi,
    customer_id: '3',
    lines: [
      { item_id: 1, stockKey: '1777519800000', quantity: 2, discount: 10 },
      { item_id: 2, stockKey: '1777519800001', quantity: 1 },
    ],
    roundOffMethod: 'round',
    pay: cash,
  })
  // Takes back a quantity of 1 from sale 1, two days after it.
  takeBack(books, {
    id: 1,
    time: Date.parse('2026-05-03T04:30:00Z'),
    employee: ravi,
    parentId: 1,
    quantities: { 1: 1 },
    comment: 'damaged',
  })
  sell(books, {
    sale_id: 12,
    time: Date.parse('2026-05-14T04:30:00Z'),
    employee: ravi,
    customer_id: '3',
    lines: [
      { item_id: 3, stockKey: '1777519800002', quantity: 3, discount: 10 },
      { item_id: 1, stockKey: '1777519800000', quantity: 2 },
    ],
    roundOffMethod: 'none',
    spotDiscount: 10,
    // Ignores the total and states both parts, 488.34 together. They don't follow when a price,
    // tax or discount above changes. The part on credit stays below the customer's `credit_limit`
    // of 300.
    pay: () => [
      { payment_type: 'Cash', payment_amount: 200 },
      { payment_type: 'Sale on credit', payment_amount: 288.34 },
    ],
  })
  // Refers to purchase 1: the ids of purchases, sales and returns are counted separately, so 1
  // occurs in each.
  sendBack(books, {
    id: 1,
    time: Date.parse('2026-05-16T04:30:00Z'),
    employee: ravi,
    parentId: 1,
    quantities: { 1: 2 },
    comment: 'expired soon',
  })
  // The kit holds two of item 1, and its price of 224 is twice that item's selling price of 112.
  // The expense points to its category through `categoryId`.
  books.add(
    {
      _id: 'itemkit_3',
      item_kit_id: 3,
      name: 'Cold pack',
      description: '',
      cost_price: 224,
      total_cost_price: 224,
      item_kit: { item_kit_id: 3, name: 'Cold pack', description: '', itemKit_price: 224 },
      itemKitItems: [{ item_id: 1, quantity: 2 }],
    },
    { _id: 'exc_1', name: 'Rent' },
    { _id: 'ex_1', categoryId: 'exc_1', amount: 500, time: Date.parse('2026-05-14T04:30:00Z') },
  )
}

function addPeople(books: Books): void {
  // Doctor, customer and supplier share one run of numbers, 2 to 4, and each `_id` ends in the
  // person's number. The sales use customer 3, the items and the purchase supplier 4.
  const people: AnyPerson[] = [
    {
      _id: 'doctor_2',
      person_id: '2',
      type: 'doctor_',
      first_name: 'Meera',
      last_name: 'Iyer',
      company_name: 'City Clinic',
      phone_number: '9800000002',
      credit_balance: 0,
    },
    {
      _id: 'customer_3',
      person_id: '3',
      first_name: 'Anu',
      last_name: 'Rao',
      company_name: '',
      full_name: 'Anu Rao',
      name: 'Anu Rao',
      gender: '1',
      phone_number: '9800000003',
      email: 'anu@example.com',
      state_name: 'Karnataka',
      gstin_number: '',
      pan_number: '',
      allow_credit: 'Allow',
      credit_balance: 0,
      credit_limit: 300,
      payment_terms: 'days',
      by_days: 15,
      loyalty: 1,
      tags: ['regular'],
      customer_since: '2026-04-30T18:30:00.000Z',
      birth_date: '1990-03-31T00:00:00.000Z',
    },
    {
      _id: 'supplier_4',
      person_id: '4',
      first_name: 'Medi',
      last_name: 'Supply',
      company_name: 'Medi Supply',
      phone_number: '9845000004',
      email: 'orders@example.com',
      state_name: 'Karnataka',
      gstin_number: '29ABCDE1234F1Z5',
      pan_number: 'ABCDE1234F',
      allow_credit: 'Allow',
      credit_balance: 0,
      credit_limit: 1000,
      payment_terms: 'weeks',
      by_weeks: 2,
    },
  ]
  books.add(...people, { _id: 'customer_tags', tags: ['regular', 'wholesale'] })
}

function addItems(books: Books): void {
  // All three opening batches are booked with this time, user and comment, a day before the first
  // purchase.
  const opening = { time: Date.parse('2026-04-30T03:30:00Z'), user: ravi, comment: 'Opening stock' }
  const tablets = { categoryId: 1, category: 'Tablets', rackId: 1, manufacturerId: 1, supplier_id: '4' }
  // Keeps the rack, manufacturer and supplier of the tablets and replaces only the category.
  const syrups = { ...tablets, categoryId: 2, category: 'Syrups' }
  const manufactureDate = '2025-04-01T00:00:00.000Z'

  // `bSPTaxInclusive` must stay below the spread of `medicine`, which sets it to false. This is
  // the one item of the three whose selling price includes tax.
  addItem(books, 1, {
    ...medicine,
    ...tablets,
    name: 'Paracetamol',
    item_number: '8901001',
    uniqueItemCode: 'P500',
    purchasePrice: 80,
    sellingPrice: 112,
    mrp: 125,
    bSPTaxInclusive: true,
    purchaseTaxes: [1],
    salesTaxes: [1],
    reorderLevel: 5,
    reorderQuantity: 50,
  })
  // The key is the opening time in milliseconds; the next two batches add 1 and 2 to it, which
  // keeps the keys distinct.
  const b1 = { stockKey: '1777519800000', batchId: 'B1', expiry: '2027-03-31T00:00:00.000Z', manufactureDate }
  addBatch(books, 1, { ...b1, quantity: 10 }, opening)

  addItem(books, 2, {
    ...medicine,
    ...syrups,
    name: 'Syrup',
    item_number: '8901002',
    uniqueItemCode: 'S100',
    purchasePrice: 30,
    sellingPrice: 50,
    mrp: 59,
    purchaseTaxes: [2],
    salesTaxes: [2],
    reorderLevel: 5,
    reorderQuantity: 20,
  })
  const s1 = { stockKey: '1777519800001', batchId: 'S1', expiry: '2027-06-30T00:00:00.000Z', manufactureDate }
  addBatch(books, 2, { ...s1, quantity: 20 }, opening)

  addItem(books, 3, {
    ...medicine,
    ...syrups,
    name: 'Cough syrup',
    item_number: '8901003',
    uniqueItemCode: 'C100',
    purchasePrice: 60,
    sellingPrice: 100,
    mrp: 120,
    purchaseTaxes: [2],
    salesTaxes: [2],
    reorderLevel: 5,
    reorderQuantity: 20,
  })
  // This batch expires at the end of 2026, before the other three in the shop.
  const c1 = { stockKey: '1777519800002', batchId: 'C1', expiry: '2026-12-31T00:00:00.000Z', manufactureDate }
  addBatch(books, 3, { ...c1, quantity: 20 }, opening)
}
