/*
 * Measures how long it takes to work out open credit, for one supplier and for all customers, and
 * how soon the receivables report shows its rows and answers its search. The credit of all
 * customers is also set against a bare read of the open sales and their returns, so that the cost
 * of the work itself gets a limit of its own.
 */
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Sale } from '@/documents/trade'
import { go } from '@/frame/navigation/navigation'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import { viewElements } from '@/credit/creditSides'
import { openCreditReport } from '@/credit/creditReport'
import { paymentsQuerySvc } from '@/credit/paymentsQuerySvc'
import { keyPressLimits, mainDb, shown, slowestKeyPress, timed, type Measurements } from '../till'

let asked = 0

/** Nothing is found quickly, too. */
async function timeToFind(read: () => Promise<object | undefined>): Promise<number> {
  let found: object | undefined
  const time = await timed(async () => (found = await read()))
  if (!found || !Object.keys(found).length) throw new Error('The filled shop has no open credit')
  return time
}

const readAll = async () => (await paymentsQuerySvc.getAllPendingPayments())?.people

/** What the report must read in any case: the open sales and their returns. */
async function readOpenSales(): Promise<void> {
  const open = await pouchQuerySvc.queryDocs<Sale>(mainDb(), [], {
    'sales_info.pending_amount': { $gte: 1e-9 },
  })
  const returns = open.flatMap(({ mods }) => mods)
  await pouchQuerySvc.getBulkData('saleReturn_', returns, mainDb())
}

async function openReport(): Promise<void> {
  await openCreditReport(viewElements.customer)
  await shown('.data-table tbody tr td')
}

const typed = ['a', 'an', 'anu', 'anu ', 'anu r', '9', '98', '980', '9800', '']

export default {
  // Each time of another one: what was asked before is known.
  'What is owed to a supplier': {
    limit: 50,
    run: () => {
      const suppliers = supplierDataSvc.getAllSuppliers()
      // The counter lives as long as the page, so the rounds walk through the suppliers and begin
      // again after the last: with 40 of them, the 41st run asks for the first once more.
      const { person_id } = suppliers[asked++ % suppliers.length]!
      return timeToFind(() => paymentsQuerySvc.getPendingPaymentsForSupplier(person_id))
    },
  },
  'The credit of all customers, bare read': { run: () => timed(readOpenSales) },
  'The credit of all customers, worked out': { run: () => timeToFind(readAll) },
  'What that takes beyond two bare reads': {
    limit: 0,
    run: async () => {
      // If the bare read takes 100 ms and the full work 230, 30 are left over; 150 would give 0,
      // not -50. The limit of 0 is therefore kept as long as the work stays within twice the read.
      const bare = await timed(readOpenSales)
      return Math.max(0, (await timeToFind(readAll)) - 2 * bare)
    },
  },
  'The report of all receivables, until its first rows': {
    limit: 500,
    run: async () => {
      await go('app.payments')
      return timed(openReport)
    },
  },
  'A key press in the search of the receivables, the slowest of ten': {
    ...keyPressLimits,
    run: async () => {
      await openReport()
      return slowestKeyPress('Search Here', typed)
    },
  },
} satisfies Measurements
