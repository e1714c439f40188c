/*
 * Measures how soon the Customers screen shows rows, how fast its search answers, and what one
 * lookup by phone number costs.
 */
import { go } from '@/frame/navigation/navigation'
import { customerDataSvc } from '@/people/customerDataSvc'
import { keyPressLimits, open, slowestKeyPress, timed, type Measurements } from '../till'

const openCustomers = () => open('app.customers', '.register .row')

const typed = ['a', 'an', 'anu', 'anu ', 'anu r', '9', '98', '980', '9800', '']

export default {
  'The Customers screen, until its first rows': {
    limit: 100,
    run: async () => {
      await go('app.permitted_modules')
      return timed(openCustomers)
    },
  },
  'A key press in its search, the slowest of ten': {
    ...keyPressLimits,
    run: async () => {
      await openCustomers()
      return slowestKeyPress('Search Customer', typed)
    },
  },
  'Who has a phone number': {
    limit: 1,
    run: () => {
      const numbers = customerDataSvc.getAllCustomers().map(({ phone_number }) => phone_number!)
      // The method is handed over bare, so it must work without its object as this. The result is
      // a mean: 5,000 lookups in 500 ms count as 0.1 ms.
      return timed(() => numbers.forEach(customerDataSvc.getCustomersByPhone)).then(
        (time) => time / numbers.length,
      )
    },
  },
} satisfies Measurements
