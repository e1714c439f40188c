import { amountText } from '@/frame/writing/moneyText'
import { quantityText, type PrintedColumn } from './columns'
import { type SumRow } from '@/receipts/rows'

/** Short names of report rows, written out. */
const heads: Record<string, string> = {
  recId: 'Purchase',
  qty: 'Quantity',
  emp: 'Employee',
  cust: 'Customer',
  sup: 'Supplier',
  sub: 'Subtotal',
  tot: 'Total',
  paytype: 'Payment',
  invNo: 'Invoice No',
}

/** "payment_type" and "paymentType" read "Payment type"; names in capitals stay. */
export function headOf(field: string): string {
  const words = field
    .replace(/_/g, ' ')
    .replace(/([a-z])([A-Z])/g, (_, end, start) => `${end} ${start.toLowerCase()}`)
  return heads[field] ?? words.charAt(0).toUpperCase() + words.slice(1)
}

type Row = Record<string, unknown>

const isPrintable = (value: unknown) => ['string', 'number'].includes(typeof value) && value !== ''

const isOwnField = (field: string) => !/^[_$]/.test(field)

/** The texts and figures of a record of any shape, nested ones included. */
export const scalarFields = (record: object): SumRow[] =>
  Object.entries(record).flatMap(([field, value]) => {
    if (typeof value === 'object' && value && !Array.isArray(value)) return scalarFields(value)
    if (!isOwnField(field) || !isPrintable(value)) return []
    return { label: headOf(field), value: typeof value === 'number' ? figure(value) : String(value) }
  })

const figure = (value: number) => (Number.isInteger(value) ? quantityText(value) : amountText(value))

/** A column for each field that says anything; with one fraction among its figures, all get two decimals. */
export function columnsOf(rows: Row[]): PrintedColumn<Row>[] {
  const fields = [...new Set(rows.flatMap(Object.keys))].filter(isOwnField)
  return fields
    .filter((field) => rows.some((row) => isPrintable(row[field])))
    .map((field) => {
      const numbers = rows.map((row) => row[field]).filter((value) => typeof value === 'number')
      const hasFractions = !numbers.every(Number.isInteger)
      return {
        head: headOf(field),
        kind: numbers.length ? 'number' : undefined,
        value: ({ [field]: value }) =>
          typeof value === 'number' && hasFractions ? amountText(value) : String(value ?? ''),
      }
    })
}
