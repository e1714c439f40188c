/*
 * Drives the reports controller as a user would, against a practice shop. One helper builds a
 * screen for a navigation state, the other fills in the input form and returns the finished
 * report. Router pushes are replaced by that first helper, so showing a report swaps the current
 * screen for a new one. Tests therefore read the shared screen variable again after each run and
 * keep earlier results in variables of their own.
 */
import { io } from 'socket.io-client'
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { configDataSvc } from '@/api/configDataSvc'
import { commonServerApis } from '@/api/commonServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import type { PurchaseState } from '@/documents/openPurchase'
import type { SaleState } from '@/documents/openSale'
import type { StateName } from '@/frame/navigation/navigationStates'
import { arrived, router } from '@/frame/navigation/navigation'
import { openPopups } from '@/frame/dialogs/popups'
import { moneyText } from '@/frame/writing/moneyText'
import { shopClock } from '@/frame/writing/shopClock'
import { shopClockText } from '@/frame/writing/shopDates'
import { startItemDataSvc } from '@/items/itemDataSvc'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { cartUse, setCartUse } from '@/sales/cartUse'
import { listOf } from '@/sales/orderKinds'
import { salesDataSvc } from '@/sales/salesDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { usePracticeShop } from '@/testing/practiceShop'
import { transactionNumber } from '../../server/transactionNumber'
import type { TransactionRow } from '@/sharedRules/reports/billLists'
import type { ReportKey } from './reportKinds'
import { ReportsCntrlr, type ReportsScope } from './ReportsCntrlr'

const { shop } = usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
})

/**
 * Both are replaced whenever a state is entered, so a screen held from before a report was run is
 * an outdated one.
 */
let scope: EffectScope
let screen: ReportsScope

/**
 * Stops the effects of the screen before, if there was one, and builds the next in an effect scope
 * of its own. The two states have to be set before the controller is called: it reads the current
 * one to know which report it shows, and the previous one to know whether the user came from
 * outside the reports.
 */
function enter(state: StateName) {
  scope?.stop()
  rootState.previousState = rootState.currentState
  rootState.currentState = state
  scope = effectScope()
  screen = scope.run(() => ReportsCntrlr(createScope(rootState)))!
}

/**
 * Starts from the Reports screen each time, so every run has a newly built controller. The last
 * range offered is the longest, "All Time", which takes in the bills of the practice shop whatever
 * their day. Choices are assigned after it and so may override the range as well. The report is
 * read from the screen that the navigation has put in place meanwhile.
 */
async function run(key: ReportKey, choices: Partial<ReportsScope['RepoStruct']> = {}) {
  enter('app.reports')
  await screen.openReportInputModal(key)
  Object.assign(screen.RepoStruct, { Range: screen.DateRange.at(-1)!.date }, choices)
  await screen.getThisReport()
  return screen.shown!
}

beforeEach(async () => {
  // The way to the first screen of the app: whoever comes late would call these away.
  await arrived()
  // The list of popups outlives a test, and the tests look at its first entry.
  openPopups.length = 0
  rootState.mergedConfigurationsData = defaultSettings()
  // Nothing is loaded or routed: a push just enters the named state, which is what makes a
  // finished report appear on a new screen.
  vi.spyOn(router, 'push').mockImplementation(async (to) => enter((to as { name: StateName }).name))
})
afterEach(() => scope.stop())

it('offers the days as they are when it asks, on a screen that was opened yesterday as well', async () => {
  enter('app.reports')
  const tomorrow = Date.now() + 86_400_000
  // The clock moves on one day (86,400,000 ms) after the screen was built, so the ranges made
  // while building are out of date. The expected day can come only from ranges worked out again
  // when the form opens.
  const clock = vi.spyOn(shopClock, 'now').mockReturnValue(tomorrow)
  await screen.openReportInputModal('salesSumReport')
  clock.mockRestore()
  expect(screen.RepoStruct.Range).toContain(shopClockText(tomorrow, 'YYYY-MM-DD'))
})

it('tells the same total in every report of a period', async () => {
  const { sums, rows } = await run('salesSumReport')
  // Without rows the equal totals below would prove nothing.
  expect(rows.length).toBeGreaterThan(0)
  expect((await run('employeeSumReport')).sums).toMatchObject({ 'Total:': sums!['Total:'] })
  expect((await run('salesDetReport')).sums).toMatchObject({ 'Total:': sums!['Total:'] })
  expect((await run('salesReport')).sums).toMatchObject({ 'Total:': sums!['Total:'] })
})

