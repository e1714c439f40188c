/*
 * Drives the paying of open bills, the report of who owes what and the reminders through their own
 * controllers, with the practice shop to answer them. The payment tests begin with pick, which
 * loads one person into the shared account and then enters the screen. Account, rootState and the
 * list of popups are shared by the tests, so each screen lives in an effect scope that is stopped
 * afterwards. Figures that settle after a payment is answered are polled rather than read once.
 */
import { mount } from '@vue/test-utils'
import { defineComponent, effectScope, h, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { router } from '@/frame/navigation/navigation'
import { provideScope } from '@/frame/navigation/screen'
import { defaultSettings } from '@/documents/defaultSettings'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups } from '@/frame/dialogs/popups'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import { startSupplierDataSvc, supplierDataSvc } from '@/people/supplierDataSvc'
import { paymentsQuerySvc } from './paymentsQuerySvc'
import CreditPaymentsCart from '@/screens/Payments/creditPaymentsCart.vue'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { visitor } from '../../server/testing'
import { getSMSMessage, sendCreditNotification } from './creditNotices'
import { adjustMonth, creditReceivableReportCntrlr, nameOf } from './creditReceivableReportCntrlr'
import type { PersonsCredit } from './creditReport'
import { billFacts, viewElements, type CreditSide } from './creditSides'
import { PaymentCntrlr, type PaymentScope } from './PaymentCntrlr'
import { paymentsControllerCommonSvc as account } from './paymentsControllerCommonSvc'
import { paymentsHome } from './paymentsHome'

const { shop } = usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startCustomerDataSvc()
  startSupplierDataSvc()
})

/**
 * With push replaced no screen is really opened. The tests read the name of the route that was
 * asked for last.
 */
const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
const lastOpened = () => (opened.mock.lastCall?.[0] as { name: string } | undefined)?.name

let screens: EffectScope
// The popups are emptied in place, since the imported array is the one that the code under test
// fills.
beforeEach(() => {
  screens = effectScope()
  openPopups.length = 0
})
// Stopping the scope ends the screen's listening for trades. Otherwise the screen of an earlier
// test would go on refreshing the shared account.
afterEach(() => screens.stop())

/**
 * A scope's run gives undefined only once it is stopped, and each test has a new one, hence the
 * assertion.
 */
const enter = (): PaymentScope => screens.run(() => PaymentCntrlr(createScope(rootState)))!

/** Somebody with several open bills, picked for a payment. */
async function pick(side: CreditSide): Promise<PaymentScope> {
  // More than one open bill is needed, so that one can be paid while another stays. If nobody has
  // that many, the destructuring throws and the test fails here.
  const { people } = (await side.allOpenCredit())!
  const [id] = Object.entries(people).find(([, { pendingTransactions }]) => pendingTransactions.length > 1)!
  const find = side.who === 'customer' ? customerDataSvc.getCustomerById : supplierDataSvc.getSupplierById
  await account.load(side, find(id)!)
  return enter()
}

it.each(Object.values(viewElements))(
  'pays a part of one bill of a $who, and leaves the others',
  async (side) => {
    const screen = await pick(side)
    const { pendingAmount = 0 } = account.paymentResp
    // Until bills are chosen by hand, the payment is for all that is open.
    expect(account.payingAmount).toBe(pendingAmount)

    screen.onpaymentSelectionTypeChange('Select Transaction Manually')
    expect(account.payingAmount).toBe(0)
    const [bill, other] = account.bills as [(typeof account.bills)[0], (typeof account.bills)[0]]
    // Add2payingAmount toggles: the second bill goes in and out again, which leaves only the first
    // to be paid.
    for (const touched of [bill, other, other]) screen.Add2payingAmount(touched)
    expect(account.payingAmount).toBe(billFacts(bill).open)

    // Both amounts land in one Cash row. Plain addition of 0.1 and 0.2 gives 0.30000000000000004,
    // so the 0.3 expected below holds only if the row is rounded.
    for (const amount of [0.1, 0.2]) screen.acceptPayment('Cash', amount)
    screen.acceptPayment('Cheque', 1)
    await screen.gotToCreditPayments('some of it')
    // The balance on the receipt is all that the person had open, not just the chosen bill. What
    // remains is that balance less 1.30.
    expect(screen.creditPaymentData).toMatchObject({
      paymentId: expect.any(Number),
      transaction_time: expect.stringMatching(/^\d{4}-/),
      employee: expect.any(String),
      payments: { Cash: 0.3, Cheque: 1 },
      paidAmount: 1.3,
      balanceCredit: pendingAmount,
      currentCreditAmt: Number((pendingAmount - 1.3).toFixed(2)),
    })
    const left = async () => (await side.openCredit(account.person!.person_id)).pendingAmount
    // The open credit may follow the payment a little later, so it is asked for until it equals
    // the figure on the receipt.
    await vi.waitUntil(async () => (await left()) === screen.creditPaymentData!.currentCreditAmt)
  },
)

