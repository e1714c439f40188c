import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fillShop, type Size } from '../server/fill'
import { startShop, type RunningShop } from '../server/shop'

interface Filled {
  size: Size
  time: number
  /** The browser keeps its copy of the shop by the address. */
  port: number
}

const aDay = 86_400_000

function readNote(path: string): Filled | undefined {
  return existsSync(path) ? (JSON.parse(readFileSync(path, 'utf8')) as Filled) : undefined
}

/** Opens the shop of an earlier run, unless that was filled otherwise or has had no sales for a day. */
export async function openFilledShop(folder: string, size: Size): Promise<RunningShop> {
  const notePath = join(folder, 'filled.json')
  const dataFolder = join(folder, 'shop')
  const open = (port: number) => startShop({ dataFolder, port, databasePort: 0 })
  const before = readNote(notePath)
  const isSame = JSON.stringify(before?.size) === JSON.stringify(size)
  if (before && isSame && Date.now() - before.time < aDay) return open(before.port)

  console.log(
    `Filling a shop: ${Object.entries(size)
      .map((entry) => entry.reverse().join(' '))
      .join(', ')} …`,
  )
  rmSync(folder, { recursive: true, force: true })
  await fillShop(dataFolder, size)
  const shop = await open(0)
  const note: Filled = { size, time: Date.now(), port: Number(new URL(shop.url).port) }
  writeFileSync(notePath, JSON.stringify(note))
  return shop
}
