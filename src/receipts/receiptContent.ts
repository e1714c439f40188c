import type { PercentEntry } from '@/documents/trade'
import { rootState } from '@/state/rootState'
import type { InfoRow, SumRow } from './rows'

/** A line with what stands under it; without a name its place stays empty. */
export interface ReceiptLine {
  name?: string
  about?: string
  /** One for each head behind the first. */
  figures: string[]
  /** Small rows, some with an amount at the edge. */
  notes: [text: string, amount?: string][]
}

/** All that stands on a receipt, from top to bottom. */
export interface ReceiptContent {
  company?: string
  shop: (string | undefined)[]
  title?: string
  time?: string
  GSTIN?: string
  /** One or two columns. */
  facts: InfoRow[][]
  /** Where the guests sat. */
  table?: string | number
  heads: string[]
  lines: ReceiptLine[]
  sums: SumRow[]
  words?: string
  /** "**" stands for a new line. */
  policy?: string
  savings?: string[]
  comments?: (string | undefined)[]
}

/** Whose receipt it is. */
export function shopHead(): Pick<ReceiptContent, 'company' | 'shop'> {
  const { company, address, phone, email } = rootState.ConfigurationsData?.ownersInfo ?? {}
  return { company, shop: [address, phone, email] }
}

/** What was rejected looks like any other bill, and must not pass for one. */
export const receiptTitle = (title: string, { bRejected }: { bRejected?: boolean }): string =>
  bRejected ? `Rejected: ${title}` : title

/** A row that stands there or not. */
export type ReceiptSum = [isShown: unknown, label: string, value: string, kind?: 'total']

export const sumRows = (rows: ReceiptSum[]): SumRow[] =>
  rows
    .filter(([isShown]) => isShown)
    .map(([, label, value, kind]) => ({ label, value, isTotal: kind === 'total' }))

/** Receipts look the same everywhere: the shop's own separators do not count here. */
export const receiptAmount = (value: number): string => {
  const [whole, decimals] = (Math.round(value * 100) / 100 + 0).toFixed(2).split('.')
  return `${whole!.replace(/\B(?=(\d{3})+$)/g, ',')}.${decimals}`
}

export const receiptMoney = (value: number): string =>
  (rootState.ConfigurationsData?.currencySymbol.value ?? '') + receiptAmount(value)

export const taxNotes = (taxes: PercentEntry[] = []): string =>
  taxes.map(({ name, percent }) => `${name} ${receiptAmount(percent)}%`).join(' ')
