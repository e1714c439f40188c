/*
 * Turns the bills of a period into detailed reports with one row for each bill. Each entry of
 * detailedKinds gives a title, the fields of a row with the fact that each one shows and, for
 * some, a condition on the bill. detailsOf passes that condition to the source, so unwanted bills
 * are gone before anything is summed and the totals agree with the rows. The facts are then
 * renamed field by field, once in the form for reading and once in the form for a file.
 */
import type { StoredSaleLine } from '@/documents/trade'
import { mapped } from '@/sharedRules/named'
import { asCounted, billList, type TransactionRow } from '@/sharedRules/reports/billLists'
import type { Bill } from '@/sharedRules/reports/bills'
import type { Shop } from '../data'
import { sourceOf, type Asked } from './bills'

/**
 * Both are left out because they fill no cell of their own: taxes is a record of several amounts,
 * and sign is only the factor by which a row counts.
 */
type Fact = Exclude<keyof TransactionRow, 'taxes' | 'sign'>

interface Kind {
  title: string
  isPurchase?: boolean
  /** The field of the reply that holds the rows. */
  list: 'summ_data' | 'summary_data'
  /** What each field of a row is called. */
  fields: Record<string, Fact>
  isWanted?(bill: Bill, asked: Asked): boolean
}

const earned = { tax: 'tax', cost: 'cost', profit: 'profit' } as const
const head = { saleId: 'id', sale_date: 'date', qty: 'quantity' } as const
const end = { paytype: 'paid', comment: 'comment' } as const

/** Chosen from a list it is a record, which a query holds as its JSON text. */
function loginName(employee: unknown): unknown {
  if (typeof employee !== 'string') return (employee as { name?: string } | undefined)?.name
  try {
    // The text {"name":"asha"} gives asha. A bare asha is no JSON, so parsing throws and the text
    // itself is taken as the login name.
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
      payment_type: 'paid',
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
      paytype: 'paid',
      invNo: 'invoiceNumber',
      comment: 'comment',
    },
  },
  customers: {
    title: 'Detailed Customer Report',
    list: 'summary_data',
    fields: { ...head, emp: 'employee', sub: 'subtotal', tot: 'total', ...earned, ...end },
    // A bill whose sign is 0 does not count and is left out. The ids are compared as text, since
    // the chosen one may come as a number, and without a choice all customers are listed.
    isWanted({ sign, personId }, { selectedCustomer, customer = selectedCustomer }) {
      return !!sign && (!customer || personId === String(customer))
    },
  },
  /** Sales with anything at that discount. */
  discounts: {
    title: 'Detailed Discount Report',
    list: 'summary_data',
    fields: { ...head, cust: 'person', sub: 'subtotal', tax: 'tax', tot: 'total', ...end },
    // A query brings the discount as text, so both sides are made numbers. Without one, bills with
    // an undiscounted line are listed.
    isWanted: ({ lines }, { dis = 0 }) =>
      lines.some((line) => Number((line as StoredSaleLine).discount_percent) === Number(dis)),
  },
  employees: {
    title: 'Detailed Employee Report',
    list: 'summary_data',
    fields: { ...head, cust: 'person', subtotal: 'subtotal', total: 'total', ...earned, ...end },
    isWanted({ sign, header }, { employee, emp = employee }) {
      // Without a name, the bills of all employees are wanted.
      const name = loginName(emp)
      return !!sign && (!name || header.employee_id === name)
    },
  },
} satisfies Record<string, Kind>

export type DetailedName = keyof typeof detailedKinds

/**
 * One row for each bill, in the list of all also for those that were rejected and do not count. In a file the amounts are
 * as they count, with the tax number and each tax by itself.
 */
export async function detailsOf(shop: Shop, name: DetailedName, asked: Asked, isForFile = false) {
  // The type Kind is given here because the entries differ: some have no isWanted or isPurchase,
  // and those without a condition take every bill.
  const { title, list, isPurchase, fields, isWanted = () => true }: Kind = detailedKinds[name]
  const choice = { isPurchase, isWanted: (bill: Bill) => isWanted(bill, asked) }
  const { source, ...period } = await sourceOf(shop, asked, choice)
  const { rows, sums, taxes } = await billList(source)
  const { subtotal, tax, total, cost, profit } = sums
  const traded = { subtotal, tax, total }
  return {
    ...period,
    title,
    list,
    taxes,
    counted: Object.keys(fields).filter((name) => fields[name] === 'quantity'),
    totals: isPurchase ? traded : { ...traded, cost, profit },
    rows: rows.map((row): Record<string, string | number> => {
      // For reading, a return keeps its plain amounts and gets dashes for profit. A file gets the
      // amounts as they count, so that its columns can be added up.
      const facts = isForFile ? asCounted(row) : { ...row, profit: row.isReturn ? '---' : row.profit }
      const shown = mapped(fields, (fact) => facts[fact] as string | number)
      if (!isForFile) return shown
      // Adding 0 turns the -0 that a tax of 0 gives on a return into a plain 0.
      return { ...shown, gstin: row.gstin, ...mapped(row.taxes, (tax) => tax * row.sign + 0) }
    }),
  }
}
