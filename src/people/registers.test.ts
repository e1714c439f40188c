import { effectScope } from 'vue'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { startStateCodes } from '@/connection/stateCodes'
import { modals } from '@/frame/modals'
import { go } from '@/frame/navigation'
import type { StateName } from '@/frame/navigationStates'
import { openPopups } from '@/frame/popups'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { customerDataSvc, startCustomerDataSvc } from './customerDataSvc'
import { CustomersCntrlr, type CustomersScope } from './CustomersCntrlr'
import { startSupplierDataSvc, supplierDataSvc } from './supplierDataSvc'
import { SuppliersCntrlr, type SuppliersScope } from './SuppliersCntrlr'

usePracticeShop(() => {
  startStateCodes()
  startCustomerDataSvc()
  startSupplierDataSvc()
})

let screen = effectScope()
afterEach(() => {
  screen.stop()
  openPopups.splice(0)
})
/** Opens a register as it opens after the screen that is named. */
function open<Scope>(controller: (scope: RootState) => Scope, from: StateName = 'app.items'): Scope {
  rootState.previousState = from
  screen = effectScope()
  return screen.run(() => controller(createScope(rootState)))!
}

const answer = (isOk: boolean) => openPopups.at(-1)!.close(isOk)
const lastText = () => String(openPopups.at(-1)?.text)

describe('the form of a person', () => {
  let scope: CustomersScope
  beforeEach(async () => {
    scope = open(CustomersCntrlr)
    await scope.showPerson(customerDataSvc.getCustomerById('3')!)
  })

  it('takes changes back only when asked, and a date looked at is no change', async () => {
    scope.editPerson()
    scope.ElementStruct.birth_date = new Date(scope.ElementStruct.birth_date!) as never
    scope.ElementStruct.comments = ''
    await scope.showDetails()
    expect([scope.isDisabled, scope.formTitle]).toEqual([true, 'Detail of Anu'])

    scope.editPerson()
    scope.ElementStruct.last_name = 'Other'
    const cancelled = scope.showDetails()
    answer(false)
    await cancelled
    expect([scope.isDisabled, scope.ElementStruct.last_name]).toEqual([false, 'Other'])
    const confirmed = scope.showDetails()
    answer(true)
    await confirmed
    expect([scope.isDisabled, scope.ElementStruct.last_name]).toEqual([true, 'Rao'])
  })

  it('keeps somebody who owes something', async () => {
    await scope.confirmDelete()
    expect(lastText()).toBe('This customer is having credit balance')
    scope.ElementStruct.credit_balance = null as never
    await scope.confirmDelete()
    expect(openPopups).toHaveLength(2)
  })

  it('creates somebody once, from an empty record, however often one taps', async () => {
    await scope.openModal()
    expect(scope.ElementStruct).toMatchObject({ person_id: '', first_name: '', gender: '0', tags: [] })
    Object.assign(scope.ElementStruct, { first_name: 'Twice', phone_number: '9700000002' })
    scope.ElementStruct.gstin_number = '29ABCDE1234F1Z'
    await scope.doAction()
    expect(lastText()).toBe('GSTIN should be exactly 15 letters')
    scope.ElementStruct.gstin_number = ''
    await Promise.all([scope.doAction(), scope.doAction()])
    expect(scope.saveResultMsg).toBe('"Customer saved"')
    expect(modals.some(({ shown }) => shown)).toBe(false)
    await eventually(() => expect(customerDataSvc.getCustomersByPhone('9700000002')).toHaveLength(1))
  })

  it('changes nothing but what was typed: another till may have been quicker', async () => {
    scope.editPerson()
    scope.ElementStruct.comments = 'Calls first'
    await customerDataSvc.updateCustomer({ ...customerDataSvc.getCustomerById('3')!, city_name: 'Hubli' })
    await eventually(() => expect(customerDataSvc.getCustomerById('3')!.city_name).toBe('Hubli'))
    await scope.doAction()
    await eventually(() =>
      expect(customerDataSvc.getCustomerById('3')).toMatchObject({
        city_name: 'Hubli',
        comments: 'Calls first',
      }),
    )
  })

  it('tells of a number that another customer has, not of one’s own', () => {
    scope.editPerson()
    expect(scope.numberExistMessage).toBe('')
    scope.ElementStruct.phone_number = customerDataSvc
      .getAllCustomers()
      .find((c) => c.person_id !== '3')!.phone_number!
    expect(scope.numberExistMessage).toContain('already exists')
  })
})

