/*
 * Checks that the till's own reports and those of the server tell the same about one shop. Before
 * the first test, trade sends sales, purchases, returns, rejections and settings to the server
 * through send. Each comparison then asks both sides for the same period, brings the till's rows
 * into the server's field names and written texts, and expects them to be equal. The tests only
 * read, so they share that one trade; what they change is the configuration in rootState, which is
 * set anew before each of them.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { configDataSvc } from '@/api/configDataSvc'
import { request, type HttpMethod } from '@/api/http'
import { reportsServerApis } from '@/api/reportsServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SaleState } from '@/documents/openSale'
import type { PurchaseState } from '@/documents/openPurchase'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { amountText } from '@/frame/writing/moneyText'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import { startEmployeeDataSvc } from '@/people/employeeDataSvc'
import { startSupplierDataSvc, supplierDataSvc } from '@/people/supplierDataSvc'
import { startAppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { startSettingsDataSvc } from '@/settings/settingsDataSvc'
import { summaryKinds, type SummaryName } from '@/sharedRules/reports/summaries'
import { withoutNoise } from '@/sharedRules/roundOff'
import { rootState } from '@/state/rootState'
import { usePracticeShop } from '@/testing/practiceShop'
import { detailedPurchases, detailedSales } from './detailedReports'
import { inventoryRep } from './inventoryRep'
import { graphicalReport, summaryReport } from './summaryReports'

// The only kind of shop that takes charges. It brings two months of trade.
const { logIn } = usePracticeShop(() => {
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startCustomerDataSvc()
  startSupplierDataSvc()
  startEmployeeDataSvc()
}, 'restaurant')

/**
 * A GET carries its record as query parameters, any other method as the body. Reply is a mere
 * cast: a reply of another shape shows up only where its fields are used.
 */
async function send<Reply>(method: HttpMethod, key: string, record: object = {}): Promise<Reply> {
  const sent = method === 'GET' ? { params: record } : { data: record }
  return (await request({ method, url: configDataSvc.from(key), ...sent })).data as Reply
}

/**
 * Keeps the digits alone, so "sale_41" gives 41. A text without digits, or a missing id, gives 0
 * and not NaN.
 */
const numberOf = (id: unknown) => Number(String(id).replace(/\D/g, ''))

/**
 * What sell does not take out by name (timeStamp, wcInfo, comment) goes on unchanged to the
 * request that completes the sale. A new field lands there too, unless sell destructures it.
 */
interface Sold {
  timeStamp: string
  lines: [item: number, quantity: number, price: number, discount?: number][]
  customer_id?: string
  employee_id?: string
  spotDiscount?: number
  credit?: number
  wcInfo?: object
  comment?: string
}

const pay = (payment_type: string, amount_tendered: number) =>
  send('POST', 'sales/add_paymentRestApi', { payment_type, amount_tendered })

/**
 * Pays in cash whatever the server still finds due, then completes the bill. The amount is asked
 * for after all discounts and other payments, so a sale with 50 on credit gets cash for the
 * remainder only. With nothing due, no payment is added.
 */
async function complete(checkout: object): Promise<number> {
  const { amount_due } = await send<SaleState>('GET', 'sales/getSalesRestApi')
  if (amount_due > 0) await pay('Cash', amount_due)
  return numberOf((await send<SaleState>('POST', 'sales/completeSaleRestApi', checkout)).sale_id)
}

/**
 * Builds one sale in the server's cart, step by step as a cashier would. It counts on an empty
 * cart at the start, since the place of a line in lines is used as its place in the cart.
 */
async function sell({ lines, customer_id, employee_id, spotDiscount, credit, ...checkout }: Sold) {
  for (const [place, [item, quantity, price, discount = 0]] of lines.entries()) {
    const { cart } = await send<SaleState>('POST', 'sales/additemRestApi', { item })
    // The whole cart line is sent back with the changes on top, so that its other fields stay as
    // the server made them.
    await send('POST', 'sales/editItemRestApi', { ...cart[place], quantity, price, discount })
  }
  if (customer_id) await send('POST', 'sales/addCustomer2SaleRestApi', { customer_id })
  if (employee_id) await send('POST', 'sales/addEmployee2SaleRestApi', { employee_id })
  if (spotDiscount) await send('POST', 'sales/setGlobalDiscount', { value: spotDiscount, bPercent: true })
  // Must come before complete, which would otherwise pay the full amount in cash.
  if (credit) await pay('Sale on credit', credit)
  return complete(checkout)
}

