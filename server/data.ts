import { ClassicLevel } from 'classic-level'
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { AppType } from './appTypes'
import { StartFailure } from './failures'
import { startingShop } from './seed'
import { settingsId } from './settings'
import { ShopFile } from './shopFile'
import { Store } from './store'

/** Everything that outlives the server's run. */
export interface ShopData {
  file: ShopFile
  maindb: Store
  coredb: Store
  users: Store
  closeData(): Promise<void>
}

/** What the REST modules work with. */
export interface Shop extends ShopData {
  appType: AppType
  folder: string
  port: number
  databasePort: number
  /** Runs when all work before it is done, so that nobody sees or changes half of a change. */
  alone<T>(work: () => T | Promise<T>): Promise<T>
  /** Sends a push event to every client. */
  push(event: string, payload: unknown): void
  /** Closes and opens again on the same ports, once the present request is answered. */
  restart(): void
}

export const databaseNames = ['coredb', 'users', 'maindb'] as const

export async function openData(folder: string, appType: AppType, fresh: boolean): Promise<ShopData> {
  const databases = join(folder, 'databases')
  const filePath = join(folder, 'shop.json')
  const forget = async () => {
    await refuseIfInUse(databases)
    for (const path of [databases, filePath]) rmSync(path, { recursive: true, force: true })
  }
  try {
    mkdirSync(folder, { recursive: true })
    if (fresh) await forget()
    const known = ShopFile.open(filePath)
    // A first start that was interrupted left no shop file: begin again.
    if (!known) await forget()
    const level = new ClassicLevel<string, string>(databases)
    await level.open()
    const data: ShopData = {
      file: known ?? ShopFile.create(filePath),
      maindb: await Store.open(level, 'maindb'),
      coredb: await Store.open(level, 'coredb'),
      users: await Store.open(level, 'users'),
      closeData: () => level.close(),
    }
    if (!known) await writeStart(data, appType)
    else if (!(await data.coredb.get(settingsId))) throw new Error('the settings are missing')
    return data
  } catch (error) {
    throw error instanceof StartFailure ? error : new StartFailure(sentenceFor(error as Error, folder))
  }
}

/** Deleting the files of a running shop would lose its data; damaged ones may go. */
async function refuseIfInUse(databases: string): Promise<void> {
  const level = new ClassicLevel(databases, { createIfMissing: false })
  try {
    await level.open()
    await level.close()
  } catch (error) {
    if (((error as Error).cause as { code?: string } | undefined)?.code === 'LEVEL_LOCKED') throw error
  }
}

function sentenceFor(error: Error & { code?: string }, folder: string): string {
  const { code, message } = (error.cause as typeof error | undefined) ?? error
  if (code === 'LEVEL_LOCKED') return `The shop in ${folder} is open already: another server uses it`
  if (/^E[A-Z]+$/.test(code ?? '')) return `The shop cannot be kept in ${folder} (${message})`
  return `The shop's data in ${folder} is damaged; start with --fresh to begin again (${message})`
}

/** Design documents come first in each database: a client's feeds wait for them only a short time. */
async function writeStart(data: ShopData, appType: AppType): Promise<void> {
  const start = startingShop(appType)
  for (const name of databaseNames) await data[name].saveAll(start[name])
  await data.file.startOver(start.passwords, start.lastNumbers)
}

/** The same again, under clients that may be in the middle of a pull: see `Store.replaceAll`. */
export async function resetData(data: ShopData, appType: AppType): Promise<void> {
  const start = startingShop(appType)
  for (const name of databaseNames) {
    await data[name].replaceAll(start[name])
    await data[name].forgetCheckpoints()
  }
  await data.file.startOver(start.passwords, start.lastNumbers)
}