it('does not narrow a report by the customer of the one before', async () => {
  const all = (await run('salesDetReport')).rows
  const customer = all.find(({ person }) => person)!
  // Rows carry the customer's name as text, so the id for the form is found through the first name
  // in it.
  const { person_id } = screen.customersList.find(({ first_name }) => customer.person.includes(first_name))!
  const ofCustomer = (await run('custDetReport', { customer: person_id })).rows
  expect(ofCustomer.length).toBeLessThan(all.length)
  // The customer is filled into the form here too, but this report does not take that field, so
  // all rows have to come back.
  expect((await run('salesDetReport', { customer: person_id })).rows).toHaveLength(all.length)
})

it('counts a rejected sale no more, as soon as the shop has written it', async () => {
  const { rows, sums } = await run('salesDetReport', { sale_type: 'sales' })
  const row = rows.find(({ isReturned, paid }) => !isReturned && paid.startsWith('Cash')) as never
  // Not awaited, because it goes on only after the popup is answered below.
  void screen.rejectTransaction(row)
  await vi.waitUntil(() => openPopups.length)
  openPopups[0]!.close(true)
  // The rejection reaches the report through a renewal that runs on its own, hence the waiting.
  // The rejected bill stays in the list, so the number of rows is the same while the total
  // changes.
  await vi.waitFor(() => expect(screen.shown!.rows.some(({ isRejected }) => isRejected)).toBe(true))
  expect(screen.shown!.sums!['Total:']).not.toBe(sums!['Total:'])
  expect(screen.shown!.rows).toHaveLength(rows.length)
})

it.each(['salesDetReport', 'receivingsDetReport'] as const)(
  'sends files whose rows add up to the report: %s',
  async (key) => {
    const { sums } = await run(key)
    const sent = vi.spyOn(commonServerApis, 'sendEmailApi')
    await screen.emailReport('owner@example.org')
    const rows = sent.mock.lastCall![0].data as Record<string, number>[]
    // Adds up one column of the file, a row without that column counting as 0, and writes the sum
    // as the report writes its own, so that the two texts can be compared.
    const sumOf = (title: string) => moneyText(rows.reduce((sum, { [title]: amount = 0 }) => sum + amount, 0))
    // Makes sure that a return is among the rows: with sales alone, a wrong sign would go
    // unnoticed.
    expect(rows.some(({ Total = 0 }) => Total < 0)).toBe(true)
    for (const title of ['Subtotal', 'CGST', 'SGST', 'IGST', 'Total']) {
      // The title is compared along with the sum so that a failure tells which column is wrong.
      expect([title, sumOf(title)]).toEqual([title, sums![`${title}:`]])
    }
    expect(rows[0]).toHaveProperty('GSTIN')
  },
)

it('runs what only the shop server works out, though no list offers it, and puts it on paper', async () => {
  const print = vi.spyOn(printHelperSvc, 'printReport').mockImplementation(() => {})
  const { rows } = await run('discountDetReport')
  const dis = '10'
  expect((await run('discountDetReport', { dis })).rows.length).toBeLessThan(rows.length)
  const { chart, sums } = await run('supplierReport')
  // The chart and the list are two reports on the same suppliers and have to name them in the same
  // order.
  expect((await run('supSumReport')).rows.map(({ supplier }) => supplier)).toEqual(chart!.labels)
  screen.printReport()
  // The first argument is the head with the sums, the second the list of lines, of which the first
  // is taken.
  const [head, [line]] = print.mock.lastCall!
  expect(head).toMatchObject({ title: 'Suppliers Summary Report', ...sums })
  expect(line).toMatchObject({ 'Supplier Name': chart!.labels[0], Total: expect.stringMatching(/\.\d\d$/) })
  // The report ran by its key above, yet the menu of the summary reports has no entry for it.
  enter('app.summaryrep')
  expect(screen.menu.map(({ label }) => label)).not.toContain('Suppliers')
})

it('has bills edited by those alone who get to the screen for it', async () => {
  const { rows } = await run('salesDetReport')
  const mayEdit = () => screen.mayEdit(rows[0] as TransactionRow)
  const entitlements = rootState.userEntitlements
  expect(mayEdit()).toBe(true)
  // Leaves the entitlement to reports alone, so that seeing the report is still allowed but the
  // screen for editing is not. The state is shared by the tests, so the full set is put back at
  // the end.
  rootState.userEntitlements = { reports: entitlements!.reports }
  expect(mayEdit()).toBe(false)
  rootState.userEntitlements = entitlements
})

