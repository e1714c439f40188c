import type { NewItem } from '@/api/itemsServerApis'
import type { Item } from '@/documents/item'
import type { NamedMaster } from '@/documents/masters'
import { Books } from '../books/books'
import { Refusal } from '../failures'
import { amountFrom } from './amountFrom'
import { forEachRow, isShortened, withPoint } from './importedRows'
import { enterItem, nameAndBarcode, firstStock } from './items'
import type { Handlers } from './request'

const figures = ['purchasePrice', 'sellingPrice', 'mrp', 'reorderLevel', 'reorderQuantity'] as const

/** The columns of item files, in their order. */
const columns = [
  ...(['name', 'item_number', 'uniqueItemCode', 'category', 'description', 'hsn'] as const),
  ...figures,
]

type Row = Partial<Record<(typeof columns)[number], string>>

const rowOf = ({ item_id, info }: Item) => ({
  item_id,
  ...Object.fromEntries(columns.map((name) => [name, info[name] ?? ''])),
})

/** Spreadsheets write "1,200": a price that could only be guessed is no price, and a cut barcode is none either. */
function checkedRow(row: Row): Row {
  for (const name of ['item_number', 'uniqueItemCode'] as const)
    if (isShortened(row[name]))
      throw new Refusal(`${name} ${row[name]} was shortened by the spreadsheet. Format the column as text`)
  const checked = { ...row }
  for (const name of figures) {
    if (!row[name]) continue
    checked[name] = withPoint(row[name])
    if (Number.isNaN(amountFrom(checked[name]))) throw new Refusal(`${name} is not a number: ${row[name]}`)
  }
  return checked
}

/** The shop knows only what is stored, not the rows before. */
function firstOfFile() {
  const seen = new Set<string>()
  const isNew = (key: string) => seen.size < seen.add(key).size
  return ({ info }: Item): boolean =>
    isNew(nameAndBarcode(info)) && (!info.uniqueItemCode || isNew(`code ${info.uniqueItemCode}`))
}

export const itemFiles: Handlers = {
  async 'items/export'({ shop }) {
    const all = await shop.maindb.all<Item>('item_')
    return { items: all.filter(({ deleted }) => deleted !== '1').map(rowOf) }
  },

  'items/excel': () => `${columns.join(',')}\r\n`,

  /** All rows or none. */
  async 'items/import'(request) {
    const { shop, params } = request
    const rows = (params as { data: Row[] }).data
    const categories = await shop.maindb.all<NamedMaster>('category_')
    const idOf = new Map(categories.flatMap(({ id, name, deleted }) => (deleted === '1' ? [] : [[name, id]])))
    const books = new Books()
    const isFirst = firstOfFile()
    const leftOut = new Set<string>()

    await forEachRow(rows, async ({ category = '', ...fields }) => {
      const categoryId = idOf.get(category.trim())
      if (!categoryId) throw new Refusal(`There is no category "${category}"`)
      const form = { ...checkedRow(fields), ...firstStock(shop.appType), categoryId } as unknown as NewItem
      const { item_id, itemExists } = await enterItem(request, books, form)
      const item = books.get<Item>(`item_${item_id}`)
      if (itemExists || !isFirst(item)) throw new Refusal(`${fields.name} exists already`)
      for (const [name, text] of Object.entries(fields))
        if (text && name !== 'item_id' && !(name in item.info)) leftOut.add(name)
    })
    shop.maindb.saveAll(books.changes())
    const rest = leftOut.size ? `. Left out: ${[...leftOut].join(', ')}` : ''
    return { message: `${rows.length} items imported${rest}` }
  },
}
