import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach } from 'vitest'
import { openData } from './openData'
import type { Storage } from './storage'

/** For tests of what a shop keeps, without its server: new for each test, and handed over whenever it is opened. */
export function useShopData(take: (data: Storage) => void) {
  const folder = mkdtempSync(join(tmpdir(), 'shop-'))
  let data: Storage
  const open = async () => take((data = await openData(folder, 'pharmacy', false)))
  beforeEach(open)
  afterEach(async () => {
    await data.close()
    rmSync(folder, { recursive: true, force: true })
  })
  return { folder, open }
}