it('takes exactly what is open, not a paisa more, and goes on after a refusal', async () => {
  const screen = await pick(viewElements.customer)
  // Zero is not more than the amount to be paid, so this passes the screen's own check and the
  // refusal comes out of the pay call.
  await screen.gotToCreditPayments('nothing at all')
  expect(openPopups).toMatchObject([{ title: 'ERROR' }])

  // Without a payment row there is nothing to lose by leaving.
  expect(rootState.wouldLose!('app.payments')).toBe(false)
  screen.acceptPayment('Cash', account.payingAmount)
  // One hundredth above the open amount is enough to be stopped before anything is sent.
  screen.acceptPayment('Cheque', 0.01)
  await screen.gotToCreditPayments('too much')
  expect(openPopups[1]!.text).toContain('please pay exact amount')
  expect(screen.creditPaymentData).toBeUndefined()

  screen.deletePayment('Cheque')
  expect(screen.amount_due).toBe(0)
  expect(rootState.wouldLose!('app.payments')).toBe(true)
  // The earlier refusals must have released the sender, or this call would not reach the server.
  await screen.gotToCreditPayments('all')
  expect(screen.creditPaymentData!.currentCreditAmt).toBe(0)
  // The rows are still there, but with a receipt at hand leaving loses nothing.
  expect(rootState.wouldLose!('app.payments')).toBe(false)
  screen.closeCreditPaymentReceiptModal()
  expect(lastOpened()).toBe('app.payments')
})

it('keeps the comment while another payment is added', async () => {
  const screen = await pick(viewElements.customer)
  screen.displayCreditPaymentCheckout()
  // The cart takes its scope from a component above it, so a small parent provides it.
  const page = mount(
    defineComponent(() => {
      provideScope(screen)
      return () => h(CreditPaymentsCart)
    }),
  )
  await page.get('textarea').setValue('Half of it by cheque')
  await page.get('.payments button').trigger('click')
  // The entry form takes the place of the textarea, so the comment survives only if it is kept
  // outside that element.
  expect(page.find('textarea').exists()).toBe(false)
  await page.get('.entry').trigger('submit')
  expect(page.get('textarea').element.value).toBe('Half of it by cheque')
  page.unmount()
})

it('takes a payment once, and gives its receipt as soon as an answer comes through', async () => {
  const screen = await pick(viewElements.customer)
  const { pendingAmount = 0 } = account.paymentResp
  const { fetch } = globalThis
  // The first six answers are thrown away after the request went through, so the server may have
  // acted although the screen hears of a failure. The seventh gets through.
  let lost = 6
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const reply = await fetch(url, init)
    if (String(url).includes('makeCustomerCreditPayment') && lost-- > 0)
      throw new TypeError('Failed to fetch')
    return reply
  })
  rootState.isLoggedIn = true
  screen.acceptPayment('Cash', 1)
  const paid = screen.gotToCreditPayments('')
  await vi.waitUntil(() => openPopups.length, 10_000)
  expect(openPopups[0]!.text).toContain('still on its way')
  await paid
  line.mockRestore()
  // The count falls by one for each matching request: six losses bring it from 6 to 0, and the
  // answer that arrives makes it -1. The notice has to be gone by then without being closed by
  // hand.
  expect([screen.creditPaymentData?.paidAmount, openPopups, lost]).toEqual([1, [], -1])
  // Seven requests may lower the open credit by 1 only once.
  await vi.waitFor(async () => {
    const { pendingAmount: left } = await viewElements.customer.openCredit(account.person!.person_id)
    expect(left).toBeCloseTo(pendingAmount - 1, 2)
  })
})

it('shows what is open still after a payment that somebody else took', async () => {
  const screen = await pick(viewElements.customer)
  const { pendingAmount = 0 } = account.paymentResp
  const { person, bills } = account
  const rest = billFacts(bills[0]!).open
  screen.onpaymentSelectionTypeChange('Select Transaction Manually')
  for (const bill of bills.slice(0, 2)) screen.Add2payingAmount(bill)

  // The other payment goes straight to the server, so this screen can learn of it only through the
  // news of a trade.
  const { call, logIn } = visitor(shop())
  await logIn('ravi')
  // This is the whole open amount of the first chosen bill, which therefore drops out of the
  // selection and leaves one of two.
  const theirs = {
    customerId: person!.person_id,
    payments: { Cash: rest },
    comment: '',
    pendingTransactions: [bills[0]],
  }
  await call('POST', 'sales/makeCustomerCreditPayment', theirs)
  await vi.waitUntil(() => account.selectedBills.length === 1)
  screen.acceptPayment('Cash', 1)
  await screen.gotToCreditPayments('')
  // The balance must come from the refreshed account. The amount read at the start would still
  // include what the others paid.
  expect(screen.creditPaymentData?.balanceCredit).toBeCloseTo(pendingAmount - rest, 2)
})

