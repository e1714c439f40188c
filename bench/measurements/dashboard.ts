/*
 * Measures how long a finished report of 2,000 rows takes to appear. The rows are put straight
 * into shownReports under the name of their route, before the clock starts, so neither a query nor
 * their making is part of the time.
 */
import { go } from '@/frame/navigation/navigation'
import { moneyColumn, shownReports, textColumn } from '@/reports/shownReport'
import { open, timed, type Measurements } from '../till'

export default {
  'A report of 2,000 sales that came from afar': {
    limit: 100,
    run: async () => {
      await go('app.permitted_modules')
      shownReports['app.iotSalesDetRep'] = {
        title: 'Sales',
        columns: [
          textColumn('sale', 'Sale'),
          textColumn('customer', 'Customer'),
          moneyColumn('total', 'Total'),
        ],
        rows: Array.from({ length: 2000 }, (_, sale) => ({ sale, customer: 'Anu Rao', total: sale * 1.25 })),
      }
      return timed(() => open('app.iotSalesDetRep', '.data-table tbody td'))
    },
  },
} satisfies Measurements
