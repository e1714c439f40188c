/*
 * Invents people, goods, sales and purchases and books them through the same functions that keep
 * stock and balances. The lists of customers, suppliers and items are read from the books once, in
 * the constructor, and after that grow only through the add methods. trade draws the moments first
 * and then runs the sales and purchases in order of time. Choices come from the one random
 * function passed in, so an added or removed draw changes everything after it.
 */
import type { Books, Seller } from '../books/books'
import type { Item, ItemInfo } from '@/documents/item'
import type { AnyPerson, Customer, Supplier } from '@/documents/person'
import { noBatch, type Inventory } from '@/documents/stock'
import type { Payment, Sale } from '@/documents/trade'
import type { AppType } from '@/platform/APPCONFIG'
import { goodsWithMrp, kindOfGoods } from '@/sharedRules/goodsKinds'
import { buy } from '../books/purchases'
import { sendBack, takeBack } from '../books/returns'
import { sell, type SoldLine } from '../books/sales'
import { addBatch, addItem } from '../books/stock'
import type { Doc } from '../storage/store'
import type { Catalogue, Category } from './catalogues/catalogue'
import { taxIds } from './masters'
import { cities, familyNames, mensNames, streets, womensNames } from './names'
import { pick, whole, type Random } from './random'

const day = 86_400_000
const shelfSize = 500

/**
 * One product of the catalogue, with the category whose tax, unit and stock rules addItem applies
 * to it.
 */
interface Good {
  name: string
  price: number
  category: Category
  categoryId: number
}

/** Makes believable people, goods and trade of one kind of shop, and books them as the shop would. */
export class Simulation {
  /**
   * In catalogue order, which addItem relies on when it turns an item number into a position.
   * categoryId counts from 1, like the ids that addMasters gives.
   */
  private readonly goods: Good[]
  /** Its number: from there the catalogue is gone through. */
  private firstItem?: number
  /** Unit name to id. */
  private readonly units: Record<string, number>
  /**
   * Documents added to the books by others after construction never get in here, so the simulation
   * does not trade with them.
   */
  private readonly customers: Customer[]
  private readonly suppliers: Supplier[]
  /** Plain items only: no variants, no serial numbers. */
  private readonly items: Item[]
  /** Those that are bought again when they run low. */
  private readonly bought: Item[]
  private nextShelf = 0

  constructor(
    private readonly appType: AppType,
    private readonly books: Books,
    private readonly catalogue: Catalogue,
    private readonly random: Random,
    private readonly nextNumber: (type: string) => number,
    private readonly sellers: Seller[],
  ) {
    this.goods = catalogue.categories.flatMap((category, index) =>
      Object.entries(category.items).map(([name, price]) => ({
        name,
        price,
        category,
        categoryId: index + 1,
      })),
    )
    // The unit masters have to be in the books by now; otherwise addItem would find no id for
    // 'pcs'.
    const units = books.ofType<Doc & { id: number; name: string }>('unit')
    this.units = Object.fromEntries(units.map(({ id, name }) => [name, id]))
    const isThere = ({ deleted }: { deleted?: string }) => !deleted
    // Leaves out deleted customers and any without a person_id, which a sale needs to name its
    // customer.
    this.customers = books.ofType<Customer>('customer').filter((doc) => doc.person_id && isThere(doc))
    this.suppliers = books.ofType<Supplier>('supplier').filter(isThere)
    this.items = books
      .ofType<Item>('item')
      .filter(
        (item) => isThere(item) && !item.info.hasVariants && !item.info.is_serialized && !item.info.imeiCount,
      )
    // Holds the same objects as items, not copies; addPurchase depends on that to drop duplicates.
    this.bought = this.items.filter(({ info }) => info.reorderLevel)
  }

  /**
   * Customers, suppliers and doctors share one counter, so a person_id belongs to one person only,
   * whatever the type. own is spread last and wins over the defaults.
   */
  private person(type: 'customer' | 'supplier' | 'doctor', own: Partial<AnyPerson>): AnyPerson {
    const { random } = this
    const isWoman = random() < 0.5
    const first_name = pick(random, isWoman ? womensNames : mensNames)
    const last_name = pick(random, familyNames)
    const person_id = String(this.nextNumber('person'))
    const name = `${first_name} ${last_name}`
    const person: AnyPerson = {
      _id: `${type}_${person_id}`,
      person_id,
      first_name,
      last_name,
      company_name: '',
      full_name: name,
      name,
      gender: isWoman ? '1' : '0',
      phone_number: String(9_800_000_000 + Number(person_id)),
      email: `${first_name}.${last_name}${person_id}@example.com`.toLowerCase(),
      address_1: `${whole(random, 1, 180)}, ${pick(random, streets)}`,
      city_name: pick(random, cities),
      state_name: 'Karnataka',
      gstin_number: '',
      pan_number: '',
      allow_credit: '',
      credit_balance: 0,
      credit_limit: 0,
      payment_terms: '',
      ...own,
    }
    this.books.add(person)
    return person
  }

