import { mapped } from '@/sharedRules/named'
import { billList, type TransactionRow } from '@/sharedRules/reports/billLists'
import { addTo, type ReportSource } from '@/sharedRules/reports/bills'
import { summaryOf } from '@/sharedRules/reports/summaries'
import { money } from '@/sharedRules/roundOff'
import type { Shop } from '../data'
import { sourceOf, type Asked } from './bills'

const taxesOf = ({ IGST = 0, CGST = 0, SGST = 0, CESS = 0 }: Record<string, number>) => ({
  igst: IGST,
  cgst: CGST,
  sgst: SGST,
  cess: CESS,
})

/** The tax office counts paise, however many decimals the shop shows. */
async function countedSales(shop: Shop, asked: Asked): Promise<ReportSource> {
  const { source } = await sourceOf(shop, asked, { isWanted: ({ sign }) => !!sign })
  return { ...source, rounded: money }
}

/** What was sold under each tax code, as the tax return asks for it. */
export async function salesByTaxCode(shop: Shop, asked: Asked) {
  const { rows } = await summaryOf('taxCodes', await countedSales(shop, asked))
  return rows.map(({ name: hsn, sums, taxes, line }, place) => ({
    index: place + 1,
    hsn,
    description: line!.name,
    uqc: line!.unit,
    quantity: sums.quantity,
    totalValue: sums.total,
    totalTaxableValue: sums.subtotal,
    ...taxesOf(taxes),
  }))
}

const figures = ({ total, subtotal, taxes }: TransactionRow) => ({
  value: total,
  taxable: subtotal,
  ...taxesOf(taxes),
})

/** Outward supplies: bill by bill to registered customers, as one sum to all others. */
export async function taxReturn(shop: Shop, asked: Asked) {
  const { rows } = await billList(await countedSales(shop, asked))
  const others = {}
  for (const row of rows) if (!row.gstin) addTo(others, figures(row), row.sign)
  const registered = rows
    .filter(({ gstin }) => gstin)
    .map((row) => ({
      gstin: row.gstin,
      name: row.person,
      invoice: row.id,
      isReturn: row.isReturn,
      date: new Date(row.time!).toISOString(),
      ...figures(row),
    }))
  return { b2b: registered, b2c: mapped(others, money), hsn: await salesByTaxCode(shop, asked) }
}
