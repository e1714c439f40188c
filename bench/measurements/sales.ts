/*
 * Measures the till where sales are made: how soon it opens, how soon a scanned item stands on the
 * bill, how fast its search answers, and how long it takes to find what a customer owes.
 */
import { customerDataSvc } from '@/people/customerDataSvc'
import { paymentsQuerySvc } from '@/credit/paymentsQuerySvc'
import { searchPause } from '@/sales/itemEntry'
import {
  keyPressLimits,
  openTill,
  plainCode,
  scanAtTill,
  slowestKeyPress,
  timed,
  type Measurements,
} from '../till'

const typed = ['p', 'pa', 'par', 'para', 'par', '8', '89', '890', 't', 'ta', 'tab']

/** Somebody who buys on credit. */
const debtor = () =>
  customerDataSvc.getAllCustomers().find(({ credit_balance }) => credit_balance > 0)!.person_id

async function scanAfter(pause: number): Promise<number> {
  // The code is picked before the till opens, so that the search for it does not delay a scan that
  // should come right after.
  const code = plainCode()
  await openTill()
  if (pause) await new Promise((resolve) => setTimeout(resolve, pause))
  return timed(() => scanAtTill(code))
}

export default {
  'The till, until it takes a scan': { limit: 200, run: () => timed(openTill) },
  'A scan as the till opens, until its line stands on the bill': { limit: 100, run: () => scanAfter(0) },
  'A scan at a till that stands open': { limit: 50, run: () => scanAfter(1500) },
  "A key press in the till's search, without the pause that waits for more": {
    ...keyPressLimits,
    run: async () => {
      await openTill()
      return slowestKeyPress('Search Item', typed, searchPause)
    },
  },
  'What a customer owes': {
    limit: 50,
    // The debtor is looked up inside the timed function, so the walk through the customers counts
    // too.
    run: () => timed(() => paymentsQuerySvc.getPendingPaymentsByCustomer(debtor())),
  },
} satisfies Measurements
