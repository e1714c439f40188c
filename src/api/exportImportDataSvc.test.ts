/*
 * Checks CSV text in both directions: files read into records for the server, and records written
 * to files on the device. The request function is mocked and the phone shell stubbed, so a written
 * file lands in `saved` under its name, where the tests read its full text. That record is emptied
 * after each test because several tests look at its first or only entry.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { request } from '@/api/http'
import { parseCsv } from '@/frame/writing/csv'
import { exportImportDataSvc } from './exportImportDataSvc'

// Vitest moves this call above the imports, so the service gets the mock as well.
vi.mock('@/api/http', () => ({ request: vi.fn() }))

const saved: Record<string, string> = {}

beforeEach(() => {
  vi.stubGlobal('phoneShell', {
    files: {
      delete: async (name: string) => void delete saved[name],
      append: async (name: string, text: string) => void (saved[name] = text),
    },
  })
})

afterEach(() => {
  for (const name of Object.keys(saved)) delete saved[name]
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

describe('a file read', () => {
  it.each([
    ['Windows lines', 'item,qty\r\n"Tea","5"\r\n', [{ item: 'Tea', qty: '5' }]],
    [
      'no last line end',
      'item,qty\nTea,5\n  \nSalt,6',
      [
        { item: 'Tea', qty: '5' },
        { item: 'Salt', qty: '6' },
      ],
    ],
    [
      'semicolons, and amounts with a comma',
      'item;price\r\n"Tea; black";12,50\r\n',
      [{ item: 'Tea; black', price: '12,50' }],
    ],
    ['an empty column and a last row of commas', 'item,qty,\nTea,5,\n,,\n', [{ item: 'Tea', qty: '5' }]],
    ['a column too many', 'item\nTea,5', [{ item: 'Tea' }]],
    ['a header alone', 'item,qty\n', []],
  ])('with %s', (_case, text, rows) => expect(parseCsv(text)).toEqual(rows))

  it.each([
    ['PK\u0003\u0004\0', 'Line 1 is not CSV text in UTF-8'],
    ['', 'Line 1 holds no column names'],
    ['item,qty\n"Tea\nbags",5\n\nSalt', 'Line 5 holds 1 of 2 columns'],
    ['item,qty\nTea,5\n"Salt,6\n', 'Line 3: a double quote is missing or misplaced'],
  ])('names the faulty line of %j', async (text, message) => {
    await expect(exportImportDataSvc.uploadFile(text, 'customers/importCustomerRestApi')).rejects.toThrow(
      message,
    )
    expect(request).not.toHaveBeenCalled()
  })
})

describe('a file written', () => {
  it('imports again value for value', async () => {
    const rows = [
      { 'name, full': 'அனு "Anu" राव', address: '1, MG Road\nBengaluru\r\n', note: ' -5 ', last: '' },
      { 'name, full': '"', address: ',', note: '\n', last: '' },
      { 'name, full': '=HYPERLINK("http://x")', address: "'=1", note: '-5.50', last: '+91 98' },
    ]
    await exportImportDataSvc.JSONToCSVConvertor(rows, 'Exported_Customers', true)
    // A text that begins like a formula gets an apostrophe in front. `'=1` gets a second one, so
    // that reading can take one off and still return the original; the plain number -5.50 stays as
    // it is.
    expect(Object.values(saved)[0]).toContain(`"'=HYPERLINK(""http://x"")","''=1","-5.50","'+91 98"`)
    expect(parseCsv(Object.values(saved)[0]!)).toEqual(rows)
  })

  it('keeps values under their names when records differ', async () => {
    const rows = [
      { id: 1, _rev: '1-a' },
      { phone: null, id: 2, tags: ['new'] },
    ]
    await exportImportDataSvc.JSONToCSVConvertor(JSON.stringify(rows), 'Items', true, ['_rev'])
    expect(Object.values(saved)).toEqual(['\uFEFFid,phone,tags\r\n"1","",""\r\n"2","","[""new""]"\r\n'])
  })

  it('leaves out of a customer list what only the app needs, and keeps the list', async () => {
    const customers = [{ _id: 'customer_3', $index: 0, first_name: 'Anu' }]
    await exportImportDataSvc.JSONToCSVConvertorEx(customers, 'ExportedCustomers')
    expect(Object.values(saved)).toEqual(['\uFEFFfirst_name\r\n"Anu"\r\n'])
    // The service strips the fields from a copy of each row; the caller's own objects must keep
    // them.
    expect(customers[0]).toHaveProperty('_id')
  })

  it.each([
    [new Date(2024, 2, 5, 21, 7), 'Items_5-3-2024_9.07 pm.csv'],
    [new Date(2024, 2, 5, 0, 5), 'Items_5-3-2024_12.05 am.csv'],
  ])('at %s is named %s', async (now, name) => {
    // Only `Date` is faked: the timers stay real, so writing that waits for one can still finish.
    vi.useFakeTimers({ now, toFake: ['Date'] })
    await exportImportDataSvc.JSONToCSVConvertor([], 'Items', false)
    expect(Object.keys(saved)).toEqual([name])
  })

  it('lets the screen work between the rows of a long list', async () => {
    const rows = Array.from({ length: 20_000 }, (_, id) => ({ id }))
    let turns = 0
    // Counts how often the event loop gets a turn during the export. Waiting on settled promises
    // alone would not let this interval run, and `turns` would stay at 0.
    const clock = setInterval(() => turns++, 0)
    await exportImportDataSvc.JSONToCSVConvertor(rows, 'Items', true)
    clearInterval(clock)
    expect(turns).toBeGreaterThan(5)
  })
})

it('rejects a failed upload with the reason of the server', async () => {
  vi.mocked(request).mockRejectedValueOnce({
    status: 400,
    data: { error: { message: 'No right to import' } },
  })
  const upload = exportImportDataSvc.uploadFile('name\nAnu', 'customers/importCustomerRestApi')
  await expect(upload).rejects.toEqual({ message: 'No right to import' })
  expect(request).toHaveBeenCalledWith(
    expect.objectContaining({ method: 'POST', data: { data: [{ name: 'Anu' }] } }),
  )
})

it('decodes letters that two slices share', async () => {
  // Each x takes one byte and the first Tamil letter three: its first byte ends the slice of 65536
  // bytes, the other two begin the next.
  const text = 'x'.repeat(65535) + 'ராவ்'
  const slices: string[] = []
  await exportImportDataSvc.parseFile(new Blob([text]), (slice) => slices.push(slice))
  expect(slices).toHaveLength(2)
  expect(slices.join('')).toBe(text)
})
