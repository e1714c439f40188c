/*
 * Runs printHelperSvc against a fake desktop shell that notes each window it is asked to open: the
 * page, the records read back from its address, the jobs sent and whether it was closed. A test
 * adjusts the settings, calls a print method, lets the fake clock run out through settled and then
 * looks at the windows. The shell, settings and list of windows are made anew before each test,
 * because the service reads them from global state.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { PrintOptions } from '@/platform/desktopShell'
import type {
  BarcodeSettings,
  Label,
  PrintedCreditPayment,
  PrintedPurchase,
  PrintedSale,
} from '@/receipts/records'
import { recordsOfAddress } from './showTemplate'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { openPopups } from '@/frame/dialogs/popups'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { printHelperSvc } from './printHelperSvc'

interface Opened {
  template: string
  // The records of a page are of its own kind.
  records: any
  show: boolean
  width: number
  /**
   * One entry for each call of print, noted before the printer answers, so a refused job is here
   * too.
   */
  prints: PrintOptions[]
  isClosed: boolean
}

let windows: Opened[]
let settings: SettingsDocument
/**
 * The printer's answer. It is looked up at each job, so a test can replace it after the setup.
 */
let takeJob: () => Promise<void>

beforeEach(() => {
  vi.useFakeTimers()
  windows = []
  takeJob = async () => {}
  const printing = {
    printers: async () => ['Till', 'Kitchen', 'Bar', 'Labels'],
    async open(address: string, { show, width }: { show: boolean; width: number }) {
      // Only the piece up to a second question mark is kept as the query. The cart's names contain
      // one, so a name that was not escaped would arrive cut off.
      const [page = '', query] = address.split('?')
      const template = page.replace('./resourcesTemplates/', '')
      const opened: Opened = {
        template,
        records: recordsOfAddress(`?${query}`),
        show,
        width,
        prints: [],
        isClosed: false,
      }
      windows.push(opened)
      return {
        print(options: PrintOptions) {
          opened.prints.push(options)
          return takeJob()
        },
        close: () => (opened.isClosed = true),
      }
    },
  }
  vi.stubGlobal('desktopShell', { printing })
  APPCONFIG.runEnvironment = 'desktopShell'

  settings = defaultSettings() as SettingsDocument
  Object.assign(settings.invoiceSettings, { salesPrinter: 'Till', kotPrinter: 'Kitchen' })
  settings.ownersInfo.emailPassword = 'of the mailbox'
  // The terminal's settings carry a second copy of the password, so that removing only the one at
  // the top is not enough to pass.
  settings.terminals = { Counter: { ownersInfo: { ...settings.ownersInfo } } }
  Object.assign(rootState, { mergedConfigurationsData: settings, appType: 'pharmacy' })
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  // APPCONFIG is one object for the whole module graph and would otherwise carry the desktop
  // setting on.
  APPCONFIG.runEnvironment = 'mobileDevice'
})

/**
 * Runs timers until none is left, with those that promises start on the way.
 */
const settled = () => vi.runAllTimersAsync()

const sale = (more: object = {}) =>
  ({
    print_after_sale: true,
    employee: 'Ravi',
    total: 50,
    cart: [4, 7, 9].map((line) => ({ line, name: 'Salt & pepper? 100% + ಉಪ್ಪು #1' })),
    ...more,
  }) as unknown as PrintedSale

const labels = Array.from({ length: 25 }, (_, index): Label => ({ barcode: String(1000000 + index) }))

it('prints each copy of a sale by itself, then closes the window', async () => {
  settings.invoiceSettings.receiptCopy = 2
  printHelperSvc.print(sale())
  await settled()

  expect(windows).toHaveLength(1)
  const { template, records, prints, isClosed, show, width } = windows[0]!
  const options = { printer: 'Till', headerFooterEnabled: false, landscape: false, marginsType: 0 }
  expect({ template, prints, isClosed, show, width }).toEqual({
    template: 'invoiceUnified.html',
    show: false,
    width: 793,
    prints: [options, options],
    isClosed: true,
  })
  expect(records.serverSalesDataClone.salesData.cart).toEqual(
    [1, 2, 3].map((line) => ({ line, name: 'Salt & pepper? 100% + ಉಪ್ಪು #1' })),
  )
  expect(records.mergedConfigurationsData.appType).toBe('pharmacy')
})

it('keeps the password of the mailbox out of every address', async () => {
  printHelperSvc.print(sale())
  printHelperSvc.printReceiveReciept(sale() as unknown as PrintedPurchase)
  printHelperSvc.printFuelReceipt({ amount: 1000 })
  await settled()
  // Without this count the next check would pass when nothing was printed at all.
  expect(windows).toHaveLength(3)
  expect(JSON.stringify(windows)).not.toContain('of the mailbox')
  // The password must be taken out of a copy: the shop still needs it in its settings.
  expect(settings.ownersInfo.emailPassword).toBe('of the mailbox')
})

it.each([
  ['on a phone', () => (APPCONFIG.runEnvironment = 'mobileDevice')],
  ['without a shell', () => vi.stubGlobal('desktopShell', undefined)],
  ['before the settings have loaded', () => delete rootState.mergedConfigurationsData],
])('does nothing %s', async (_, arrange) => {
  // Runs after the common setup and takes away just one of the conditions for printing.
  arrange()
  printHelperSvc.print(sale())
  printHelperSvc.printKot({ kotInfo: { kot_items: [] } })
  printHelperSvc.printReport({}, [])
  printHelperSvc.printBarcode({ item: [{ barcode: '1234567' }] })
  await settled()
  expect(windows).toEqual([])
})