  /**
   * About three in ten may buy on credit, with a limit of 1,000 to 10,000 in steps of 500.
   * Birthdays stop at the 28th, so the date exists in each month.
   */
  addCustomer(since: number): void {
    const { random } = this
    const credit = random() < 0.3
    const customer = this.person('customer', {
      customer_since: new Date(since).toISOString(),
      birth_date: new Date(
        Date.UTC(whole(random, 1950, 2005), whole(random, 0, 11), whole(random, 1, 28)),
      ).toISOString(),
      loyalty: random() < 0.5 ? 1 : 0,
      tags: random() < 0.2 ? ['regular'] : [],
      allow_credit: credit ? 'Allow' : '',
      credit_limit: credit ? whole(random, 2, 20) * 500 : 0,
      payment_terms: credit ? 'days' : '',
      by_days: credit ? 30 : undefined,
    })
    this.customers.push(customer)
  }

  addSupplier(): void {
    const company_name = `${pick(this.random, familyNames)} ${pick(this.random, ['Agencies', 'Distributors', 'Traders', 'Enterprises'])}`
    const supplier = this.person('supplier', {
      company_name,
      allow_credit: 'Allow',
      credit_limit: 200_000,
      payment_terms: 'weeks',
      by_weeks: 4,
    })
    this.suppliers.push(supplier)
  }

  addDoctor(): void {
    this.person('doctor', {
      type: 'doctor_',
      company_name: `${pick(this.random, familyNames)} ${pick(this.random, ['Clinic', 'Hospital', 'Polyclinic'])}`,
    })
  }

  /** The next thing of the catalogue; when all are there, the same again from other manufacturers. */
  addItem(time: number): void {
    const { random, catalogue, goods } = this
    const item_id = this.nextNumber('item')
    // The remainder goes round the catalogue from wherever the numbers start. With 50 goods, items
    // 4 to 53 take positions 4 to 49 and then 0 to 3.
    const { name, price, category, categoryId } = goods[item_id % goods.length]!
    // Counts full passes since this simulation's first item: with 50 goods and a first item 4,
    // number 53 is still round 0 and 54 begins round 1.
    const round = Math.floor((item_id - (this.firstItem ??= item_id)) / goods.length)
    // The first round draws a manufacturer at random; later rounds take them in turn by round
    // number.
    const manufacturer = (round || whole(random, 0, 100)) % catalogue.manufacturers.length
    const maker = `, ${catalogue.manufacturers[manufacturer]}`
    // Keeps names apart once the manufacturers have all had a turn. With four of them, round 5 has
    // the same maker as round 1, but the name ends in 2.
    const series = Math.floor(round / catalogue.manufacturers.length)
    // Takes the tax out of the price, then 68 to 86 percent of the rest, rounded to two decimals.
    // A price of 112 at 12 percent tax is 100 without it, and at 80 percent gives 80.
    const purchasePrice = Math.round((price / (1 + category.gst / 100)) * whole(random, 68, 86)) / 100
    // A catalogue category must use a rate that taxIds knows: 0, 5, 12 or 18.
    const taxes = taxIds[category.gst]!
    const unit = this.units[category.unit ?? 'pcs']!
    // Level 0 keeps unlimited goods out of bought, so they are not watched for running low.
    // Otherwise a level of 4 means 20 are ordered again.
    const reorderLevel = category.unlimited ? 0 : whole(random, 2, 10)
    addItem(this.books, item_id, {
      name: name + (round ? maker : '') + (series ? ` ${series + 1}` : ''),
      item_number: String(8_910_000 + item_id),
      uniqueItemCode: `N${item_id}`,
      hsn: category.hsn,
      categoryId,
      category: category.name,
      rackId: whole(random, 1, catalogue.racks.length),
      manufacturerId: manufacturer + 1,
      supplier_id: this.suppliers.length ? pick(random, this.suppliers).person_id : '',
      purchasePrice,
      sellingPrice: price,
      mrp: goodsWithMrp.includes(kindOfGoods(this.appType, category.info?.ItemType)) ? price : 0,
      bSPTaxInclusive: taxes.length > 0,
      purchaseTaxes: taxes,
      salesTaxes: taxes,
      purchaseUnitId: unit,
      sellingUnitId: unit,
      baseUnitId: unit,
      defaultPurchaseUnitId: unit,
      defaultSellingUnitId: unit,
      reorderLevel,
      reorderQuantity: reorderLevel * 5,
      ...category.info,
    })
    const quantity = category.unlimited ? 10_000 : whole(random, 8, 90)
    const opening = { time, user: pick(random, this.sellers), comment: 'Opening stock' }
    // The batch is added after the item, under the same number, and brings the opening stock with
    // it.
    addBatch(this.books, item_id, { ...this.batchOf(category.info ?? {}, time), quantity }, opening)
    const item = this.books.get<Item>(`item_${item_id}`)
    this.items.push(item)
    // Looks at the stored item rather than the local reorderLevel, because category.info is spread
    // last and may have replaced it.
    if (item.info.reorderLevel) this.bought.push(item)
  }