/**
 * The quantity also sets the age of the purchase: 3 pieces are bought three days ago, 7 pieces
 * seven days ago. So two purchases differ in time without another parameter.
 */
async function buy(item: number, quantity: number, supplier_id: string): Promise<number> {
  const { cart } = await send<PurchaseState>('PUT', 'receivings/additem2ReceivingsRestApi', { item })
  await send('PUT', 'receivings/editRecvItemRestApi', {
    ...cart[0],
    quantity,
    purchasePrice: 9.87,
    mrp: 40,
    sellingPrice: 33.33,
  })
  // The total is taken from the last reply before paying, so the cash covers the purchase in full.
  const { total } = await send<PurchaseState>('PUT', 'receivings/addSupplier2RecRestApi', { supplier_id })
  const payment = { payment_type: 'Cash', amount_tendered: total }
  await send('POST', 'receivings/add_paymentRestApi', payment)
  const checkout = { timeStamp: daysAgo(quantity), invoice_number: 'S-1', comment: 'late' }
  return numberOf(
    (await send<PurchaseState>('PUT', 'receivings/completeReceiveRestApi', checkout)).receiving_id,
  )
}

const aDay = 86_400_000
/**
 * Reaches from 20 days ago to tomorrow and so holds all that trade enters, the oldest of it nine
 * days old, along with bills made at the present moment, such as returns.
 */
const period = { start_date: new Date(Date.now() - 20 * aDay), end_date: new Date(Date.now() + aDay) }
const daysAgo = (days: number) => new Date(Date.now() - days * aDay).toISOString()

/** With fewer decimals than the amounts have. */
const shownFormat = { ...defaultSettings().numberFormat, decimalDigits: 1 }

/** Who has the name of somebody else. */
let namesake: string

