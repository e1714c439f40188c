/*
 * Runs a finished sale through mailInvoice against a practice shop and reads the result from that
 * shop's folder. A stubbed desktop shell stores the invoice markup as the PDF, so the attachment
 * can be searched as text. Mail goes through the spied API into the outbox, and the deletion mock
 * really removes the file, so the last check sees the true state of the disk.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { commonServerApis } from '@/api/commonServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import { APPCONFIG } from '@/platform/APPCONFIG'
import type { PdfPage } from '@/platform/desktopShell'
import { startCustomerDataSvc } from '@/people/customerDataSvc'
import { rootState } from '@/state/rootState'
import { usePracticeShop } from '@/testing/practiceShop'
import { mailInvoice } from './mailInvoice'
import { sampleSale } from '@/printing/sampleSale'

const { shop } = usePracticeShop(startCustomerDataSvc)

const sent = vi.spyOn(commonServerApis, 'sendEmailApi')
/**
 * Clearing the mocks before each test empties the recorded calls but keeps this implementation.
 */
const deleted = vi.fn(async (path: string) => rmSync(path))

/** A shell that writes the markup itself. */
async function writePdf(markup: string, name: string, page: PdfPage) {
  expect(page).toEqual({ format: 'A4', orientation: 'landscape' })
  const folder = join(shop().folder, 'invoices')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, name), markup)
  return join(folder, name)
}

const settings = defaultSettings()

beforeEach(() => {
  vi.clearAllMocks()
  vi.stubGlobal('desktopShell', { printing: { writePdf }, files: { delete: deleted } })
  APPCONFIG.runEnvironment = 'desktopShell'
  Object.assign(settings.ownersInfo, { company: 'Main shop', email: 'shop@example.org' })
  Object.assign(rootState, { mergedConfigurationsData: settings })
})
afterEach(() => {
  vi.unstubAllGlobals()
  APPCONFIG.runEnvironment = 'mobileDevice'
})

const mailed = (enableEmail: object) => {
  // Replaces the whole enableEmail object, so no switch of an earlier test remains.
  Object.assign(settings, { enableEmail })
  return mailInvoice({ ...sampleSale, customer: 'Anu <b>Rao</b>', email: 'anu@example.org' } as never)
}

it('mails the bill that the customer got, and leaves no file behind', async () => {
  const others = { toOthers: true, othersEmail: 'a@example.org,b@example.org' }
  await mailed({ value: true, afterSale: true, toOwner: true, toCustomer: true, ...others })
  // mailInvoice resolves without waiting for html2Pdf, so the deletion serves as the sign that the
  // mail is done.
  await vi.waitUntil(() => deleted.mock.calls.length)

  // Owner, others, then customer, with a comma after each address, even the last.
  expect(sent.mock.lastCall![0].email).toBe('shop@example.org,a@example.org,b@example.org,anu@example.org,')
  const outbox = join(shop().folder, 'outbox')
  const files = readdirSync(outbox).map((name) => readFileSync(join(outbox, name), 'utf8'))
  expect(files).toContainEqual(expect.stringMatching(/Thank you from Main shop[^]+Attachment: .+pos-12\.pdf/))
  expect(files).toContainEqual(expect.stringMatching(/Anu &lt;b&gt;Rao[^]+Cough syrup 100 ml/))
  expect(readdirSync(join(shop().folder, 'invoices'))).toEqual([])
})

// The second row differs from a working setup by its type: the text 'true' must not count as
// switched on.
it.each([
  { value: true, afterSale: false },
  { value: 'true', afterSale: true },
])('mails nothing with the switches %o', async (switches) => {
  await mailed({ toOwner: true, ...switches })
  expect(sent).not.toHaveBeenCalled()
})