  private batchOf({ hasBatchNumber, hasExpiryDate }: Partial<ItemInfo>, time: number) {
    const { random } = this
    // A few batches are about to expire, as in any shop.
    const months = random() < 0.06 ? whole(random, 2, 4) : whole(random, 8, 30)
    return {
      batchId: hasBatchNumber
        ? `${pick(random, ['A', 'B', 'K', 'M', 'T'])}${whole(random, 1000, 9999)}`
        : noBatch,
      expiry: hasExpiryDate ? new Date(startOfDay(time) + months * 30 * day).toISOString() : undefined,
      manufactureDate: hasExpiryDate
        ? new Date(startOfDay(time) - whole(random, 2, 8) * 30 * day).toISOString()
        : undefined,
    }
  }

  /** Goods that the shop has, from the oldest stock line that has enough. */
  private someLine(): SoldLine | undefined {
    const { random, items, books } = this
    // The square makes some goods sell much better than others.
    const { item_id, info } = items[Math.floor(random() ** 2 * items.length)]!
    // Unit 1 is pieces, so a higher id means goods sold by another measure, in amounts from 2 to
    // 30.
    const wanted = info.sellingUnitId > 1 ? whole(random, 2, 30) : random() < 0.6 ? 1 : whole(random, 2, 4)
    const { stock } = books.get<Inventory>(`inventory_${item_id}`)
    // One stock line has to cover the whole quantity, as amounts are not split over lines. If none
    // does, the result is undefined and the sale goes on without this item.
    const stockKey = Object.keys(stock).find((key) => stock[key]!.quantity >= wanted)
    return stockKey && info.ItemType !== 'Ingredient'
      ? { item_id, stockKey, quantity: wanted, discount: random() < 0.08 ? 10 : 0 }
      : undefined
  }

  /**
   * Books one sale of up to three different items, or nothing at all when no drawn item has enough
   * stock.
   */
  addSale(time: number): void {
    const { random, books } = this
    if (!this.items.length) return
    // Keyed by item, so drawing the same one twice replaces the line. Two lines could each pass
    // the stock check and together ask for more than there is.
    const lines = new Map<number, SoldLine>()
    for (let left = whole(random, 1, 3); left; left--) {
      const line = this.someLine()
      if (line) lines.set(line.item_id, line)
    }
    // Leaves before a sale number is taken, so an empty attempt makes no gap in the numbers.
    if (!lines.size) return
    // More than half of the sales have no customer, and those can never be on credit.
    const customer = random() < 0.45 && this.customers.length ? pick(random, this.customers) : undefined
    const pay = (total: number): Payment[] => {
      const { allow_credit, credit_balance = 0, credit_limit = 0 } = customer ?? {}
      // The limit includes this sale: with 4,500 owed and a limit of 5,000, a bill of 600 has to
      // be paid at once.
      const mayOwe = allow_credit === 'Allow' && credit_balance + total <= credit_limit
      const payment_type =
        mayOwe && random() < 0.25
          ? 'Sale on credit'
          : pick(random, ['Cash', 'Cash', 'Cash', 'Debit Card', 'Debit Card', 'Credit Card'])
      return [{ payment_type, payment_amount: total }]
    }
    const sale = sell(books, {
      sale_id: this.nextNumber('sale'),
      time,
      employee: pick(random, this.sellers),
      customer_id: customer?.person_id,
      lines: [...lines.values()],
      roundOffMethod: 'none',
      spotDiscount: random() < 0.05 ? 5 : 0,
      pay,
    })
    // Only a sale with nothing pending may come back, so a return never has to be set against a
    // customer's debt.
    if (random() < 0.015 && !sale.sales_info.pending_amount) this.takeSomethingBack(sale, time + 3_600_000)
  }

