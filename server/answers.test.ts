// @vitest-environment node
import { expect, it } from 'vitest'
import type { Item } from '@/documents/item'
import type { PurchaseState } from '@/documents/openPurchase'
import type { SaleState } from '@/documents/openSale'
import type { ReportFile, TallyPeople } from '@/api/reportsServerApis'
import { handlers } from './rest'
import { restKeys } from './rest/keys'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

const { shop, admin } = useTestShop()

/**
 * Hands back the body alone, whatever the status was; tests that expect a refusal use `admin.call`
 * and look at the status themselves.
 */
const get = async <T>(key: string, query: object = {}) => (await admin.call<T>('GET', key, query)).body

it('has an answer to everything that a client may ask', () => {
  // Builds "module/name" for each key, the form in which `handlers` is indexed. Comparing the
  // leftover list, not its length, makes a failure name the missing handler.
  const keys = Object.entries(restKeys).flatMap(([module, names]) =>
    Object.keys(names).map((name) => `${module}/${name}`),
  )
  // The ping needs no login, so it is answered before all others.
  expect(keys.filter((key) => !(key in handlers))).toEqual(['licence/pingTestApi'])
})

it('keeps reports as files with the figures of their moment', async () => {
  const may = { start_date: '2026-05-01T08:00:00Z', end_date: '2026-05-31T08:00:00Z' }
  const sums = await get<ReportFile>('reports/generateReport', { ...may, report: 'days', isDetailRep: false })
  const bills = await get<ReportFile>('reports/generateReport', {
    ...may,
    report: 'sales',
    isDetailRep: true,
  })
  // Rejected only after both reports were made: the file downloaded below must still have its row
  // for INV12.
  await admin.call('PUT', 'sales/rejectSale', { sale_id: 12 })
  // The newest comes first: `bills` was made after `sums`.
  expect(await get('reports/getAllReports')).toEqual([bills, sums])
  const { text } = await get<ReportFile>('reports/downloadReport', { id: sums.id })
  expect(text.split('\r\n').slice(0, 2)).toEqual([
    'date,quantity,subtotal,tax,total,cost,profit',
    expect.stringMatching(/^2026-05-01,3,.*,261,/),
  ])
  const listed = (await get<ReportFile>('reports/downloadReport', { id: bills.id })).text
  expect(listed).toContain('\r\nINV12,')
  // A return counts as negative, and its total is rounded like that of a bill: -90 and -10.8 make
  // -100.8, which stands as -101.
  expect(listed).toMatch(/\r\nSR1,.*,-90,-10.8,-101,/)

  await get('reports/deleteReport', { id: sums.id })
  expect(await admin.call('GET', 'reports/downloadReport', { id: sums.id })).toMatchObject({ status: 400 })
  await get('reports/deleteAllReports')
  expect(await get('reports/getAllReports')).toEqual([])
  // Every plain object inherits `toString`, so looking a report up by name without checking for
  // its own keys would find a function here instead of refusing.
  expect(await admin.call('GET', 'reports/generateReport', { report: 'toString' })).toMatchObject({
    status: 400,
  })
})

