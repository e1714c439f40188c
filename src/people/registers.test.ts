/*
 * Drives the customer and supplier registers through their controllers, with no page drawn, on the
 * data of a practice shop. A test opens a register inside an effect scope, works on its fields and
 * methods as a form would, and reads the outcome from the scope, the data services, `rootState` or
 * the open popups. What is saved reaches the collections some time after the call, so tests wait
 * with `eventually` before they rely on it. Where a method waits for a popup, the order is to call
 * it, answer, and only then await it.
 */
import { effectScope } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { exportImportDataSvc } from '@/api/exportImportDataSvc'
import { settingsServerApis } from '@/api/settingsServerApis'
import { startStateCodes } from '@/connection/stateCodes'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { modals } from '@/frame/dialogs/modals'
import type { Customer } from '@/documents/person'
import { go, stateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { openPopups } from '@/frame/dialogs/popups'
import { calendarText, calendarValue } from '@/frame/widgets/calendarText'
import { lineEnd } from '@/frame/writing/csv'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { customerDataSvc, startCustomerDataSvc } from './customerDataSvc'
import { CustomersCntrlr, type CustomersScope } from './CustomersCntrlr'
import { installCustomerDetails } from './customerDetails'
import { pickCustomer, withLoyaltyCheck } from './picks'
import { startSupplierDataSvc, supplierDataSvc } from './supplierDataSvc'
import { SuppliersCntrlr, type SuppliersScope } from './SuppliersCntrlr'

usePracticeShop(() => {
  startStateCodes()
  startCustomerDataSvc()
  startSupplierDataSvc()
})

/**
 * Begins as an empty scope, so that `afterEach` has something to stop even after a test that
 * opened no register.
 */
let screen = effectScope()
afterEach(() => {
  screen.stop()
  // The list of popups outlives a test. One left over would be counted, or taken for the newest,
  // by the next.
  openPopups.splice(0)
})
/** Opens a register as it opens after the screen that is named. */
function open<Scope>(controller: (scope: RootState) => Scope, from: StateName = 'app.items'): Scope {
  // Comes before the controller runs, because `dropStalePicks` reads it while a register is being
  // installed.
  rootState.previousState = from
  screen = effectScope()
  // Running inside the scope ties the `onScopeDispose` of `installPicks` to it, so stopping
  // `screen` counts as leaving the register.
  return screen.run(() => controller(createScope(rootState)))!
}

/**
 * Needs an open popup, and closes the newest one: with none there it throws.
 */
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
    // The stored date becomes a Date object and the comment an empty text. `isSamePerson` compares
    // dates by their milliseconds and leaves out empty texts, so neither counts as a change.
    scope.ElementStruct.birth_date = new Date(scope.ElementStruct.birth_date!) as never
    scope.ElementStruct.comments = ''
    await scope.showDetails()
    expect([scope.isDisabled, scope.formTitle]).toEqual([true, 'Detail of Anu'])

    scope.editPerson()
    scope.ElementStruct.last_name = 'Other'
    // Not awaited yet: the promise waits for the answer given next. Refusing keeps the form open
    // with 'Other' in it, confirming brings back 'Rao'.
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
    // With no balance the refusal no longer applies. The first popup was never closed, so a second
    // one makes two.
    scope.ElementStruct.credit_balance = null as never
    await scope.confirmDelete()
    expect(openPopups).toHaveLength(2)
  })

  it('creates somebody once, from an empty record, however often one taps', async () => {
    await scope.openModal()
    expect(scope.ElementStruct).toMatchObject({ person_id: '', first_name: '', gender: '0', tags: [] })
    Object.assign(scope.ElementStruct, { first_name: 'Twice', phone_number: '9700000002' })
    // Fourteen characters, one short of the fifteen that are asked for.
    scope.ElementStruct.gstin_number = '29ABCDE1234F1Z'
    await scope.doAction()
    expect(lastText()).toBe('GSTIN should be exactly 15 letters')
    scope.ElementStruct.gstin_number = ''
    // Both calls start before the server has answered either. `savePerson` turns the second away
    // while `elementAddCall` is set, which leaves one customer with this number.
    await Promise.all([scope.doAction(), scope.doAction()])
    // The inner quotation marks belong to the text, since `savePerson` passes the message through
    // `JSON.stringify`.
    expect(scope.saveResultMsg).toBe('"Customer saved"')
    expect(modals.some(({ shown }) => shown)).toBe(false)
    await eventually(() => expect(customerDataSvc.getCustomersByPhone('9700000002')).toHaveLength(1))
  })

  it('leaves the next form open when the answer to the last one comes late', async () => {
    const pick = (scope.pickPerson = vi.fn())
    await scope.openModal()
    scope.ElementStruct.first_name = 'Late'
    // The save is left running while its form is closed and a new one opened. `savePerson`
    // remembers at its start which form was in front, so the late answer must not close the new
    // one.
    const saving = scope.doAction()
    void scope.closeModal()
    await scope.openModal()
    await saving
    await eventually(() => expect(customerDataSvc.getAllCustomers().at(-1)!.first_name).toBe('Late'))
    expect(modals.some(({ shown }) => shown)).toBe(true)
    expect(pick).not.toHaveBeenCalled()
  })

  it('changes nothing but what was typed: another till may have been quicker', async () => {
    scope.editPerson()
    scope.ElementStruct.comments = 'Calls first'
    // Plays the other till: the city changes on the server while the open form still holds the old
    // one.
    await customerDataSvc.updateCustomer({ ...customerDataSvc.getCustomerById('3')!, city_name: 'Hubli' })
    // Without this wait the form might be saved before the other change has arrived, and the test
    // would prove nothing about keeping it.
    await eventually(() => expect(customerDataSvc.getCustomerById('3')!.city_name).toBe('Hubli'))
    await scope.doAction()
    await eventually(() =>
      expect(customerDataSvc.getCustomerById('3')).toMatchObject({
        city_name: 'Hubli',
        comments: 'Calls first',
      }),
    )
  })

  it('does the same in the short form of the screens that take orders', async () => {
    // Runs in the scope that `beforeEach` opened, so it is stopped along with the register.
    const details = screen.run(() => installCustomerDetails(installCommonToolkit(createScope(rootState))))!
    details.showCustomerDetails(customerDataSvc.getCustomerById('3')!)
    details.myCustomer.comments = 'Rings twice'
    await customerDataSvc.updateCustomer({ ...customerDataSvc.getCustomerById('3')!, city_name: 'Udupi' })
    await eventually(() => expect(customerDataSvc.getCustomerById('3')!.city_name).toBe('Udupi'))
    await details.updateCustomer()
    await eventually(() =>
      expect(customerDataSvc.getCustomerById('3')).toMatchObject({
        city_name: 'Udupi',
        comments: 'Rings twice',
      }),
    )
  })

  it('tells of a number that another customer has, not of one’s own', () => {
    scope.editPerson()
    expect(scope.numberExistMessage).toBe('')
    // Borrows the number of the first customer who is not the one in the form. The message is read
    // straight after, with no wait in between.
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
  // `savePerson` returns at the refusal, before it gets to the message of success.
  expect(scope.saveResultMsg).toBe('')
})

