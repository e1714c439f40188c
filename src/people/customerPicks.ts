/*
 * Lets the customer register serve as a picker for other screens. A caller sets one of the
 * `isAdd…` flags in `rootState`, and `picks` turns the flags that are set into actions offered for
 * each customer. The chosen action hands the customer over, through the server or through shared
 * state, and then goes to `callBackState`. Leaving without a pick runs `goBack`, which clears the
 * customer flags and works out the way back.
 */
import { customersServerApis } from '@/api/customersServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { fullName, type Customer } from '@/documents/person'
import type { CommonToolkit } from '@/frame/commonControllerValidationSvc'
import { go, stateParams } from '@/frame/navigation'
import type { StateName } from '@/frame/navigationStates'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { PersonPick } from './listedPerson'
import { creditRefusal, dropStalePicks, paymentPersons, type PickCallers } from './pickFlags'

declare module '@/state/rootState' {
  interface RootState {
    /** The table order that is being served. */
    currentTableOrder?: { customer_id?: string }
    custName4order?: string
    /** The take-order screen leaves `custName4order` as the pick has set it. */
    iscust4orderChanged?: boolean
    /** Whom a new loyalty card is for. */
    giftCustomer_id?: Customer
  }
}

const tills: StateName[] = [
  'app.abstractSales',
  'app.sales',
  'app.cart',
  'app.takeAway',
  'app.takeOrder',
  'app.restaurantCart',
  'app.payment',
  'app.checkOut',
]

/**
 * For each flag, the screens that may ask for such a pick; `dropStalePicks` gets this when the
 * register is set up.
 */
const callers: PickCallers = {
  isAddCustomer2Sale: tills,
  isAddDoctor2Sale: tills,
  isAddCustomer2Payment: ['app.payments'],
  isAddCustomer4Orders: [
    'app.takeOrder',
    'app.restaurantCart',
    'app.restaurantpayment',
    'app.restaurantcheckOut',
  ],
  isAddCustomer2customersLoyality: ['app.customersLoyality'],
}

/**
 * The callers that `goBack` returns to directly. The type admits `''` and `undefined` so that
 * `callBackState` can be looked up as it is.
 */
const returnsTo: (StateName | '' | undefined)[] = [
  'app.sales',
  'app.takeAway',
  'app.abstractSales',
  'app.payment',
  'app.checkOut',
  'app.cart',
  'app.payments',
  'app.creditPayments',
]

const clearPicks = () =>
  Object.assign(rootState, {
    isAddCustomer4Orders: false,
    isAddCustomer2Sale: false,
    isAddCustomer2Payment: false,
    isAddCustomer2customersLoyality: false,
  })

/**
 * An unset or empty `callBackState` leads to the module menu.
 */
const callBack = () => go(rootState.callBackState || 'app.permitted_modules')

/** Where back leads from the register, and what is left of the pick then. */
function goBack(byDevice: boolean): Promise<void> {
  // Read before `clearPicks`, which resets `isAddCustomer2Payment` although the branch below still
  // needs it.
  const { callBackState, isAddCustomer2Payment, previousState } = rootState
  clearPicks()
  if (callBackState === 'app.paymentsView') {
    rootState.callBackState = previousState
    return go(isAddCustomer2Payment ? 'app.payments' : 'app.permitted_modules')
  }
  // The way back moves up one step: with `callBackState` `app.cart` and `previousState`
  // `app.sales`, this goes to the cart and leaves `app.sales` as the next `callBackState`.
  if (returnsTo.includes(callBackState)) {
    rootState.callBackState = previousState
    return go(callBackState as StateName)
  }
  return go(byDevice && APPCONFIG.appName === 'crm' ? 'app.promo' : 'app.permitted_modules')
}

/** Other screens open the customer register to have somebody picked: for a sale, a payment, an order or a card. */
export function installCustomerPicks<S extends RootState & CommonToolkit>(screen: S) {
  dropStalePicks(callers)
  // The screen that opened the register by its own menu is the way back from there.
  const { from } = stateParams()
  // The device's own back button passes `true` and so skips `from`.
  rootState.goBack = (byDevice = false) => (from && !byDevice ? go(from) : goBack(byDevice))

  const scope = install(screen, {
    /** What can be done with each customer of the list, in place of opening them. */
    get picks(): PersonPick<Customer>[] {
      const picks: [boolean | undefined, PersonPick<Customer>][] = [
        [scope.isAddCustomer2Sale, { text: 'Add to Sale', pick: scope.addCustomer2Sale }],
        [scope.isAddCustomer2Payment, { text: 'Add to Payment', pick: scope.addCustomer2Payments }],
        [scope.isAddCustomer4Orders, { text: 'Add Customer to Order', pick: scope.addCustomer4Orders }],
        [
          scope.isAddCustomer2customersLoyality,
          { text: 'Add to Loyalty', pick: scope.addCustomer2customersLoyality },
        ],
      ]
      // An unset flag adds nothing, so the list is empty when nobody asked for a pick; with only
      // `isAddCustomer2Sale` set it holds just "Add to Sale".
      return picks.flatMap(([isWanted, pick]) => (isWanted ? pick : []))
    },

    async addCustomer2Sale(customer: Customer): Promise<void> {
      // Refused before any request, so the sale stays as it was and another customer can be
      // picked.
      if (rootState.g_paymentType === 'Sale on credit' && !customer.allow_credit)
        return scope.showErrorPopUp(creditRefusal('Sale on Credit', customer), 'ERROR')
      try {
        const sale = await salesServerApis.addCustomer2SaleApi({ customer_id: customer.person_id })
        // A reply that is a string is handled as an error. The flag is then still set, so the pick
        // stays open.
        if (typeof sale === 'string') return scope.handleError(sale)
        rootState.isAddCustomer2Sale = false
        await callBack()
      } catch (error) {
        scope.handleError(error)
      }
    },

    async addCustomer2Payments(customer: Customer): Promise<void> {
      // Sends no request: the payment screen's customer is handed over in `paymentPersons`.
      paymentPersons.customer = customer
      rootState.isViewPayment = true
      clearPicks()
      await callBack()
    },

    async addCustomer4Orders(customer: Customer): Promise<void> {
      const customer_id = customer.person_id
      try {
        await customersServerApis.addCustomer2OrdersApi({ customer_id })
      } catch (error) {
        // Returns before shared state is touched, so a failed request leaves the order's customer
        // and the pick as they were.
        return scope.handleError(error)
      }
      // The spread keeps what else the order holds, and also works when there is no current order
      // yet.
      rootState.currentTableOrder = { ...rootState.currentTableOrder, customer_id }
      rootState.custName4order = fullName(customer)
      rootState.iscust4orderChanged = true
      clearPicks()
      await callBack()
    },

    async addCustomer2customersLoyality(customer: Customer): Promise<void> {
      rootState.giftCustomer_id = customer
      await callBack()
    },
  })
  return scope
}