it('prints a sale only when that was asked for', async () => {
  printHelperSvc.print(sale({ print_after_sale: false }))
  await settled()
  expect(windows).toEqual([])
})

// The window is opened before the copies are counted, so it has to be closed even when no job was
// sent.
it('closes the window without printing for copies that are no number', async () => {
  Object.assign(settings.invoiceSettings, { receiptCopy: 'two' })
  printHelperSvc.print(sale())
  await settled()
  expect(windows).toMatchObject([{ prints: [], isClosed: true }])
})

describe('a job that is not printed', () => {
  const told = () => openPopups.map(({ text }) => text)
  const logged = vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})
  beforeEach(() => {
    // Emptied in place, since the popups module holds the same array.
    openPopups.length = 0
    logged.mockClear()
  })

  it('is told with its printer, all in one message', async () => {
    settings.invoiceSettings.salesPrinter = 'Sold last year'
    settings.barcode.printer = 'Renamed'
    // The second job fails while the first message is still open. Its sentence joins that popup on
    // a new line, but the log gets a call for each.
    printHelperSvc.print(sale({ sale_id: 'POS 7' }))
    await settled()
    printHelperSvc.printBarcode({ item: labels })
    await settled()
    const sentences = [
      'Receipt POS 7 was not printed: this computer has no printer "Sold last year".',
      'A set of 25 labels was not printed: this computer has no printer "Renamed".',
    ]
    expect(told()).toEqual([sentences.join('\n')])
    expect(logged.mock.calls).toEqual(sentences.map((sentence) => [sentence]))
  })

  it.each([
    ['refuses it', () => Promise.reject(new Error('offline')), 'did not take it'],
    ['says nothing', () => new Promise<void>(() => {}), 'has not taken it yet'],
  ])('is told when the printer %s', async (_, answer, why) => {
    // The second answer never settles, so only a time limit in the service can end the wait; the
    // fake clock reaches it at once.
    takeJob = answer
    printHelperSvc.printKot({ kotInfo: { kot_items: [] }, tableNo: 5 })
    await settled()
    expect(told()).toEqual([`Kitchen ticket of table 5 was not printed: the printer "Kitchen" ${why}.`])
  })

  it('is told in passing where no printer was ever set', async () => {
    settings.invoiceSettings.salesPrinter = ''
    printHelperSvc.printCreditReceipt({ paymentId: 3, print_after_sale: 1 } as PrintedCreditPayment)
    // Moves the clock by 10 ms only, as settled would also run any timer that takes the notice
    // away.
    await vi.advanceTimersByTimeAsync(10)
    expect(passingNotice.value?.text).toBe('Credit receipt 3 was not printed: no printer is set for it.')
    expect(told()).toEqual([])
  })
})

it('sends kitchen tickets to the given printer, else to the kitchen', async () => {
  const ticket = { kotInfo: { kot_items: [{ name: 'Soup', quantity: 2 }] }, user: 'Ravi', tableNo: 5 }
  printHelperSvc.printKot(ticket)
  printHelperSvc.printKot(ticket, 'Bar')
  await settled()
  expect(windows.map(({ prints }) => prints[0]!.printer)).toEqual(['Kitchen', 'Bar'])
  expect(windows[0]!.records.serverSalesDataClone).toMatchObject({ employee: 'Ravi', tableNo: 5 })
})

it('marks fuel receipts for their page, not in the settings of the shop', async () => {
  printHelperSvc.printFuelReceipt({ amount: 1000 })
  await settled()
  expect(windows[0]!.records.mergedConfigurationsData.isFuelReceipt).toBe(true)
  expect(settings).not.toHaveProperty('isFuelReceipt')
})

it('leaves a visible preview open and notes its width', async () => {
  // The window is 70 + 2 + 8 = 80 mm wide, which at 96 pixels to 25.4 mm makes about 302.
  printHelperSvc.printPreview(settings, { show: true, print: false, width: 70, height: 500 })
  await settled()
  // 70 mm, margins of 1 mm and twice 4 mm of padding
  expect(windows).toMatchObject([{ show: true, width: 302, prints: [], isClosed: false }])
  expect(windows[0]!.records.mergedConfigurationsData.invoiceSettings.bodyWidthPerc).toBe(70)
})

// Each row gives changes to the barcode settings, additions to the request, the labels expected in
// each window and whether it is shown. With a limit of 10, 25 labels need windows of 10, 10 and 5;
// a preview ignores the limit.
it.each([
  ['in one window', {}, {}, [25], false],
  ['in windows of ten', { bLimitCopyHandling: '1', nLimitCopy: '10' }, {}, [10, 10, 5], false],
  ['together in a preview', { bLimitCopyHandling: '1', nLimitCopy: '10' }, { preview: true }, [25], true],
  ['nowhere without their printer', { printer: 'Till 9' }, {}, [], false],
])('prints labels %s', async (_, section, request, counts, show) => {
  Object.assign(settings.barcode as BarcodeSettings, { printer: 'Labels' }, section)
  printHelperSvc.printBarcode({ item: labels, ...request })
  await settled()
  expect(windows.map(({ records }) => records.params.item.length)).toEqual(counts)
  for (const opened of windows) {
    // Label windows stay open, unlike those of receipts, and the page learns from params.print
    // whether to print: true just when the window is hidden.
    expect(opened).toMatchObject({ show, isClosed: false, records: { params: { print: !show } } })
  }
  // Joined again, the sets must give the labels in their first order, with none lost or doubled at
  // the seams.
  expect(windows.flatMap(({ records }) => records.params.item)).toEqual(counts.length ? labels : [])
})