/** All that counts are good at disagreeing about. */
async function trade() {
  // Read once. Each save sends this first state with its own changes on top, so a change from an
  // earlier save has to be passed again if it is to be sent again.
  const settings = await send<SettingsDocument>('GET', 'applicationSettings/getApplicationSettings')
  const save = (changes: object) =>
    send('PUT', 'applicationSettings/updateApplicationSettings', { ...settings, ...changes })
  // In force while the bills are made; the format that the reports are read in is saved after
  // them.
  const numberFormat = { ...settings.numberFormat, roundOffMethod: 'upward' }
  await save({ numberFormat })

  // Jam and Tea have three letters each and so share the code "3", while "Sea salt" has more than
  // five and gets none. The category is the first tax, or else 2, which puts Tea and Sea salt
  // together. Reports by code or category thus have rows to merge.
  const item = (name: string, salesTaxes: number[], more: object = {}) =>
    send<{ item_id: number }>('POST', 'items/create', {
      item: {
        name,
        categoryId: salesTaxes[0] ?? 2,
        hsn: name.length > 5 ? '' : `${name.length}`,
        sellingPrice: 33.33,
        purchasePrice: 11.11,
        salesTaxes,
        hasBatchNumber: false,
        hasExpiryDate: false,
        purchaseTaxes: salesTaxes,
        initialStock: [{ quantity: 500, purchasePrice: 11.11, sellingPrice: 33.33, mrp: 40 }],
        ...more,
      },
    }).then(({ item_id }) => item_id)
  const jam = await item('Jam', [1])
  const tea = await item('Tea', [2, 3])
  const salt = await item('Sea salt', [], { bSPTaxInclusive: true })
  // Two customers get the same name below, to show whether a report keeps people apart by id or by
  // name. Both may buy on credit up to a million, so the sale with 50 on credit is within the
  // limit.
  const [one, other, third] = customerDataSvc.getCustomersByName()
  const people = [one!, other!].map(({ person_id }) => person_id)
  for (const customer of [one, other])
    await send('PUT', 'customers/update', {
      customer: {
        ...customer,
        first_name: 'Asha',
        last_name: 'Rao',
        allow_credit: 'Allow',
        credit_limit: 1e6,
      },
    })
  await send('PUT', 'customers/update', { customer: { ...third, company_name: 'Rao Stores' } })

  // Set only now, when the customers are known; tests have to read it while they run.
  namesake = people[0]!

  // Item, quantity, price and discount: together 6.5 pieces, with a fraction of a piece and a line
  // without a discount.
  const lines: Sold['lines'] = [
    [jam, 3, 10.37, 10],
    [tea, 1, 99.99],
    [salt, 2.5, 7.77, 2.5],
  ]
  const owed = await sell({ timeStamp: daysAgo(9), lines, customer_id: people[1], credit: 50 })
  await sell({ timeStamp: daysAgo(8), lines: lines.slice(0, 1), customer_id: namesake, employee_id: 'ravi' })
  await sell({ timeStamp: daysAgo(8), lines: lines.slice(1), customer_id: third!.person_id, spotDiscount: 7 })
  const wcInfo = { name: 'Somebody', phone_number: '1' }
  // No customer_id here: the name in wcInfo is the one the list is expected to show as the person.
  const corrected = await sell({ timeStamp: daysAgo(7), lines, wcInfo })
  const rejected = await sell({ timeStamp: daysAgo(7), lines, customer_id: namesake, employee_id: 'ravi' })
  const returned = await sell({ timeStamp: daysAgo(6), lines, customer_id: namesake })

  // The tax profile goes with this one sale. The save after it sends the profile as it was first
  // read.
  await save({ numberFormat, taxProfile: { id: 1 } })
  await sell({ timeStamp: daysAgo(5), lines, comment: 'with a charge for the service' })
  await save({ numberFormat })

  // The first line, Jam, goes from 3 to 7, which makes 7 + 1 + 2.5 = 10.5 pieces, the quantity
  // looked for below. Calling complete again pays what the change adds.
  const reopened = await send<SaleState>('PUT', 'sales/initSalesEdit', { saleId: corrected })
  await send('POST', 'sales/editItemRestApi', { ...reopened.cart[0], quantity: 7 })
  await complete({ saleIdToEdit: corrected })
  await send('PUT', 'sales/rejectSale', { sale_id: rejected })
  // One Jam and one Tea go back out of the three lines, for 100 in cash: a return of part of a
  // sale.
  await send('POST', 'sales/completeReturn', {
    parentId: returned,
    items: [
      { line: 1, quantity: 1 },
      { line: 2, quantity: 1 },
    ],
    payments: [{ payment_type: 'Cash', payment_amount: 100 }],
    total: 100,
  })
  // Pays 20 of the 50 that were left on credit, so the bill ends up with three kinds of payment.
  await send('POST', 'sales/makeCustomerCreditPayment', {
    customerId: people[1],
    payments: { Cheque: 20 },
    pendingTransactions: [{ sale_id: owed }],
  })

  const { person_id } = supplierDataSvc.getAllSuppliers()[0]!
  // The first purchase is rejected as a whole, the second gives one piece back, so purchases have
  // both cases too.
  const bought = [await buy(jam, 3, person_id), await buy(tea, 7, person_id)]
  await send('PUT', 'receivings/rejectPurchase', { receiving_id: bought[0] })
  const items = [{ line: 1, quantity: 1 }]
  const payments = [{ payment_type: 'Cash', payment_amount: 9 }]
  await send('POST', 'receivings/completeReturn', { parentId: bought[1], items, payments, total: 9 })

  await save({ numberFormat: shownFormat })
  // What was sold under one name is told under the name of today.
  await send('DELETE', 'items/delete', { item: { item_id: salt } })
  await send('PUT', 'items/update', { item: { item_id: tea, name: 'Green tea', isUpdate: true } })
  // The new name reaches the till's own copy of the items later than the server's reply. Without
  // the wait the till could still report Tea where the server says Green tea.
  await vi.waitUntil(() => itemDataSvc.getItemByItemId(tea)?.name === 'Green tea')
}

beforeAll(async () => {
  await logIn()
  await trade()
})
// Needed before each test and not once, since the test for the tax office puts the default
// settings in their place.
beforeEach(() => {
  rootState.mergedConfigurationsData = { ...defaultSettings(), numberFormat: shownFormat }
})

