import { openLocalDatabases } from '@/testing/localDatabases'
import { expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from './kassaroPouchSvc'
import { createLiveCollection } from './liveCollection'
import { pouchChangesEventHelper } from './pouchChangesEventHelper'

it('smoke', async () => {
  const items = createLiveCollection()
  pouchChangesEventHelper.initCollection({ allConfigs: { item: items } })
  await openLocalDatabases({ maindb: [{ _id: 'item_1' }, { _id: 'item_2' }, { _id: 'itemkit_2' }] })
  expect(items.collection.map((item) => item._id)).toEqual(['item_1', 'item_2'])
  await kassaroPouchSvc.getThisLocalPouchDB('maindb')!.put({ _id: 'item_3' })
  await vi.waitFor(() => expect(items.collection).toHaveLength(3))
  await openLocalDatabases({ maindb: [{ _id: 'item_9' }] })
  expect(items.collection.map((item) => item._id)).toEqual(['item_9'])
})
