/*
 * Exports a shop's items as rows, gives the header line of an import file and enters the rows of
 * such a file as new items. Header and export take their columns from the same list, so a file
 * filled in under the header has the names that the import reads. On import each row passes the
 * checks, gets its category, kind and first stock, and goes through `enterItem` into one set of
 * books that all rows share. That set is stored after the last row; a refusal on the way ends the
 * import before it.
 */
import type { NewItem } from '@/api/itemsServerApis'
import type { Item } from '@/documents/item'
import type { NamedMaster } from '@/documents/masters'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { fieldsOfType, taxInPrices } from '@/sharedRules/goodsKinds'
import { Books } from '../books/books'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { onShopClock } from '../shopTime'
import type { Doc } from '../storage/store'
import { amountFrom } from './amountFrom'
import { dateFrom, forEachRow, isShortened, withPoint } from './importedRows'
import { enterItem, nameAndBarcode, firstStock } from './items'
import type { Handlers } from './request'

const figures = ['purchasePrice', 'sellingPrice', 'mrp', 'reorderLevel', 'reorderQuantity'] as const

/** The columns of item files, in their order. */
const columns = [
  ...(['name', 'item_number', 'uniqueItemCode', 'category', 'description', 'hsn'] as const),
  ...figures,
]
const columnsOf = ({ appType }: Shop) =>
  appType === 'restaurant' ? ([...columns, 'ItemType'] as const) : columns

/** Only imported: what is in stock changes by the hour. */
const stockColumns = ({ appType }: Shop) => [
  'quantity',
  ...(appType === 'pharmacy' ? ['batchId', 'expiry'] : []),
]

type Column = ReturnType<typeof columnsOf>[number] | 'quantity' | 'batchId' | 'expiry'
type Row = Partial<Record<Column, string>>

/** Spreadsheets write "1,200": a price that could only be guessed is no price, and a cut barcode is none either. */
function checkedRow(row: Row): Row {
  for (const name of ['item_number', 'uniqueItemCode'] as const)
    if (isShortened(row[name]))
      throw new Refusal(`${name} ${row[name]} was shortened by the spreadsheet. Format the column as text`)
  // The copy leaves the given row as it was, so the refusal below can quote the text that was
  // typed.
  const checked = { ...row }
  for (const name of [...figures, 'quantity'] as const) {
    if (!row[name]) continue
    checked[name] = withPoint(row[name])
    if (Number.isNaN(amountFrom(checked[name]))) throw new Refusal(`${name} is not a number: ${row[name]}`)
  }
  return checked
}

/** The shop knows only what is stored, not the rows before. */
function firstOfFile() {
  const seen = new Set<string>()
  // `add` returns the set itself, and the left size is read before it runs: a new key gives 3 < 4,
  // a repeated one 3 < 3.
  const isNew = (key: string) => seen.size < seen.add(key).size
  return ({ info }: Item): boolean =>
    isNew(nameAndBarcode(info)) && (!info.uniqueItemCode || isNew(`code ${info.uniqueItemCode}`))
}

/** A dish unless the row says otherwise, as on the form. */
function typeFrom({ appType }: Shop, { itemType }: SettingsDocument, { ItemType = '' }: Row) {
  const types = Object.keys(itemType)
  const word = ItemType.trim().toLowerCase() || 'prepared'
  // Case and outer blanks do not matter, and the result has the spelling of the settings: "
  // PREPARED " finds a key `Prepared`.
  const type = types.find((type) => type.toLowerCase() === word)
  if (appType === 'restaurant' && !type)
    throw new Refusal(`ItemType "${ItemType}" is none of ${types.join(', ')}`)
  return fieldsOfType(appType, type)
}

