import { money } from '@/sharedRules/roundOff'
import { paymentText } from '@/sharedRules/paymentText'
import type { Shop } from '../data'
import { printedDay } from '../shopTime'
import { periodOf, purchasesOf, salesOf, withPauses, type Asked, type Bill, type ReportPeriod } from './bills'
import { addTo, rounded, type Sums } from './summaries'

type Figures = Record<'quantity' | 'subtotal' | 'tax' | 'total' | 'cost' | 'profit', number | string>

const figures = ({ header, isReturn }: Bill): Figures => ({
  quantity: header.quantity,
  subtotal: header.subtotal,
  tax: header.taxes.Total ?? 0,
  total: header.total,
  cost: header.cost,
  profit: isReturn ? '---' : money(header.subtotal - header.cost),
})

const textsOf = ({ id, header, person, payments, invoiceNumber }: Bill) => ({
  id,
  person,
  invoiceNumber,
  employee: header.employee,
  comment: header.comment,
  payments: paymentText(payments),
})

/** As they count in the sums. */
function countedFigures({ header, sign }: Bill): Figures {
  const { quantity, subtotal, total, cost, taxes } = header
  const amounts = { quantity, subtotal, tax: taxes.Total ?? 0, total, cost, profit: money(subtotal - cost) }
  return counted(amounts, sign) as Figures
}

const counted = (sums: Sums, sign: number): Sums =>
  Object.fromEntries(Object.entries(sums).map(([name, amount]) => [name, amount * sign + 0]))

type Fact = 'date' | keyof ReturnType<typeof figures> | keyof ReturnType<typeof textsOf>

interface Kind {
  title: string
  isPurchase?: boolean
  /** The field of the reply that holds the rows. */
  list: 'summ_data' | 'summary_data'
  /** What each field of a row is called. */
  fields: Record<string, Fact>
  isWanted?(bill: Bill, asked: Asked): boolean
}

const amounts = { tot: 'total', tax: 'tax', cost: 'cost', profit: 'profit' } as const
const head = { saleId: 'id', sale_date: 'date', qty: 'quantity' } as const
const end = { paytype: 'payments', comment: 'comment' } as const

/** Chosen from a list it is a record, which a query holds as its JSON text. */
function loginName(employee: unknown): unknown {
  if (typeof employee !== 'string') return (employee as { name?: string } | undefined)?.name
  try {
    return (JSON.parse(employee) as { name?: string }).name
  } catch {
    return employee
  }
}

export const detailedKinds = {
  sales: {
    title: 'Detailed Sales Report',
    list: 'summ_data',
    fields: {
      sale_id: 'id',
      sale_date: 'date',
      quantity: 'quantity',
      employee: 'employee',
      customer: 'person',
      sub: 'subtotal',
      tax: 'tax',
      total: 'total',
      cost: 'cost',
      profit: 'profit',
      payment_type: 'payments',
    },
  },
  purchases: {
    title: 'Detailed Purchase Report',
    list: 'summary_data',
    isPurchase: true,
    fields: {
      recId: 'id',
      rec_date: 'date',
      qty: 'quantity',
      emp: 'employee',
      sup: 'person',
      tot: 'total',
      paytype: 'payments',
      invNo: 'invoiceNumber',
      comment: 'comment',
    },
  },
  customers: {
    title: 'Detailed Customer Report',
    list: 'summary_data',
    fields: { ...head, emp: 'employee', sub: 'subtotal', ...amounts, ...end },
    isWanted({ personId }, { selectedCustomer, customer = selectedCustomer }) {
      return !customer || personId === String(customer)
    },
  },
  /** Sales with anything at that discount. */
  discounts: {
    title: 'Detailed Discount Report',
    list: 'summary_data',
    fields: { ...head, cust: 'person', sub: 'subtotal', tax: 'tax', tot: 'total', ...end },
    isWanted: ({ lines }, { dis = 0 }) => lines().some(({ discount }) => Number(discount) === Number(dis)),
  },
  employees: {
    title: 'Detailed Employee Report',
    list: 'summary_data',
    fields: {
      ...head,
      cust: 'person',
      subtotal: 'subtotal',
      total: 'total',
      tax: 'tax',
      cost: 'cost',
      profit: 'profit',
      ...end,
    },
    isWanted({ header }, { employee, emp = employee }) {
      const name = loginName(emp)
      return !name || header.employee_id === name
    },
  },
} satisfies Record<string, Kind>

export type DetailedName = keyof typeof detailedKinds

export interface Details extends ReportPeriod {
  title: string
  list: Kind['list']
  rows: Record<string, string | number>[]
  totals: Sums
  taxes: Sums
}

/**
 * One row for each sale or purchase, also for those that were rejected and do not count. In a file the amounts are as
 * they count, with the tax number and each tax by itself.
 */
export async function detailsOf(
  shop: Shop,
  name: DetailedName,
  asked: Asked,
  isForFile = false,
): Promise<Details> {
  const { title, list, isPurchase, fields, isWanted = () => true }: Kind = detailedKinds[name]
  const period = await periodOf(shop, asked)
  const bills = await (isPurchase ? purchasesOf : salesOf)(shop, asked, period)
  const totals: Sums = { subtotal: 0, tax: 0, total: 0, ...(!isPurchase && { cost: 0, profit: 0 }) }
  const taxes: Sums = { CGST: 0, SGST: 0, IGST: 0, CESS: 0 }
  const rows: Details['rows'] = []
  for await (const bill of withPauses(bills)) {
    if (!isWanted(bill, asked)) continue
    const { subtotal, total, cost, taxes: own } = bill.header
    const { Total: tax = 0, ...named } = own
    const earned: Sums = isPurchase ? {} : { cost, profit: subtotal - cost }
    addTo(totals, { subtotal, tax, total, ...earned }, bill.sign)
    addTo(taxes, named, bill.sign)
    const { settings } = period
    const date = printedDay(bill.time, settings)
    const sums = isForFile ? countedFigures(bill) : figures(bill)
    const facts: Record<Fact, string | number> = { ...sums, ...textsOf(bill), date }
    rows.push({
      ...Object.fromEntries(Object.entries(fields).map(([field, fact]) => [field, facts[fact]])),
      ...(isForFile && { gstin: bill.header.GSTIN, ...counted(named, bill.sign) }),
    })
  }
  return { ...period, title, list, rows, totals: rounded(totals), taxes: rounded(taxes) }
}