it('tells of a bank account that another supplier has, not of one’s own', async () => {
  const scope: SuppliersScope = open(SuppliersCntrlr)
  const account_number = '50100777'
  // Searches by the account number, so it finds nobody until the save has come back into the
  // collection.
  const holder = () => supplierDataSvc.getAllSuppliers().find((one) => one.account_number === account_number)
  await scope.showPerson(supplierDataSvc.getAllSuppliers()[0]!)
  scope.editPerson()
  scope.ElementStruct.account_number = account_number
  await scope.doAction()
  await eventually(() => expect(holder()).toBeDefined())
  // The holder is now the supplier in the form, and `accountComplaint` is silent where both ids
  // are the same. The new form below has another id, so the same number is complained about there.
  expect(scope.accountExistMessage).toBe('')
  await scope.addNewsuppliers()
  expect(scope.accountExistMessage).toBe('')
  scope.ElementStruct.account_number = account_number
  expect(scope.accountExistMessage).toContain('already exists')
})

// One zone lies far behind UTC and one far ahead, so a day that slips in either direction shows.
// Each has its own phone number, which keeps the counts below apart.
it.each([
  ['Pacific/Honolulu', '9700000003'],
  ['Pacific/Auckland', '9700000004'],
])('exports a birthday as the day in %s, and imports it as the same one', async (timezone, phone_number) => {
  const settings = await settingsServerApis.getApplicationSettingsApi()
  settings.dateTime.timezone = timezone
  await settingsServerApis.updateApplicationSettingsApi(settings)
  rootState.mergedConfigurationsData = settings
  const birth_date = calendarValue('1985-03-01')!.toISOString()
  await customerDataSvc.createCustomer({ first_name: 'Typed', phone_number, birth_date })
  const bornThen = () => customerDataSvc.getCustomersByPhone(phone_number)
  await eventually(() => expect(bornThen()).toHaveLength(1))

  // Keeps the file from being written and catches its text, which is the first argument.
  const save = vi.spyOn(exportImportDataSvc, 'saveCSVFile').mockResolvedValue()
  const scope = open(CustomersCntrlr)
  await scope.exportFile()
  const [header, ...rows] = save.mock.lastCall![0].split(lineEnd)
  const row = rows.find((row) => row.includes(phone_number))!
  expect(row).toContain('1985-03-01')
  // Leaves the bare day, as somebody writing the file by hand would enter it. 10:00 UTC still
  // falls on 1 March in both zones: midnight in Honolulu, late evening in Auckland.
  const written = row.replaceAll('Typed', 'Written').replace('1985-03-01T10:00Z', '1985-03-01')
  await scope.uploadFile([header, row.replaceAll('Typed', 'Imported'), written].join(lineEnd))
  // The typed, the imported and the written one share the phone number, so there are three. A set
  // of their days with a single entry then shows that all agree.
  await eventually(() => expect(bornThen()).toHaveLength(3))
  const days = bornThen().map((one) => calendarText(one.birth_date, 'date'))
  expect(new Set(days)).toEqual(new Set(['1985-03-01']))
  // `rootState` is shared, so these settings would otherwise reach the tests that follow.
  rootState.mergedConfigurationsData = undefined
})

