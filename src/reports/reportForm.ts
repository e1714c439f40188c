import dayjs from 'dayjs'
import type { Employee } from '@/documents/person'
import { shopClock } from '@/frame/writing/shopClock'
import { momentInShop } from '@/frame/writing/shopZone'
import type { ReportParams } from './tradeQueries'

/** What a report can be asked for, besides its period. */
export type FormField = 'saleType' | 'purchaseType' | 'stock' | 'excel' | 'customer' | 'discount' | 'employee'

export type ChosenEmployee = Pick<Employee, 'name' | 'first_name' | 'last_name'>

/** What the parameter dialog edits. */
export interface ReportForm {
  /** A named period; otherwise the dates hold. */
  rangeFormat: boolean
  Range?: string
  start_date?: Date
  end_date?: Date
  sale_type: 'all' | 'sales' | 'returns'
  rec_type: 'all' | 'receiving' | 'returns' | 'requisitions'
  excel: '0' | '1'
  stock: 'all' | '1'
  item_count: 'all'
  /** Percent. */
  dis: string
  /** `person_id` */
  customer?: string
  emp?: ChosenEmployee
}

export const newReportForm = (): ReportForm => ({
  rangeFormat: true,
  start_date: new Date(shopClock.now()),
  end_date: new Date(shopClock.now()),
  sale_type: 'all',
  rec_type: 'all',
  excel: '0',
  stock: '1',
  item_count: 'all',
  dis: '0',
})

/** The period that was chosen becomes that of the form. */
export function takeRange(form: ReportForm): void {
  if (!form.rangeFormat) form.Range = undefined
  if (!form.Range) return
  const [start, end] = form.Range.split('/')
  form.start_date = momentInShop(dayjs(start).toDate())
  form.end_date = momentInShop(dayjs(end).toDate())
}

const purchaseTypes = { all: 'all', receiving: 'purchases', returns: 'returns', requisitions: 'requisitions' }

/** Only what belongs to this report: a customer chosen for the one before must not narrow it. */
export function paramsOf(form: ReportForm, fields: readonly FormField[]): ReportParams {
  const { start_date, end_date, sale_type, rec_type, customer, emp, dis } = form
  return {
    start_date,
    end_date,
    sale_type: fields.includes('purchaseType') ? purchaseTypes[rec_type] : sale_type,
    selectedCustomer: fields.includes('customer') ? customer : undefined,
    employee: fields.includes('employee') ? emp : undefined,
    dis: fields.includes('discount') ? dis : undefined,
  }
}
