/*
 * Follows sales orders through a local database as they appear, are cancelled and are opened
 * again.
 */
import { expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { openLocalDatabases } from '@/testing/localDatabases'
import { salesOrderDataSvc } from './salesOrderDataSvc'

it('holds the open orders with their delivery date in words', async () => {
  await openLocalDatabases({
    maindb: [{ _id: 'so_1', sales_info: { dlvDate: new Date(2024, 5, 11).getTime() } }, { _id: 'so_2' }],
  })
  const ids = () => salesOrderDataSvc.getAllDocs().map(({ _id }) => _id)
  // The first call of `ids` starts the following, so the list fills later and has to be polled.
  await vi.waitFor(() => expect(ids()).toEqual(['so_1', 'so_2']))
  // Key 1 stands for the id so_1, and month 5 is June because JavaScript counts months from 0.
  expect(salesOrderDataSvc.getDocById(1)?.sales_info?.dlvDateObj).toBe('June 11, 2024')

  const write = (orderStatus: string) =>
    kassaroPouchSvc.getThisLocalPouchDB('maindb')!.write([{ _id: 'so_1', orderStatus }] as never)
  await write('cancelled')
  await vi.waitFor(() => expect(ids()).toEqual(['so_2']))
  await write('open')
  await vi.waitFor(() => expect(ids()).toEqual(['so_2', 'so_1']))
})