describe('picking a customer', () => {
  // A function, so that the customer is looked up while a test runs and not while the tests are
  // being collected.
  const anu = () => customerDataSvc.getCustomerById('3')!
  async function askFrom(backTo: StateName, take: (customer: Customer) => unknown, from?: StateName) {
    // The pick travels in the parameters of the state, which `installPicks` reads once, on
    // opening. The way there must therefore be finished first.
    await pickCustomer({ text: 'Add to Sale', take, backTo }, from)
    return open(CustomersCntrlr, backTo)
  }

  it('hands over whoever was picked, and goes on where it was asked to', async () => {
    const take = vi.fn()
    const scope = await askFrom('app.cart', take)
    expect(scope.pickText).toBe('Add to Sale')
    await scope.pickPerson(anu())
    expect(take).toHaveBeenCalledExactlyOnceWith(anu())
    expect(rootState.currentState).toBe('app.cart')
    expect(stateParams().picked).toEqual(anu())
    // Opened again without a pick, the register offers no button.
    await go('app.customers')
    expect(open(CustomersCntrlr).pickText).toBeUndefined()
  })

  it('hands over who is entered on the way, another one of the same name included', async () => {
    const take = vi.fn()
    const scope = await askFrom('app.cart', take)
    await scope.openModal()
    Object.assign(scope.ElementStruct, { first_name: anu().first_name, last_name: anu().last_name })
    await scope.doAction()
    await eventually(() => expect(rootState.currentState).toBe('app.cart'))
    expect(take).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ first_name: 'Anu' }))
    // Anu has the id '3', so finding the new customer again by name could have handed over the
    // wrong one.
    expect(take.mock.lastCall![0].person_id).not.toBe('3')
  })

  // False keeps the register open without a word, while a rejection goes through `handleError` and
  // shows one popup.
  it.each([
    ['was refused in words of its own', () => false, 0],
    ['failed', () => Promise.reject('No such order'), 1],
  ])('stays open when the pick %s', async (_what, take, popups) => {
    const scope = await askFrom('app.cart', take)
    await scope.pickPerson(anu())
    expect([rootState.currentState, openPopups.length]).toEqual(['app.customers', popups])
  })

  it.each([
    [true, 'app.cart'],
    [false, 'app.customers'],
  ])('asks about one who collects no loyalty points: OK %s leads to %s', async (isOk, state) => {
    const take = vi.fn()
    const scope = await askFrom('app.cart', withLoyaltyCheck(take))
    const picked = scope.pickPerson({ ...anu(), loyalty: 0 })
    // `withLoyaltyCheck` awaits `take` before it asks, so the popup is not there yet when
    // `pickPerson` returns its promise. That is also why `take` has run once whatever the answer.
    await vi.waitUntil(() => openPopups.length)
    answer(isOk)
    await picked
    expect([take.mock.calls.length, rootState.currentState]).toEqual([1, state])
  })

  // `from` goes before `backTo`: the first row has none and returns to the cart, the second
  // returns to 'app.payments' although the pick would lead to 'app.paymentsView'.
  it.each<[StateName, StateName | undefined, StateName]>([
    ['app.cart', undefined, 'app.cart'],
    ['app.paymentsView', 'app.payments', 'app.payments'],
  ])('leads back from a pick for %s asked from %s to %s', async (backTo, from, expected) => {
    await askFrom(backTo, () => {}, from)
    await rootState.goBack()
    expect(rootState.currentState).toBe(expected)
  })
})

it('leads from the device’s back button of a CRM app to its own home', async () => {
  const { appName } = APPCONFIG
  APPCONFIG.appName = 'crm'
  await go('app.customers')
  open(CustomersCntrlr)
  // True stands for the device's button. With neither a pick nor `from`, the home of the app
  // decides.
  await rootState.goBack(true)
  expect(rootState.currentState).toBe('app.promo')
  APPCONFIG.appName = appName
})