function stockFrom(
  { appType }: Shop,
  settings: SettingsDocument,
  { quantity, batchId, expiry }: Row,
): Partial<NewItem> {
  // Missing or empty counts as 0. So would any text that is no number, which is why `checkedRow`
  // has to run first.
  const count = Number(quantity) || 0
  if (count < 0) throw new Refusal('Please enter positive numbers')
  if (appType !== 'pharmacy') return firstStock(appType, { quantity: count })
  // It cannot be switched on later: only goods that are in stock without a date have none.
  const hasExpiryDate = !count || !!expiry
  // `firstStock` without a line sets `hasExpiryDate` to false, so the value from here must come
  // after the spread.
  if (!count && !batchId && !expiry) return { ...firstStock(appType), hasExpiryDate }
  if (!batchId?.trim()) throw new Refusal('Please enter the batchId of what is in stock')
  // The first moment in the shop, as forms have it: from there the till counts the day.
  const day = expiry ? onShopClock(dateFrom('expiry', expiry), settings).startOf('day') : undefined
  // In a shop 5:30 hours ahead of UTC, 31 March is stored as 18:30 on 30 March.
  const line = { quantity: count, batchId, expiry: day?.toISOString() }
  return { ...firstStock(appType, line), hasExpiryDate }
}

export const itemFiles: Handlers = {
  async 'items/export'({ shop }) {
    const all = await shop.maindb.all<Item>('item_')
    const rowOf = ({ item_id, info }: Item) => ({
      item_id,
      ...Object.fromEntries(columnsOf(shop).map((name) => [name, info[name] ?? ''])),
    })
    return { items: all.filter(({ deleted }) => deleted !== '1').map(rowOf) }
  },

  'items/excel': ({ shop }) => `${[...columnsOf(shop), ...stockColumns(shop)].join(',')}\r\n`,

  /** All rows or none. */
  async 'items/import'(request) {
    const { shop, params } = request
    const rows = (params as { data: Row[] }).data
    const settings = await readSettings(shop)
    const categories = await shop.maindb.all<NamedMaster>('category_')
    // Names are compared in lower case. A deleted category is not found, so a row that names it
    // gets a new one.
    const idOf = new Map(
      categories.flatMap(({ id, name, deleted }) => (deleted === '1' ? [] : [[name.toLowerCase(), id]])),
    )
    const added: string[] = []
    /** A new shop has none, and would have to type each before its file is taken. */
    const addCategory = (name: string): number => {
      const id = shop.registers.nextNumber('category')
      shop.maindb.save({ _id: `category_${id}`, id, name, description: '' } as Doc)
      idOf.set(name.toLowerCase(), id)
      added.push(name)
      return id
    }
    const books = new Books()
    const isFirst = firstOfFile()
    const leftOut = new Set<string>()
    const taken = ['item_id', ...stockColumns(shop)]

    await forEachRow(rows, async ({ category = '', ...fields }) => {
      const name = category.trim()
      if (!name) throw new Refusal('Please enter a category')
      // Figures are checked first, so a bad one is refused before a category is made for its row.
      const row = checkedRow(fields)
      const categoryId = idOf.get(name.toLowerCase()) ?? addCategory(name)
      // Later spreads win: a cell replaces the tax default, and the kind, stock and category
      // worked out here replace cells of the same name.
      const form = {
        ...taxInPrices(shop.appType, settings),
        ...row,
        ...typeFrom(shop, settings, row),
        ...stockFrom(shop, settings, row),
        categoryId,
      } as unknown as NewItem
      const { item_id, itemExists } = await enterItem(request, books, form)
      // With a twin, `item_id` is that of the stored item, which these books need not hold; hence
      // the look at `itemExists` before the read.
      const item = !itemExists && books.get<Item>(`item_${item_id}`)
      if (!item || !isFirst(item)) throw new Refusal(`${fields.name} exists already`)
      // Cells that hold text but have no place in the entered item are named in the reply, each
      // column once.
      for (const [name, text] of Object.entries(fields))
        if (text && !taken.includes(name) && !(name in item.info)) leftOut.add(name)
    })
    shop.maindb.saveAll(books.changes())
    const told = { 'New categories': added, 'Left out': [...leftOut] }
    const rest = Object.entries(told).map(([name, list]) =>
      list.length ? `. ${name}: ${list.join(', ')}` : '',
    )
    return { message: `${rows.length} ${rows.length === 1 ? 'item' : 'items'} imported${rest.join('')}` }
  },
}
