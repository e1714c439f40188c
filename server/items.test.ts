// @vitest-environment node
import { expect, it } from 'vitest'
import { openTestShop, visitor } from './testing'

it('exports every item with the columns of the import template', async () => {
  const shop = await openTestShop()
  const client = visitor(shop)
  await client.logIn('admin')
  const template = (await client.call<string>('GET', 'items/excel')).body.trim().split(',')
  const { items } = (await client.call<{ items: object[] }>('PUT', 'items/export')).body
  expect(items.length).toBeGreaterThan(100)
  expect(Object.keys(items[0]!)).toEqual(['item_id', ...template])
  await shop.close()
})
