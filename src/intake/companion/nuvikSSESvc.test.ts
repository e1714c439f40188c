/*
 * Feeds notices to the service by hand, without a stream, and looks at what it keeps, raises and
 * opens. Customer creation and the router are replaced by spies, so nothing is stored and no
 * screen opens.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import type { CustomerAppSettings } from '@/documents/settingsDocument'
import { router } from '@/frame/navigation/navigation'
import { customerDataSvc } from '@/people/customerDataSvc'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { nuvikSSESvc } from './nuvikSSESvc'

beforeEach(() => {
  // A limit of 3 is low enough for both tests to run over it.
  const customerApp = { sseMaxCount: 3 } as CustomerAppSettings
  rootState.mergedConfigurationsData = { ...defaultSettings(), customerApp }
})
afterEach(() => void vi.restoreAllMocks())

it('keeps the newest notices, and makes a customer of a scan once', async () => {
  const create = vi.spyOn(customerDataSvc, 'createCustomer').mockResolvedValue({} as never)
  vi.spyOn(customerDataSvc, 'getCustomerStruct').mockReturnValue({} as never)
  const data = { nuvikNumber: 700700, firstName: 'Anu', phone: '9800000003' }
  for (const type of ['welcome', 'scanBillSuccess', 'scanBillSuccess', 'nuvikOrderNew', 'unheard of'])
    nuvikSSESvc.sseRecieved({ type, data })
  // Five come in: 'welcome' is dropped, and of the other four the limit cuts the oldest, the first
  // scan.
  expect(nuvikSSESvc.notices.map(({ type }) => type)).toEqual([
    'unheard of',
    'nuvikOrderNew',
    'scanBillSuccess',
  ])
  // The mocked creation stores nobody, so it is the service's own memory that stops the second
  // scan.
  expect(create).toHaveBeenCalledOnce()
  expect(create.mock.calls[0]![0]).toMatchObject({ nuvikId: 700700, first_name: 'Anu' })

  nuvikSSESvc.sseOnClick(nuvikSSESvc.notices[0]!, 0)
  expect(nuvikSSESvc.notices).toHaveLength(3)
  nuvikSSESvc.clearSSENotifications()
  expect(nuvikSSESvc.notices).toEqual([])
})

it('tells open screens what is new, and opens none of them anew', () => {
  const heard: string[] = []
  const stops = (['brontelOrderUpdate', 'reloadapp.items', 'reloadapp.sales'] as const).map((event) =>
    listen(event, () => heard.push(event)),
  )
  const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  rootState.currentState = 'app.items'
  for (const type of ['nuvikOrderUpdate', 'nuvikOrderNew', 'uploadPendingImagesOnlineSuccess', 'scanBillAdd'])
    nuvikSSESvc.sseRecieved({ type })
  // A click takes its notice out of the list, hence the copy, and hence position 0 for whichever
  // is next.
  for (const notice of [...nuvikSSESvc.notices]) nuvikSSESvc.sseOnClick(notice, 0)
  expect(heard).toEqual(['brontelOrderUpdate', 'reloadapp.items'])
  expect(opened.mock.calls).toEqual([[{ name: 'app.sales', force: true }]])
  for (const stop of stops) stop()
})
