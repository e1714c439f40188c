import type { Item } from '@/documents/item'
import type { Shop } from '../data'
import { periodOf, salesOf, withPauses, type Asked, type Bill } from './bills'
import { addTo, rounded, type Sums } from './summaries'

const taxesOf = ({ IGST = 0, CGST = 0, SGST = 0, CESS = 0 }: Record<string, number>) => ({
  igst: IGST,
  cgst: CGST,
  sgst: SGST,
  cess: CESS,
})

/** What was sold under each tax code, as the tax return asks for it. */
async function codesOf({ maindb }: Shop, bills: readonly Bill[]) {
  const ids = new Set<string>()
  for await (const { lines } of withPauses(bills))
    for (const { item_id } of lines()) ids.add(`item_${item_id}`)
  const items = await maindb.getMany<Item>([...ids])
  const codes = new Map(items.map(({ item_id, info }) => [item_id, info.hsn]))
  const rows = new Map<string, { description: string; uqc: string; sums: Sums }>()
  for await (const { lines, sign } of withPauses(bills)) {
    for (const { item_id, name, unit, quantity, subtotal, total, taxes } of lines()) {
      const hsn = codes.get(item_id) ?? ''
      const row = rows.get(hsn) ?? { description: name, uqc: unit, sums: {} }
      rows.set(hsn, row)
      const values = { totalValue: total, totalTaxableValue: subtotal }
      addTo(row.sums, { quantity, ...values, ...taxesOf(taxes) }, sign)
    }
  }
  return [...rows].map(([hsn, { sums, ...row }], place) => ({
    index: place + 1,
    hsn,
    ...row,
    ...rounded(sums),
  }))
}

async function countedSales(shop: Shop, asked: Asked): Promise<Bill[]> {
  const bills = await salesOf(shop, asked, await periodOf(shop, asked))
  return bills.filter(({ sign }) => sign)
}

export const salesByTaxCode = async (shop: Shop, asked: Asked) =>
  codesOf(shop, await countedSales(shop, asked))

/** Outward supplies: bill by bill to registered customers, as one sum to all others. */
export async function taxReturn(shop: Shop, asked: Asked) {
  const bills = await countedSales(shop, asked)
  const figures = ({ header }: Bill) => ({
    value: header.total,
    taxable: header.subtotal,
    ...taxesOf(header.taxes),
  })
  const others: Sums = {}
  for (const bill of bills) if (!bill.header.GSTIN) addTo(others, figures(bill), bill.sign)
  const registered = bills
    .filter(({ header }) => header.GSTIN)
    .map((bill) => ({
      gstin: bill.header.GSTIN,
      name: bill.person,
      invoice: bill.id,
      isReturn: bill.isReturn,
      date: new Date(bill.time).toISOString(),
      ...figures(bill),
    }))
  return { b2b: registered, b2c: rounded(others), hsn: await codesOf(shop, bills) }
}