it('edits no bill while somebody goes on with the dishes of a table', async () => {
  const { rows } = await run('salesDetReport')
  const order = { currentTableNo: 5, currentTableOrder: {} }
  setCartUse({ is: 'ticket', order })
  // One dish still under way is what the question has to mention, as "1 Upma".
  salesDataSvc.getAllSaleData().underWay = [{ name: 'Upma', isLate: false }]
  const editing = screen.editTransaction(rows[0] as TransactionRow)
  await vi.waitUntil(() => openPopups.length)
  expect(openPopups[0]!.text).toContain('1 Upma')
  // Declining must leave the use of the cart as it was, with the same table and order.
  openPopups[0]!.close(false)
  await editing
  expect(cartUse()).toMatchObject({ is: 'ticket', order })
  setCartUse()
})

it('shows the report again, in which an edited bill was found', async () => {
  await salesServerApis.addItem2CartApi({ item: 3 })
  const payment = { payment_type: 'Cash', amount_tendered: 1000, bQuickOrder: false } as const
  const sold = (await salesServerApis.quickSaleApi(payment)) as SaleState
  const { rows } = await run('salesDetReport')
  // Set directly and not through the helper, so the screen stays the same one. The list to come
  // back to is thus seen to be taken from the state at the time of editing.
  rootState.currentState = 'app.empdetailedrep'
  const number = transactionNumber(sold.sale_id)
  // The listed row lends its other fields; its id and number are replaced by those of the sale
  // just made.
  await screen.editTransaction({ ...(rows[0] as TransactionRow), _id: `sale_${number}`, number })
  expect(listOf(cartUse())).toBe('app.empdetailedrep')
  // Both the use of the cart and the sale opened in it are given up again, so that nothing of the
  // edit is left for the next test.
  setCartUse()
  await salesServerApis.cancelSalesApi()
})

it('mails a report, and names the addresses that were refused', async () => {
  await run('paymentSumReport')
  const said = async (email: string) => {
    // Emptied before each mail, so that the first popup is the answer to this one.
    openPopups.length = 0
    await screen.emailReport(email)
    return openPopups[0]!.text
  }
  expect(await said('')).toContain('destination email address is not provided')
  expect(await said('owner@example.org')).toBe('Email sent to owner@example.org')
  // With one good address in the list just the refused one is named; with none, the user is asked
  // for an address.
  expect(await said('owner@example.org,nobody')).toBe('Email not sent to nobody')
  expect(await said('nobody')).toBe('Please give an e-mail address')
})

it("prints a purchase from a phone, on the printer of the shop's own machine", async () => {
  vi.spyOn(configDataSvc, 'isAppRunOnNW').mockReturnValue(false)
  const { rows } = await run('receivingsDetReport')
  const channel = io(shop().url)
  const printed = new Promise<PurchaseState>((resolve) => channel.on('printPurchaseReceipt', resolve))
  // The listener is in place and the connection made before the print is asked for. An event sent
  // earlier would be missed and the promise would stay open.
  await new Promise<void>((resolve) => channel.on('connect', resolve))
  await screen.printTransaction(rows[0] as TransactionRow)
  expect(await printed).toMatchObject({ print_after_sale: true, cart: [expect.anything()] })
  channel.close()
})

it('prints all marked sales at once, on this machine or else on the printer of the shop', async () => {
  const { rows } = await run('salesDetReport')
  const listed = rows as TransactionRow[]
  const mark = () => listed.forEach((row) => screen.checkThisRow(true, row))
  mark()
  // Returns were marked as well, but the list of ids holds sales alone, in the order of the rows.
  const ids = listed.filter(({ isReturn }) => !isReturn).map(({ _id }) => _id)
  expect(screen.saleIdsArray).toEqual(ids)
  screen.checkThisRow(
    false,
    listed.find(({ _id }) => _id === ids[0])!,
  )
  const left = ids.slice(1)
  expect(screen.saleIdsArray).toEqual(left)

  const pushed = vi.spyOn(salesServerApis, 'printReceiptApi')
  await screen.multipleReprint()
  // One request for each sale still marked, in order. The marks are gone afterwards.
  expect(pushed.mock.calls).toEqual(left.map((saleid) => [{ saleid }]))
  expect(screen.saleIdsArray).toEqual([])

  vi.spyOn(configDataSvc, 'isAppRunOnNW').mockReturnValue(true)
  const print = vi.spyOn(printHelperSvc, 'print').mockImplementation(() => {})
  // No single sale is marked any more at this point, so selecting all is by itself enough to print
  // every listed sale, the one unmarked earlier included.
  screen.selectAll = true
  await screen.multipleReprint()
  expect(screen.selectAll).toBe(false)
  expect(print.mock.calls.map(([sale]) => transactionNumber(sale.sale_id))).toEqual(
    ids.map(transactionNumber),
  )
})