  private takeSomethingBack({ sale_id }: Sale, time: number): void {
    takeBack(this.books, {
      id: this.nextNumber('saleReturn'),
      time,
      employee: pick(this.random, this.sellers),
      parentId: sale_id,
      quantities: { 1: 1 },
      comment: pick(this.random, ['damaged', 'wrong item', 'not needed']),
    })
  }

  /** Buys what runs low, or a few other goods. */
  addPurchase(time: number): void {
    const { random, books, items, bought } = this
    // With no supplier or no goods there is nothing to buy, and pick would return undefined.
    if (!items.length || !this.suppliers.length) return
    // A large shop is looked through shelf by shelf.
    const start = (this.nextShelf++ * shelfSize) % (bought.length || 1)
    const shelf = bought.length > shelfSize ? bought.slice(start, start + shelfSize) : bought
    const low = shelf.filter(
      ({ item_id, info }) => books.get<Inventory>(`inventory_${item_id}`).quantity <= info.reorderLevel,
    )
    // At most two goods that run low and two drawn at random, so one to four lines. The set drops
    // an item that was chosen twice.
    const wanted = new Set([
      ...low.slice(0, 2),
      pick(random, bought.length ? bought : items),
      pick(random, items),
    ])
    const purchase = buy(books, {
      receiving_id: this.nextNumber('receiving'),
      time,
      employee: pick(random, this.sellers),
      supplier_id: pick(random, this.suppliers).person_id,
      invoice_number: `INV-${whole(random, 1000, 9999)}`,
      lines: [...wanted].map(({ item_id, info }) => ({
        item_id,
        quantity: info.reorderQuantity || 10,
        purchasePrice: info.purchasePrice,
        batch: this.batchOf(info, time),
      })),
      roundOffMethod: 'none',
      pay: (total) => [
        { payment_type: random() < 0.4 ? 'Purchase On Credit' : 'Cash', payment_amount: total },
      ],
    })
    // As with sales, only a purchase that was paid in full has something sent back, an hour later.
    if (random() < 0.1 && !purchase.receivings_info.pending_amount) {
      sendBack(books, {
        id: this.nextNumber('receivingReturn'),
        time: time + 3_600_000,
        employee: pick(random, this.sellers),
        parentId: purchase.receiving_id,
        quantities: { 1: 1 },
        comment: 'damaged',
      })
    }
  }

  /** The given number of sales and purchases, spread over the opening hours from the first to before the last day. */
  trade(from: number, until: number, sales: number, purchases: number): void {
    // From 60 days ago until today gives 60 days, with offsets 0 to 59, so the last one is
    // yesterday. At least one day is used even when both ends fall on the same day.
    const days = Math.max(1, Math.round((startOfDay(until) - startOfDay(from)) / day))
    const times = (count: number) =>
      Array.from({ length: count }, () => {
        // From nine in the morning to half past eight in the evening, in India.
        return (
          startOfDay(from) + whole(this.random, 0, days - 1) * day + whole(this.random, 12_600, 54_000) * 1000
        )
      })
    // Each entry only remembers what to do. Nothing is booked until all moments are drawn and
    // sorted.
    const all = [
      ...times(sales).map((time) => ({ time, happens: () => this.addSale(time) })),
      ...times(purchases).map((time) => ({ time, happens: () => this.addPurchase(time) })),
    ]
    // Stock and credit are checked as they stand when a sale runs. Without the sort, sales could
    // use up goods from purchases that carry a later time.
    all.sort((one, other) => one.time - other.time)
    for (const { happens } of all) happens()
  }
}

/**
 * Midnight in UTC, which is 05:30 on the shop's clock. The seconds added in trade are counted from
 * there.
 */
export const startOfDay = (time: number) => Math.floor(time / day) * day
