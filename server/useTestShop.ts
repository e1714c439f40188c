import { afterAll } from 'vitest'
import type { ShopOptions } from './shop'
import { openTestShop, visitor } from './testing'

/** One shop for all tests of a file, with its administrator logged in. */
export async function useTestShop(options?: Partial<ShopOptions>) {
  const shop = await openTestShop(options)
  afterAll(() => shop.close())
  const admin = visitor(shop)
  await admin.logIn('admin')
  return { shop, admin }
}