// Guards the comparisons below: two sides that both lack a kind of bill would agree without
// proving anything. The charge of the return may lie within 5 of -37, which is what a precision of
// -1 means.
it('has bills of all kinds to compare', async () => {
  const { rows } = await detailedSales('', { ...period, sale_type: 'all', isDetailRep: true })
  for (const bill of [
    { isRejected: true },
    { isReturned: true },
    { returnCharge: expect.closeTo(-37, -1) },
    { quantity: 10.5, person: 'Somebody' },
    { paid: expect.stringMatching(/^Sale on credit 50, Cash .*, Cheque 20$/) },
    { comment: 'with a charge for the service' },
  ])
    expect(rows).toContainEqual(expect.objectContaining(bill))
})

/** As owners read it who are away: texts, without the currency. */
const written = (name: string, value: unknown) =>
  typeof value !== 'number'
    ? String(value).replace(/^Rs /, '')
    : /^(quantity|qty|count|reorder)$/.test(name)
      ? String(withoutNoise(value))
      : amountText(value)

/**
 * Brings a row of numbers into the texts that the server sends, field by field, since the name
 * decides whether a number is written as a quantity or as an amount.
 */
const writtenRow = (row: object) =>
  Object.fromEntries(Object.entries(row).map(([name, value]) => [name, written(name, value)]))

/** What the other one tells, too. */
const alike = (rows: readonly object[], [like = {}]: readonly object[]) =>
  rows.map((row) =>
    writtenRow(Object.fromEntries(Object.keys(like).map((name) => [name, row[name as never]]))),
  )

type Api = keyof typeof reportsServerApis
/**
 * The cast hides that each report takes parameters of its own. What is asked comes after the
 * period and would replace its dates.
 */
const ask = (api: Api, asked: object) =>
  (reportsServerApis[api] as (asked: object) => Promise<Record<string, any>>)({ ...period, ...asked })

/** The till writes first and last name together. */
const joined = (name: unknown) => String(name).replaceAll(' ', '')

/**
 * From the till's field names to those of the server. Each list of the server has names of its
 * own, so a field renamed on either side has to be changed here.
 */
const ofSale = { id: 'saleId', date: 'sale_date', quantity: 'qty', paid: 'paytype', person: 'cust' }
const ofCustomer = { ...ofSale, employee: 'emp', subtotal: 'sub', total: 'tot' }
const ofAll = { id: 'sale_id', date: 'sale_date', person: 'customer', subtotal: 'sub', paid: 'payment_type' }
const ofPurchase = {
  id: 'recId',
  date: 'rec_date',
  quantity: 'qty',
  employee: 'emp',
  person: 'sup',
  total: 'tot',
  paid: 'paytype',
  invoiceNumber: 'invNo',
}

