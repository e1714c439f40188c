import { amountText } from '@/frame/writing/moneyText'

/** A row under the lines. */
export interface SumRow {
  label: string
  value: string
  isTotal?: boolean
}

export const sumRow = (label: string, value: number): SumRow => ({ label, value: amountText(value) })

/** A label with its text; rows without a text are left out. */
export type InfoRow = [label: string, text: string | number | null | undefined]