it('exchanges customers and suppliers with the accounting package', async () => {
  // The name has characters that mean something in XML, so it only survives the way there and back
  // if it is escaped and unescaped.
  const baker = {
    first_name: 'Bake & <Co>',
    phone_number: '0801234567',
    address_1: '1 Main Road',
    city_name: 'Hubli',
  }
  await admin.call('POST', 'suppliers/create', { supplier: baker })
  const { xml } = await get<{ xml: string }>('tally/convertBrontelToTally')
  expect(xml).toContain('<LEDGER NAME="Bake &amp; &lt;Co&gt;">')

  const convert = (xml: string) => admin.call<TallyPeople>('POST', 'tally/convertTallyToBrontel', { xml })
  const { customers, suppliers } = (await convert(xml)).body
  // The city is taken out of the comparison because it does not come back under its own name, but
  // as the second line of the address.
  const { city_name, ...same } = baker
  expect(suppliers).toContainEqual(expect.objectContaining({ ...same, address_2: city_name }))
  expect(customers).toContainEqual(expect.objectContaining({ first_name: 'Anu Rao' }))

  // Adds an attribute to the tag and a reference to control character 4, which XML 1.0 does not
  // allow. A strict parser would reject the text; here the suppliers must come out the same as
  // before.
  const asWritten = xml
    .replaceAll('<PARENT>', '<PARENT TYPE="String">')
    .replaceAll('</LEDGER>', '<TAXTYPE>&#4; Others</TAXTYPE></LEDGER>')
  expect((await convert(asWritten)).body.suppliers).toEqual(suppliers)
  // Text that is no XML, XML that breaks off and an envelope with nothing in it must each be
  // refused, not read as a list of nobody.
  for (const wrong of ['', 'Name,Parent', '<ENVELOPE><BODY>', '<ENVELOPE/>'])
    expect(await convert(wrong)).toMatchObject({ status: 400 })
  // A shop of some years has more accounts than any other text may be long.
  expect(9 * xml.length).toBeGreaterThan(200_000)
  // The pattern is greedy and `[^]` matches line breaks too, so it takes everything from the first
  // message to the last and repeats it nine times. Equal entries are not merged, hence nine times
  // the suppliers.
  const ledgers = xml.replace(/<TALLYMESSAGE>[^]*<\/TALLYMESSAGE>/, (some) => some.repeat(9))
  expect((await convert(ledgers)).body.suppliers).toHaveLength(9 * suppliers.length)
  // The import must accept the rows just as the conversion returns them; only the names are
  // changed, to differ from those already in the shop.
  const rows = suppliers.map((row) => ({ ...row, first_name: `${row.first_name} II` }))
  expect(await admin.call('POST', 'suppliers/doExcelImportRestApi', { data: rows })).toMatchObject({
    status: 200,
  })
})

it('takes what older forms send as a query', async () => {
  const soap = { name: 'Old soap', categoryId: 1, sellingPrice: 30, hasExpiryDate: false, salesTaxes: 1 }
  const { item_id } = await get<{ item_id: number }>('items/saveItemRestApi', soap)
  const { info } = await storedDocument<Item>(shop, 'maindb', `item_${item_id}`)
  // A query carries only text, so 30 and false have to become a number and a boolean again, and
  // the single tax 1 a list of one.
  expect(info).toMatchObject({ name: 'Old soap', sellingPrice: 30, hasExpiryDate: false, salesTaxes: [1] })

  const set = (key: string, query: object) => get<PurchaseState>(`receivings/${key}`, query)
  const numbered = await set('setInvoiceNumber4RecevingsRestApi', { recevings_invoice_number: 'MS-7' })
  expect(numbered).toMatchObject({ invoice_number: 'MS-7' })
  const off = await set('set_invoice_number_enabledRestApi', { sales_invoice_number_enabled: false })
  // Switched off, the number is missing from the state altogether, not merely blank.
  expect(off).not.toHaveProperty('invoice_number')
  // Both values are tried, because the text "false" would count as true if it were not converted.
  for (const print_after_sale of [true, false])
    expect(await set('set_print_after_saleRestApi', { print_after_sale })).toMatchObject({ print_after_sale })
})

it('shows a stored sale and the taxes of the open one', async () => {
  // The same sale in two forms: the first has the number as it is shown, "POS 1", the second is
  // the stored document with the plain number 1.
  expect(await get('sales/getSaleByIdApi', { sale_id: 1 })).toMatchObject({ sale_id: 'POS 1', total: 261 })
  expect(await get('sales/getSaleDocByID', { sale_id: 1 })).toMatchObject({ _id: 'sale_1', sale_id: 1 })
  const { body } = await admin.call<SaleState>('POST', 'sales/additemRestApi', { item: 1 })
  // Without this, two empty objects would pass the comparison below.
  expect(Object.keys(body.taxes)).not.toHaveLength(0)
  expect(await get('sales/getCartTaxes')).toEqual({ taxes: body.taxes })
})