describe.each(['all', 'sales', 'returns'])('%s', (sale_type) => {
  it.each<[SummaryName, Api, Api]>([
    ['categories', 'CatSumRep', 'plotGraph'],
    ['customers', 'CustSumRep', 'CustomerRep'],
    ['discounts', 'DisSumRep', 'DiscountRep'],
    ['employees', 'EmpSumRep', 'EmployeeRep'],
    ['items', 'ItemSumRep', 'ItemRep'],
    ['payments', 'PaymentSumRep', 'PaymentRep'],
    ['days', 'SaleSumRep', 'SaleRep'],
    ['taxes', 'TaxSumRep', 'TaxRep'],
  ])('sums up %s alike', async (kind, table, chart) => {
    const here = await summaryReport(kind, { ...period, sale_type })
    const there = await ask(table, { sale_type })
    const { rowName } = summaryKinds[kind]
    // Applied to both sides, so that a space between first and last name makes no difference.
    const named = (rows: object[]) =>
      rows.map((row) => ({ ...row, [rowName]: joined(row[rowName as never]) }))
    expect(there.title).toBe(here.title)
    expect(named(there.data)).toEqual(named(alike(here.data, there.data)))
    expect(there.summary_data).toEqual(writtenRow(here.summary_data))

    const drawn = await graphicalReport(kind, { ...period, sale_type })
    const reply = await ask(chart, { sale_type })
    // The names of the two arrays differ from chart to chart, so they are taken by position: the
    // first must be the labels, the second the values.
    const [labels, values] = Object.values(reply).filter(Array.isArray)
    expect(reply.title).toBe(drawn.title)
    expect(labels!.map(joined)).toEqual(drawn.lab.map(joined))
    // Values are compared as plain numbers, not as texts, and in their order.
    expect(values).toEqual(drawn.val)
    expect(reply.summary_data).toEqual(writtenRow(drawn.summary_data))
  })

  // The last column holds functions because the table is built before beforeAll has run: namesake
  // read right here would still be undefined.
  it.each<[string, Api, Record<string, string>, () => object]>([
    ['sales', 'SaleDetRep', ofAll, () => ({ isDetailRep: true })],
    ['customers', 'CustDetRep', ofCustomer, () => ({ selectedCustomer: namesake })],
    ['employees', 'EmpDetRep', ofSale, () => ({ employee: { name: 'ravi' } })],
    ['purchases', 'RecDetRep', ofPurchase, () => ({ isDetailRep: true })],
  ])('lists the bills of %s alike', async (kind, api, names, choose) => {
    const chosen = choose() as { employee?: object }
    const isPurchase = kind === 'purchases'
    // The same choice has three words: "sales" in the table, "purchases" for the till's purchases,
    // and "receiving" for the server.
    const purchaseType = sale_type === 'sales' ? 'purchases' : sale_type
    const here = isPurchase
      ? await detailedPurchases({ ...period, ...chosen, sale_type: purchaseType })
      : await detailedSales('', { ...period, ...chosen, sale_type })
    const there = await ask(api, {
      ...chosen,
      employee: JSON.stringify(chosen.employee) ?? '',
      sale_type,
      rec_type: sale_type === 'sales' ? 'receiving' : sale_type,
    })
    // Adds the server's names beside the till's own. For returns the profit becomes "---", as the
    // server writes it.
    const listed = here.rows.map((row) => ({
      ...row,
      ...Object.fromEntries(Object.entries(names).map(([name, other]) => [other, row[name as never]])),
      profit: row.isReturn ? '---' : row.profit,
    }))
    const rows: object[] = there.summ_data ?? there.summary_data
    // Two empty lists would be equal, too.
    expect(rows.length).toBeGreaterThan(0)
    // Only fields in the server's first row are compared; what the till tells beyond them goes
    // unnoticed.
    expect(rows.map(writtenRow)).toEqual(alike(listed, rows))
    // Where the server sends no taxes, the till's own stand in, and the last comparison then says
    // nothing.
    const { taxes = here.taxes, ...sums } = there.overall_summary_data
    expect(writtenRow(sums)).toEqual(alike([here.sums], [sums])[0])
    expect(taxes).toEqual(here.taxes)
  })
})

it('lists the stock alike', async () => {
  // The server calls the reorder level reorder, and written knows it as a quantity by that name.
  const rows = inventoryRep.getStock().map(({ reorderLevel: reorder, ...row }) => ({ ...row, reorder }))
  expect((await ask('InventorySumRep', {})).data).toMatchObject(rows.map(writtenRow))
})

it('tells the tax office paise, whatever the shop shows', async () => {
  // Replaces the one decimal set before each test, because the texts and sums here are expected
  // with the default decimals.
  rootState.mergedConfigurationsData = defaultSettings()
  const inColumns = ({ CGST: cgst, SGST: sgst, IGST: igst, CESS: cess }: Record<string, number>) => ({
    cgst,
    sgst,
    igst,
    cess,
  })
  const sold = { ...period, sale_type: 'all' }
  // Grouped by code, Jam and Tea fall into one row, which the server has to merge in the same way.
  const { data } = await summaryReport('items', { ...sold, groupBy: 'hsn' })
  const codes = await ask('getGstSummaryByHSNReportApi', {})
  expect(codes.data).toMatchObject(
    data.map(({ hsn, quantity, subtotal, total, taxes }) => ({
      hsn,
      quantity: withoutNoise(quantity as number),
      totalTaxableValue: subtotal,
      totalValue: total,
      ...inColumns(taxes as Record<string, number>),
    })),
  )
  const { sums, taxes } = await detailedSales('', sold)
  const { b2c, hsn } = (await ask('getGstReportApi', {})).data
  // This reply has the taxable sum as a number, the till as a text with its currency, so it is
  // written out first.
  expect({ ...b2c, taxable: `Rs ${amountText(b2c.taxable)}` }).toMatchObject({
    taxable: sums.subtotal,
    ...inColumns(taxes),
  })
  // The codes inside the tax report must equal those of the report by code alone.
  expect(hsn).toEqual(codes.data)
})