it('shows why the server refuses a supplier, and keeps the form', async () => {
  const scope: SuppliersScope = open(SuppliersCntrlr)
  await scope.addNewsuppliers()
  await scope.doAction()
  expect(lastText()).toBe('Please enter a name')
  expect(scope.saveResultMsg).toBe('')
})

describe('picking a customer', () => {
  const anu = () => customerDataSvc.getCustomerById('3')!
  const askFrom = async (state: StateName, flags: object): Promise<CustomersScope> => {
    await go(state)
    Object.assign(rootState, { callBackState: state, ...flags })
    await go('app.customers')
    return open(CustomersCntrlr, state)
  }

  it('forgets a pick that was asked for elsewhere', () => {
    const all = { isAddCustomer2Sale: true, isAddCustomer2Payment: true, isAddCustomer4Orders: true }
    Object.assign(rootState, all)
    expect(open(CustomersCntrlr, 'app.sales').picks.map(({ text }) => text)).toEqual(['Add to Sale'])
    Object.assign(rootState, all)
    expect(open(CustomersCntrlr, 'app.items').picks).toEqual([])
  })

  it('puts the customer on the sale and returns to it', async () => {
    const scope = await askFrom('app.sales', { isAddCustomer2Sale: true, isAddCustomer2Payment: true })
    await scope.addCustomer2Sale(anu())
    expect(rootState).toMatchObject({
      currentState: 'app.sales',
      isAddCustomer2Sale: false,
      isAddCustomer2Payment: false,
    })
  })

  it('refuses who may not buy on credit, while that is how it is paid', async () => {
    const scope = await askFrom('app.payment', { isAddCustomer2Sale: true, g_paymentType: 'Sale on credit' })
    await scope.addCustomer2Sale({ ...anu(), allow_credit: '' })
    expect(lastText()).toBe(
      'Sale on Credit is not allowed for Anu Rao. Please update the credit details and try again. ',
    )
    expect(rootState).toMatchObject({ currentState: 'app.customers', isAddCustomer2Sale: true })
    await scope.addCustomer2Sale(anu())
    expect(rootState.currentState).toBe('app.payment')
  })

  it('leaves a table order as it was when the server refuses', async () => {
    const scope = await askFrom('app.takeOrder', { isAddCustomer4Orders: true, custName4order: 'Before' })
    await scope.addCustomer4Orders({ ...anu(), person_id: 'nobody' })
    expect(rootState).toMatchObject({ custName4order: 'Before', isAddCustomer4Orders: true })
    expect(rootState.currentTableOrder).toBeUndefined()
  })

  it.each<[StateName | '', object, boolean, StateName]>([
    ['app.sales', {}, false, 'app.sales'],
    ['app.sales', {}, true, 'app.sales'],
    ['app.paymentsView', { isAddCustomer2Payment: true }, false, 'app.payments'],
    ['app.paymentsView', {}, false, 'app.permitted_modules'],
    ['app.takeOrder', {}, false, 'app.permitted_modules'],
    ['', {}, true, 'app.permitted_modules'],
  ])('goes back from %j with %j (device: %s) to %s', async (callBackState, flags, byDevice, expected) => {
    open(CustomersCntrlr, 'app.payments')
    Object.assign(rootState, { callBackState, isAddCustomer2Sale: true, ...flags })
    await rootState.goBack(byDevice)
    expect(rootState).toMatchObject({ currentState: expected, isAddCustomer2Sale: false })
  })
})

it('leads from the device’s back button of a CRM app to its own home', async () => {
  const { appName } = APPCONFIG
  APPCONFIG.appName = 'crm'
  open(CustomersCntrlr)
  await rootState.goBack(true)
  expect(rootState.currentState).toBe('app.promo')
  APPCONFIG.appName = appName
})

it('picks a supplier for the purchase before one for a payment', async () => {
  await go('app.cartReceive')
  const both = { isAddSupplier2Rec: true, isAddSupplier2Payment: true, callBackState: 'app.cartReceive' }
  const scope = open(SuppliersCntrlr, 'app.cartReceive')
  Object.assign(rootState, both)
  await scope.picks[0]!.pick(supplierDataSvc.getSupplierById('4')!)
  expect(rootState).toMatchObject({ isAddSupplier2Rec: false, isAddSupplier2Payment: true })
})
