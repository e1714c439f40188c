/*
 * Interrupts a pull of 2500 documents at its third batch, then pulls again from the same or
 * another server database and counts what is fetched.
 */
import { expect, it, vi } from 'vitest'
import '@/testing/localDatabases'
import { isFilled, pullAll } from './firstPull'
import PouchDB from './pouchDB'

const documents = Array.from({ length: 2500 }, (_, number) => ({ _id: `item_${number}` }))

it.each([
  ['goes on where it was interrupted', 'shop', 1500],
  ['begins again when the server has another database by then', 'newShop', 2500],
])('%s', async (name, laterShop, fetchedLater) => {
  const device = new PouchDB(`device ${name}`)
  const shop = new PouchDB(`shop ${name}`)
  const later = laterShop === 'shop' ? shop : new PouchDB('newShop')
  for (const database of new Set([shop, later])) await database.bulkDocs(documents)

  const { bulkGet } = shop
  const fetch = vi.spyOn(shop, 'bulkGet').mockImplementationOnce(bulkGet).mockImplementationOnce(bulkGet)
  // The second batch is being stored when the third fails, so only the first is noted as done:
  // 2500 - 1000 leaves 1500 to fetch.
  fetch.mockRejectedValueOnce(new Error('Offline'))
  await expect(pullAll(device, shop, () => {})).rejects.toThrow('Offline')
  expect(await isFilled(device)).toBe(false)

  // For the same shop this is the spy from above, whose earlier calls must not count.
  const fetchLater = vi.spyOn(later, 'bulkGet').mockClear()
  await pullAll(device, later, () => {})
  expect(fetchLater.mock.calls.flatMap(([{ docs }]) => docs)).toHaveLength(fetchedLater)
  expect(await isFilled(device)).toBe(true)
  expect((await device.info()).doc_count).toBe(2500)
})