it('opens the report while registers are loading, and fills it when they are here', async () => {
  const home = screens.run(() => paymentsHome(createScope(rootState)))!
  // An entry here stands for a register that is still loading. The report then opens at once,
  // empty and without the overlay.
  rootState.databaseProgress = { maindb: { done: 1, total: 2 } }
  await home.openCreditReceivableReport()
  expect(lastOpened()).toBe('app.creditReceivableReport')
  expect(loadingOverlay.noticeText).toBeUndefined()
  const report = screens.run(() => creditReceivableReportCntrlr(createScope(rootState)))!
  expect(report.filteredDetails).toEqual([])
  // With the entry gone the report asks again by itself; nothing else in the test calls for it.
  delete rootState.databaseProgress.maindb
  await vi.waitFor(() => expect(report.filteredDetails.length).toBeGreaterThan(0))
})

it('lists who owes what, and finds them by what is not shown', async () => {
  const home = screens.run(() => paymentsHome(createScope(rootState)))!
  await home.openCreditReceivableReport()
  expect(lastOpened()).toBe('app.creditReceivableReport')
  const report = screens.run(() => creditReceivableReportCntrlr(createScope(rootState)))!
  const all = report.filteredDetails
  const { people } = (await paymentsQuerySvc.getAllPendingPayments())!
  // One row for each person, however many bills are open.
  expect(all).toHaveLength(Object.keys(people).length)

  report.creditsSelectionFilterModel = 'Crossed due Date'
  expect(report.filteredDetails).toEqual(all.filter(({ overDueDateAmt }) => overDueDateAmt > 0))
  report.creditsSelectionFilterModel = 'All'
  // The phone number is searched as well as the name. Others may match too, so the person need
  // only be among the results.
  report.creditSearch = all[0]!.customer!.phone
  expect(report.filteredDetails.map(nameOf)).toContain(nameOf(all[0]!))

  // Months count from 0, so this is January 2001. Nothing is open from then, yet the title names
  // the period.
  await report.getCreditReportByDate({ start_date: new Date(2001, 0, 1), end_date: new Date(2001, 0, 31) })
  expect(report.creditReport).toMatchObject({
    reportTitle: 'From 2001-01-01 To 2001-01-31',
    allCreditDetails: [],
  })
  // Without an end the period is not applied: everybody is listed, and the title stays empty
  // because the answer carries no dates.
  await report.getCreditReportByDate({ start_date: new Date(2001, 0, 1) })
  expect(report.creditReport.reportTitle).toBe('')
  expect(report.creditReport.allCreditDetails).toHaveLength(all.length)
})

// Two months before 31 December is 31 October. Two months before 30 April would be 30 February,
// and as February 2026 has 28 days, that runs on to 2 March.
it.each([
  ['2026-12-31', '2026-10-31'],
  ['2026-04-30', '2026-03-02'],
])('begins two months before %s on %s', (day, start) => {
  expect(adjustMonth(-2, new Date(`${day}T12:00`))).toEqual(new Date(`${start}T12:00`))
})

it('fills each placeholder of a reminder once, and none inside a name', () => {
  // The company contains the word DATE, which must stay, and the empty customer leaves its
  // placeholder standing. The second AMOUNT stays too, because its value is used up.
  const values = { AMOUNT: '1234.50 INR', COMPANY: 'DATE PALM', DATE: 'May 1', CUSTOMER: '' }
  expect(getSMSMessage('CUSTOMER: AMOUNT to COMPANY by DATE. AMOUNT', values)).toBe(
    'CUSTOMER: 1234.50 INR to DATE PALM by May 1. AMOUNT',
  )
})

it('reminds whoever can be reached, and names the others', async () => {
  const { people } = (await paymentsQuerySvc.getAllPendingPayments())!
  const [one, other] = Object.values(people) as [PersonsCredit, PersonsCredit]
  // The second person is a copy without phone and e-mail address, so the register itself keeps
  // both.
  const credits = [one, { ...other, customer: { ...other.customer!, phone: '', email: '' } }]
  rootState.mergedConfigurationsData = defaultSettings()
  await sendCreditNotification('SMS', credits)
  expect(openPopups.map(({ title }) => title)).toEqual(['SMS not enabled'])

  rootState.mergedConfigurationsData.enableSMS.value = true
  await sendCreditNotification('SMS', credits)
  // The unreachable are named before the sending starts, so the error stands ahead of the count.
  expect(openPopups.map(({ title }) => title).slice(1)).toEqual(['Error', '1 sms sent'])
  expect(openPopups[1]!.text).toContain('is not available or its a seller.')

  await sendCreditNotification('email', [
    { ...one, customer: { ...one.customer!, email: 'anu@example.com' } },
  ])
  expect(passingNotice.value?.text).toBe('Email sent to anu@example.com')
  // The address is not empty, so it counts as reachable, and the refusal comes up only when the
  // mail is sent.
  await sendCreditNotification('email', [{ ...one, customer: { ...one.customer!, email: 'nowhere' } }])
  expect(openPopups.at(-1)).toMatchObject({ title: 'Error', text: 'Please give an e-mail address' })
})
