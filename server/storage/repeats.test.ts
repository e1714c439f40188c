// @vitest-environment node
import { expect, it } from 'vitest'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Inventory } from '@/documents/stock'
import { storedDocument, visitor } from '../testing'
import { useTestShop } from '../useTestShop'

/**
 * Counts what requests with a used id really do, by the stock of one item and the files in the
 * outbox. The steps build on each other: a refused try, the same id at once from two logins, then
 * again after a restart.
 */
const { shop, admin: client } = useTestShop()

const inStock = async () => (await storedDocument<Inventory>(shop, 'maindb', 'inventory_3')).quantity

it('does once what comes again under the same id, however soon and also after a restart', async () => {
  const text = (from: typeof client, request_id: string) =>
    from.call('PUT', 'common/sendSMS', { To: '9876543210', Msg: 'Your order is ready', request_id })
  const change = (from: typeof client, request_id: string, newQuantity: number, item_id = 3) =>
    from.call('PUT', 'items/saveInventoryRestApi', {
      item_id,
      batchId: 'XXXX-99-ZZ',
      comment: 'found',
      newQuantity,
      request_id,
    })
  const before = await inStock()

  // A refusal is not kept as a reply, so 'one' is still free for the real change below.
  expect(await change(client, 'one', 5, 999_999)).toMatchObject({ status: 400 })
  const elsewhere = visitor(shop)
  await elsewhere.logIn('admin')
  // A reply is kept by employee, call and id, so two logins of one employee share it: three
  // requests add 5 once, not 15.
  const replies = await Promise.all([client, elsewhere, client].map((from) => change(from, 'one', 5)))
  expect(replies).toEqual(Array(3).fill(replies[0]))
  expect(replies[0]).toMatchObject({ status: 200 })
  expect(await inStock()).toBe(before + 5)
  // 'a' comes twice, so six requests leave five files.
  const texts = ['a', 'b', 'c', 'd', 'e', 'a']
  await Promise.all(texts.map((id) => text(client, id)))
  const sent = () => readdirSync(join(shop.folder, 'outbox'))
  expect(sent()).toHaveLength(5)

  await shop.restart()
  await client.logIn('admin')
  expect(await change(client, 'one', 5)).toEqual(replies[0])
  expect(await inStock()).toBe(before + 5)
  expect(await text(client, 'a')).toMatchObject({ status: 200 })
  expect(sent()).toHaveLength(5)
  await change(client, 'two', 5)
  expect(await inStock()).toBe(before + 10)
})
