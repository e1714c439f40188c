import { fullName, type Person } from '@/documents/person'
import type { RateTable } from '../computeUtils'
import { byNames, mapped } from '../named'
import { paymentText } from '../paymentText'
import { money } from '../roundOff'
import {
  addTaxesOf,
  addTo,
  amountsOf,
  figuresOf,
  noTaxes,
  taxNames,
  type Bill,
  type ReportSource,
} from './bills'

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

export type TransactionRow = ReturnType<typeof rowOf>

type Find = Awaited<ReturnType<ReportSource['find']>>

/** One sale, purchase or return. Its amounts are its own, whatever it adds to the sums. */
function rowOf(bill: Bill, source: ReportSource, personOf: Find, employeeOf: Find) {
  const { doc, header, personId, isPurchase, isReturn, sign, time, number, num } = bill
  const { employee_id = '', invoicePrefix: prefix, invoiceCheckpoint, wcInfo } = header
  const rates: RateTable = {}
  const taxes = Object.assign(byNames<number>(), noTaxes())
  const lines = bill.lines.map((line) => {
    const figures = figuresOf(line, bill, rates)
    addTaxesOf(line, figures, taxes)
    return figures
  })
  return {
    _id: doc._id,
    number,
    /** As the customer reads it: "INV12". */
    id: idOf(bill, source),
    num,
    prefix,
    invoiceCheckpoint,
    time,
    date: source.dayOf(time),
    employee: fullName(employeeOf(employee_id) ?? {}) || employee_id,
    /** Customer or supplier. */
    person: personId ? personName(personOf(personId)) : (wcInfo?.name ?? ''),
    gstin: header.GSTIN || '',
    ...amountsOf(bill, source.rounded, lines),
    taxes: mapped(taxes, source.rounded),
    /** By GST rate ("18"), for the tax return. */
    rates,
    /** What the shop kept of a return: below zero, because the total is smaller by it. */
    returnCharge: 0 - (header.returnCharge ?? 0),
    paid: isPurchase ? header.payment_type || '' : paymentText(bill.payments),
    comment: header.comment || '',
    /** Of the supplier's bill. */
    invoiceNumber: (isPurchase && header.invoice_number) || '',
    sign,
    isReturn,
    isReturned: 'mods' in doc && !!doc.mods?.length,
    isRejected: !!doc.bRejected,
  }
}

/** Every bill of a period by itself, and what is left of them together. */
export async function billList(source: ReportSource) {
  const rows: TransactionRow[] = []
  const sums = { subtotal: 0, tax: 0, total: 0, cost: 0, profit: 0, returnCharge: 0 }
  const taxes = noTaxes()
  for await (const bills of source.bills) {
    const register = bills[0]?.isPurchase ? 'supplier' : 'customer'
    const personOf = await source.find(register, new Set(bills.map(({ personId }) => personId)))
    const logins = new Set(bills.map(({ header }) => header.employee_id ?? ''))
    const employeeOf = await source.find('employee', logins)
    for (const bill of bills) {
      const row = rowOf(bill, source, personOf, employeeOf)
      rows.push(row)
      const { subtotal, tax, total, cost, profit, returnCharge } = row
      addTo(sums, { subtotal, tax, total, cost, profit, returnCharge }, row.sign)
      for (const name of taxNames) taxes[name]! += row.taxes[name]! * row.sign
    }
  }
  return { rows, sums: mapped(sums, money), taxes: mapped(taxes, source.rounded) }
}

/**
 * For an accountant, whose sums must come out as those of the report: every amount as it counts, with each tax by itself.
 */
export function asCounted({ taxes, sign, ...row }: TransactionRow) {
  const { quantity, subtotal, tax, returnCharge, total, cost, profit } = row
  const amounts = { ...taxes, quantity, subtotal, tax, returnCharge, total, cost, profit }
  return { ...row, ...mapped(amounts, (amount) => amount * sign + 0) }
}
