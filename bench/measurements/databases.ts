/*
 * Times reads of the main database without any screen: ranges of the views for sales and
 * purchases, and one bulk read by ids.
 */
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import { mainDb, timed, type Measurements } from '../till'

const lastDays = (days: number) => ({ startkey: Date.now() - days * 86_400_000, endkey: Date.now() })

const read = (design: string, view: string, startkey: string | number, endkey: string | number) =>
  timed(() => pouchQuerySvc.queryDocsByViewName(design, view, { startkey, endkey }, mainDb()))

export default {
  'The sales and returns of the last 30 days': {
    limit: 400,
    run: () => {
      const { startkey, endkey } = lastDays(30)
      return read('all_sales_info', 'all_time', startkey, endkey)
    },
  },
  'The purchases of the last 30 days': {
    limit: 50,
    run: () => {
      const { startkey, endkey } = lastDays(30)
      return read('all_receivings_info', 'all_time', startkey, endkey)
    },
  },
  'Everything that one customer bought': {
    limit: 50,
    // The keys are compared as texts: '3-17' lies between '3-1' and '3-z', while '31-1' and '4-1'
    // lie outside.
    run: () => read('all_sales_info', 'all_customer_time', '3-1', '3-z'),
  },
  'Everything that one supplier delivered': {
    limit: 100,
    run: () => read('all_receivings_info', 'all_supplier_time', '4-1', '4-z'),
  },
  'All returns of customers': {
    limit: 100,
    // PouchDB sorts numbers before texts, so this range holds the numbers from 1 on as well as
    // texts up to 'z'.
    run: () => read('all_sales_info', 'all_sale_return_customer_time', 1, 'z'),
  },
  'The stock of 2,000 items in a row, by their ids': {
    limit: 200,
    run: () => {
      // These are the ids 8000 to 9999, so the read is a full one only in a shop that has them.
      const ids = Array.from({ length: 2000 }, (_, index) => 8000 + index)
      return timed(() => pouchQuerySvc.getBulkData('inventory_', ids, mainDb()))
    },
  },
} satisfies Measurements
