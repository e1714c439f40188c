import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest'
import type { ShopOptions } from './shop'
import { openTestShop, visitor, type TestShop } from './testing'

/**
 * A new shop for each test, with its administrator logged in: no test finds what another one left. They are copies of
 * one that is filled once, because that takes longest.
 */
export function useTestShop(options?: Partial<ShopOptions>) {
  const shop = {} as TestShop
  const admin = visitor(shop)
  let filled: TestShop
  beforeAll(async () => {
    filled = await openTestShop(options)
    await filled.stop()
  })
  beforeEach(async () => {
    Object.assign(shop, await openTestShop(options, filled))
    await admin.logIn('admin')
  })
  afterEach(() => shop.close())
  afterAll(() => filled.close())
  return { shop, admin }
}
