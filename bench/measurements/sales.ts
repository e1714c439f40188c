import { customerDataSvc } from '@/people/customerDataSvc'
import { paymentsQuerySvc } from '@/credit/paymentsQuerySvc'
import { searchPause } from '@/sales/itemEntry'
import { openTill, plainCode, scanAtTill, slowestKeyPress, timed, type Measurements } from '../till'

const typed = ['p', 'pa', 'par', 'para', 'par', '8', '89', '890', 't', 'ta', 'tab']

/** Somebody who buys on credit. */
const debtor = () =>
  customerDataSvc.getAllCustomers().find(({ credit_balance }) => credit_balance > 0)!.person_id

export default {
  'The till, until it takes a scan': { limit: 200, run: () => timed(openTill) },
  'A scan, until its line stands on the bill': {
    limit: 100,
    run: async () => {
      await openTill()
      const code = plainCode()
      return timed(() => scanAtTill(code))
    },
  },
  "A key press in the till's search, without the pause that waits for more": {
    limit: 16,
    run: async () => {
      await openTill()
      return slowestKeyPress('Search Item', typed, searchPause)
    },
  },
  'What a customer owes': {
    limit: 50,
    run: () => timed(() => paymentsQuerySvc.getPendingPaymentsByCustomer(debtor())),
  },
} satisfies Measurements
