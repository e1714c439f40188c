import { fullName, type Person } from '@/documents/person'
import type { RateTable } from '../computeUtils'
import { byNames, mapped } from '../named'
import { paymentText } from '../paymentText'
import { money } from '../roundOff'
import {
  addTaxes,
  addTo,
  amountsOf,
  figuresOf,
  noTaxes,
  taxNames,
  type Bill,
  type ReportSource,
} from './bills'

/** One sale, purchase or return. Its amounts are its own, whatever it adds to the sums. */
export interface TransactionRow {
  /** Of its document. */
  _id: string
  number: number
  /** As the customer reads it: "INV12". */
  id: string
  /** The number in its series, of sales. */
  num?: number
  prefix?: string
  invoiceCheckpoint?: number
  time?: number
  date: string
  quantity: number
  employee: string
  /** Customer or supplier. */
  person: string
  gstin: string
  subtotal: number
  tax: number
  taxes: Record<string, number>
  total: number
  /** What the shop kept of a return: below zero, because the total is smaller by it. */
  returnCharge: number
  cost: number
  profit: number
  paid: string
  comment: string
  /** Of the supplier's bill. */
  invoiceNumber: string
  /** How it counts in the sums: what was rejected not at all, a return among sales against them. */
  sign: number
  isReturn: boolean
  isReturned: boolean
  isRejected: boolean
}

/** What one bill has at one GST rate. */
interface RateEntry {
  id: string
  date: string
  gstin: string
  subtotal: number
  total: number
  taxes: Record<string, number>
}

const noSums = () => ({ subtotal: 0, tax: 0, total: 0, cost: 0, profit: 0, returnCharge: 0 })

export interface BillList {
  rows: TransactionRow[]
  sums: ReturnType<typeof noSums>
  taxes: Record<string, number>
  /** By GST rate ("18"), for the tax return. */
  rates: Record<string, RateEntry[]>
}

/** A bill keeps the prefix that it was printed with; older ones take the shop's. */
export function idOf(
  { isPurchase, isReturn, header, number, num = number }: Bill,
  { prefixes }: Pick<ReportSource, 'prefixes'>,
): string {
  if (isPurchase) return `${isReturn ? 'RECR' : 'REC'} ${number}`
  return `${header.invoicePrefix || (isReturn ? prefixes?.sReturnPrefix : prefixes?.prefix) || ''}${num}`
}

/** The company, and who stands for it. */
export const personName = (person: Partial<Person> = {}): string =>
  [...new Set([person.company_name, fullName(person)])].filter(Boolean).join(' ')

/** Its figures, and those of each GST rate. */
function figuresOfBill(bill: Bill, { rounded }: ReportSource) {
  const rates: RateTable = {}
  const taxes = Object.assign(byNames<number>(), noTaxes())
  const lines = bill.lines.map((line) => {
    const figures = figuresOf(line, bill, rates)
    addTaxes(taxes, line, figures)
    return figures
  })
  return { rates, taxes: mapped(taxes, rounded), ...amountsOf(bill, rounded, lines) }
}

/** Every bill of a period by itself, and what is left of them together. */
export async function billList(source: ReportSource): Promise<BillList> {
  const rows: TransactionRow[] = []
  const sums = noSums()
  const taxes = noTaxes()
  const rates: BillList['rates'] = {}
  for await (const bills of source.bills) {
    const register = bills[0]?.isPurchase ? 'supplier' : 'customer'
    const personOf = await source.find(register, new Set(bills.map(({ personId }) => personId)))
    const logins = new Set(bills.map(({ header }) => header.employee_id ?? ''))
    const employeeOf = await source.find('employee', logins)
    for (const bill of bills) {
      const { doc, header, personId, isPurchase, isReturn, sign } = bill
      const { rates: ratesOfBill, ...figures } = figuresOfBill(bill, source)
      const id = idOf(bill, source)
      const date = source.dayOf(bill.time)
      const gstin = header.GSTIN || ''
      const row: TransactionRow = {
        _id: doc._id,
        number: bill.number,
        num: bill.num,
        prefix: header.invoicePrefix,
        invoiceCheckpoint: header.invoiceCheckpoint,
        id,
        time: bill.time,
        date,
        gstin,
        employee: fullName(employeeOf(header.employee_id ?? '') ?? {}) || header.employee_id || '',
        person: personId ? personName(personOf(personId)) : (header.wcInfo?.name ?? ''),
        returnCharge: 0 - (header.returnCharge ?? 0),
        paid: isPurchase ? header.payment_type || '' : paymentText(bill.payments),
        comment: header.comment || '',
        invoiceNumber: header.invoice_number ?? '',
        sign,
        isReturn,
        isReturned: 'mods' in doc && !!doc.mods?.length,
        isRejected: !!doc.bRejected,
        ...figures,
      }
      rows.push(row)
      const { subtotal, tax, total, cost, profit, returnCharge } = row
      addTo(sums, { subtotal, tax, total, cost, profit, returnCharge }, sign)
      for (const name of taxNames) taxes[name]! += row.taxes[name]! * sign
      for (const [rate, { subTotal: subtotal, total, taxes }] of Object.entries(ratesOfBill))
        (rates[rate] ??= []).push({ id, date, gstin, subtotal, total, taxes })
    }
  }
  return { rows, sums: mapped(sums, money), taxes: mapped(taxes, source.rounded), rates }
}

/**
 * For an accountant, whose sums must come out as those of the report: every amount as it counts, with each tax by itself.
 */
export function asCounted({ taxes, sign, ...row }: TransactionRow) {
  const { quantity, subtotal, tax, returnCharge, total, cost, profit } = row
  const amounts = { ...taxes, quantity, subtotal, tax, returnCharge, total, cost, profit }
  return { ...row, ...mapped(amounts, (amount) => amount * sign + 0) }
}
