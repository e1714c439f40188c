import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { openPopups } from '@/frame/dialogs/popups'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { settingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { openCompanionApp } from '@/testing/companionApp'
import { nuvikCommonSvc } from './nuvikCommonSvc'
import { nuvikSaleSync } from './nuvikSaleSync'

let service: Awaited<ReturnType<typeof openCompanionApp>>
let disk: Record<string, string>

const lastPopup = () => openPopups.at(-1)

beforeEach(async () => {
  // The replies are picked for how `send` treats them: status 10000 counts as outdated even with
  // data present, and a filled `error` becomes the rejection. For invoices, the service confirms
  // all but the first id it was sent.
  service = await openCompanionApp({
    getNickName: ({ nuvikNumber }) => ({ data: `nick of ${nuvikNumber}` }),
    isShopRunning: () => ({ data: true, status: 10000 }),
    suspendShop: () => ({ error: 'not now' }),
    updatePdfInvoice: ({ invoiceDocs }) => ({
      data: (invoiceDocs as { invoiceId: string }[]).map(({ invoiceId }) => invoiceId).slice(1),
    }),
  })
  const sNuvikInvoiceSyncPath = {
    ROOT: '/my.shop/',
    'PENDING SYNC': 'pending/',
    'NOT REGISTERED': 'other/',
    INFO: 'info/',
  }
  const customerApp = { ...service.settings, sNuvikInvoiceSyncPath }
  APPCONFIG.serverSerialNumber = 'SN7'
  Object.assign(rootState, {
    appType: 'pharmacy',
    mergedConfigurationsData: { ...defaultSettings(), customerApp },
  })
  // The list is shared by the whole module, so popups left from an earlier test would spoil the
  // checks on it.
  openPopups.length = 0
})
afterEach(() => {
  service.close()
  delete APPCONFIG.serverSerialNumber
  delete globalThis.desktopShell
  vi.restoreAllMocks()
})

it('speaks for its shop, and looks up only what can be a number', async () => {
  const lookUp = (number: string, allowPhone?: boolean) =>
    nuvikCommonSvc.getNickNameOfNuvikUser(number, allowPhone)
  // Five digits are too few, seven are too many without `allowPhone`, and fourteen exceed even the
  // thirteen allowed with it.
  expect(await Promise.all([lookUp('12345'), lookUp('1234567'), lookUp('1'.repeat(14), true)])).toEqual([
    '',
    '',
    '',
  ])
  expect(service.asked).toEqual([])
  expect(await lookUp('123456')).toBe('nick of 123456')
  expect(service.asked).toEqual([
    {
      endPoint: 'getNickName',
      device: { id: 'pharmacy_SN7', token: 'pharmacy_SN7', version: '0.0.2' },
      param: { nuvikNumber: '123456' },
    },
  ])
})

it('passes refusals on, and says when the app is too old', async () => {
  // An ordinary refusal rejects with the service's own text and opens no popup; only the outdated
  // status does both.
  await expect(nuvikCommonSvc.suspendShop()).rejects.toBe('not now')
  expect(openPopups).toEqual([])
  await expect(nuvikCommonSvc.isShopRunning()).rejects.toBe('Please update your App')
  expect(lastPopup()?.title).toBe('Outdated Application')
})

it('notes an update in the shop’s settings; without a shop it throws at once, and is not in maintenance for ever', async () => {
  const save = vi.spyOn(settingsDataSvc, 'updateSettings').mockResolvedValue({} as never)
  expect(await nuvikCommonSvc.update()).toBe(true)
  const stored = { ...defaultSettings(), customerApp: { ...service.settings } }
  // Saving is mocked, so the change passed to it is run here by hand on separate settings; the
  // live ones must stay without the time.
  save.mock.calls[0]![0](stored)
  expect(stored.customerApp).toHaveProperty('lastUpdatedTime', expect.any(Number))
  expect(rootState.mergedConfigurationsData?.customerApp).not.toHaveProperty('lastUpdatedTime')

  delete APPCONFIG.serverSerialNumber
  // The address is read while the request is being put together, before any promise exists, hence
  // a plain throw. In `hardReset` the same throw happens inside an async callback and ends as
  // `false`.
  expect(() => nuvikCommonSvc.resumeShop()).toThrow('Invalid Server Address')
  expect(await nuvikCommonSvc.hardReset()).toBe(false)
  expect(nuvikCommonSvc.isInMaintenance()).toBe(false)
  expect(save).toHaveBeenCalledOnce()
})

it('uploads five invoices, past one that cannot be read, and deletes those that were taken', async () => {
  const ids = [1, 2, 3, 4, 5, 6, 7].map((number) => `177873300000${number}`)
  const pending = (id: string) => `/my.shop/PHARMACY/pending/${id}.pdf`
  disk = Object.fromEntries(
    ids.flatMap((id) => [
      [pending(id), `pdf ${id}`],
      [`/my.shop/PHARMACY/info/${id}.json`, id === ids[1] ? '{' : '{"total":20}'],
    ]),
  )
  globalThis.desktopShell = {
    files: {
      // Gives names relative to the folder, so the caller has to put the folder in front again
      // before it reads.
      list: async (folder: string) =>
        Object.keys(disk).flatMap((path) => (path.startsWith(folder) ? path.slice(folder.length) : [])),
      read: async (path: string) => new Blob([disk[path]!]),
      delete: async (path: string) => void delete disk[path],
    },
  } as never
  await nuvikSaleSync.syncPendingsToCloud()
  const [{ param }] = service.asked as unknown as [{ param: { invoiceDocs?: unknown[] } }]
  expect(param.invoiceDocs).toHaveLength(5)
  expect(param.invoiceDocs![0]).toMatchObject({
    invoiceInfo: { invoiceNumber: ids[0], time: ids[0], total: 20 },
    type: 'sale',
    media: { data: btoa(`pdf ${ids[0]}`), type: 'pdf' },
    shopId: 'SN7',
  })
  // The second has broken JSON and is passed over, so the five sent are the first and the third to
  // sixth. The first is not confirmed and stays; the seventh lies beyond the five.
  expect(ids.filter((id) => pending(id) in disk)).toEqual([ids[0], ids[1], ids[6]])
})
