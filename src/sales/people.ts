import { watch } from 'vue'
import { salesServerApis } from '@/api/salesServerApis'
import { fullName, type Customer } from '@/documents/person'
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { customerDataSvc } from '@/people/customerDataSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { pickCustomer, withLoyaltyCheck } from '@/people/picks'
import { rootState } from '@/state/rootState'
import { bold, creditLimitRefusal, creditKinds, pickRefusal } from '@/credit/creditRules'
import { paymentsQuerySvc } from '@/credit/paymentsQuerySvc'
import { cartUse } from './cartUse'
import { paidBefore } from './currentSale'
import { isOnCredit } from '@/sharedRules/debts'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends People {}
}

/** Who buys, who sells, and how much credit the customer has left. */
export interface People {
  /** What the sale's customer owes already. */
  creditUsedAmount: number
  /** The registered customer who was found by the walk-in number. */
  custName: string

  openCustomerSelect(): void
  /** For callers to come: another customer, who is to collect loyalty points. */
  AddCustomer2SaleFrmCart(): void
  /** A number that exactly one registered customer has puts that customer on the sale. */
  setInvoiceCustomerNumber(number: string): void
  /** For callers to come: who sold, when it is not whoever is logged in. */
  setSalesEmployee(name: string): void
  /** For callers to come: whoever is logged in sells again. */
  resetEmployee(): void

  isSaleOnCredit(): boolean
  getPendingPaymentsByCustomer(customerId: string): Promise<void>
  validateCreditLimit(paymentType: string, amount: number): boolean
}

export function people(scope: SaleScreen): People {
  const { type: saleOnCredit, keepsPerson } = creditKinds.sale
  const isPaying = rootState.currentState === 'app.payment'

  async function setEmployee(employee_id: string, failure?: string): Promise<void> {
    try {
      await salesServerApis.addEmployee2SaleRestApi({ employee_id })
    } catch {
      if (failure) scope.showError({ title: 'server Error', text: failure })
    }
  }

  async function addCustomer2Sale(customer: Customer): Promise<void | false> {
    if (rootState.g_paymentType === saleOnCredit && !customer.allow_credit) {
      if (isPaying) {
        scope.showError({ title: 'ERROR', text: pickRefusal('Sale on Credit', customer) })
        return false
      }
      // Chosen earlier, and given up.
      delete rootState.g_paymentType
    }
    const sale = await salesServerApis.addCustomer2SaleApi({ customer_id: customer.person_id })
    if (typeof sale === 'string') throw sale
  }

  function openRegister(take: (customer: Customer) => unknown): void {
    if (scope.isSaleOnCredit()) return scope.showAlert({ title: bold('Message'), text: keepsPerson })
    void pickCustomer({ text: 'Add to Sale', take, backTo: rootState.currentState! })
  }

  // A new device learns last what is owed already.
  watch(
    () => rootState.areSalesArriving,
    () => void scope.getPendingPaymentsByCustomer(scope.sale.customer_id ?? ''),
  )

  return {
    creditUsedAmount: 0,
    custName: '',

    openCustomerSelect: () => openRegister(addCustomer2Sale),
    AddCustomer2SaleFrmCart: () => openRegister(withLoyaltyCheck(addCustomer2Sale)),

    setInvoiceCustomerNumber(number) {
      scope.holdCheckoutDetails({ invoiceCustomerNumber: number })
      const [customer, ...others] = customerDataSvc.getCustomersByPhone(number)
      if (customer && !others.length) {
        const { person_id: customer_id } = customer
        scope.custName = fullName(customer)
        scope.setInvoiceCustomerName(scope.custName)
        // Not mirrored: the field that is being typed in belongs to a sale without a registered customer.
        void scope.changeSale(
          () => salesServerApis.addCustomer2SaleApi({ customer_id }),
          () => {},
        )
      } else if (scope.custName) {
        scope.custName = ''
        scope.setInvoiceCustomerName('')
        scope.removeCustomer()
      }
    },

    setSalesEmployee(name) {
      if (COMMONFUNC.validateEmp(name, employeeDataSvc.getAllEmployees()).length)
        return void setEmployee(name, 'Failed to add employee ')
      scope.showError({ title: 'Invalid Employee', text: "Employee does't Exist" })
    },
    resetEmployee: () => void setEmployee(''),

    isSaleOnCredit: () => isOnCredit(scope.sale.payments, saleOnCredit),

    async getPendingPaymentsByCustomer(customerId) {
      const { pendingAmount = 0 } = await paymentsQuerySvc.getPendingPaymentsByCustomer(customerId)
      // Another customer may have come onto the sale meanwhile.
      if (scope.sale.customer_id !== customerId) return
      const ownCredit = cartUse().opened?.customer_id === customerId ? paidBefore(saleOnCredit) : undefined
      scope.creditUsedAmount = pendingAmount - (ownCredit?.payment_amount ?? 0)
    },

    validateCreditLimit(paymentType, amount) {
      if (paymentType !== saleOnCredit) return true
      const { customer: person, customer_credit_limit: creditLimit, total = 0, payments = [] } = scope.sale
      const bill = { person, creditLimit, creditUsed: scope.creditUsedAmount, total, payments }
      const refusal = creditLimitRefusal(creditKinds.sale, bill, amount)
      if (!refusal) return true
      scope.showAlert({ title: bold('Warning'), text: refusal })
      return false
    },
  }
}
