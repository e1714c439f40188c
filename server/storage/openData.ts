import { ClassicLevel } from 'classic-level'
import { chmodSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { ShopKind } from '../appTypes'
import { StartFailure } from '../failures'
import { emptyShop, startingShop, type StartingShop } from '../seed'
import { readSettings, saveSettings, settingsId } from '../settings'
import { Storage, type ShopData } from './storage'
import { inParts } from './store'

export const databaseNames = ['coredb', 'users', 'maindb'] as const

export async function openData(
  folder: string,
  kind: ShopKind,
  fresh: boolean,
  isEmpty = false,
): Promise<Storage> {
  const databases = join(folder, 'databases')
  let storage: Storage | undefined
  try {
    if (fresh) await deleteUnused(databases)
    if (!existsSync(databases)) await createShop(databases, isEmpty ? emptyShop(kind) : startingShop(kind))
    storage = await Storage.open(databases)
    if (storage.registers.isMissing) await takeOver(storage, databases)
    await storage.alone(() => keepNotesApart(storage!))
    if (!(await storage.coredb.get(settingsId))) throw new Error('the settings are missing')
    return storage
  } catch (error) {
    await storage?.close()
    throw error instanceof StartFailure ? error : new StartFailure(sentenceFor(error as Error, folder))
  }
}

/** The databases hold password hashes. */
const ownersAlone = 0o700

/** Built under another name: a first start that is interrupted leaves no half of a shop. */
async function createShop(databases: string, start: StartingShop): Promise<void> {
  const building = `${databases}.new`
  await deleteUnused(building)
  mkdirSync(building, { recursive: true, mode: ownersAlone })
  const storage = await Storage.open(building, true)
  await storage.alone(async () => {
    for (const name of databaseNames) storage[name].saveAll(start[name])
    await storage.registers.startOver(start.passwords, start.lastNumbers)
  })
  await storage.close()
  renameSync(building, databases)
}

/** Shops of earlier versions kept their registers in a file beside the databases. */
async function takeOver(storage: Storage, databases: string): Promise<void> {
  const path = join(databases, '../shop.json')
  let registers
  try {
    registers = JSON.parse(readFileSync(path, 'utf8'))
    if (!registers.serialNumber) throw new Error('empty')
  } catch {
    const ways = 'put it back from a copy, or start with --fresh to begin again'
    throw new StartFailure(`The shop's file ${path} is missing or damaged: ${ways}`)
  }
  chmodSync(databases, ownersAlone)
  await storage.alone(async () => {
    storage.registers.takeOver(registers)
    saveSettings(storage, await readSettings(storage))
  })
  rmSync(path)
}

/** Earlier versions kept the employees' own notes where every device copies them from. */
export async function keepNotesApart({ coredb, notes }: ShopData): Promise<void> {
  const found = await coredb.all('notepad_')
  notes.saveAll(found)
  coredb.remove(...found.map(({ _id }) => _id))
}

/** Deleting the files of a running shop would lose its data; damaged ones may go. */
async function deleteUnused(databases: string): Promise<void> {
  const level = new ClassicLevel(databases, { createIfMissing: false })
  try {
    await level.open()
    await level.close()
  } catch (error) {
    if (isInUse(error as Error)) throw error
  }
  rmSync(databases, { recursive: true, force: true })
}

const codeOf = (error: Error) => ((error.cause ?? error) as { code?: string }).code

const isInUse = (error: Error) => codeOf(error) === 'LEVEL_LOCKED'

function sentenceFor(error: Error, folder: string): string {
  const { message } = (error.cause as Error | undefined) ?? error
  if (isInUse(error)) return `The shop in ${folder} is open already: another server uses it`
  // Of the file system: the data may be as good as ever.
  if (/^E[A-Z]+$|IO_ERROR$/.test(codeOf(error) ?? ''))
    return `The shop cannot be kept in ${folder} (${message})`
  return `The shop's data in ${folder} is damaged; start with --fresh to begin again (${message})`
}

/**
 * The starting documents again, under clients that may be in the middle of a pull: see `Store.replaceAll`. Design
 * documents come first in each database: a client's feeds wait for them only a short time.
 */
export async function resetData(data: ShopData, kind: ShopKind): Promise<void> {
  // As it is written: a field that is undefined would make a document look changed.
  const start = JSON.parse(JSON.stringify(startingShop(kind))) as ReturnType<typeof startingShop>
  const writeSoFar = () => data.writeSoFar('{}')
  for (const name of databaseNames) {
    await data[name].replaceAll(inParts(start[name]), writeSoFar)
    await data[name].forgetCheckpoints()
  }
  for (const name of ['carts', 'notes', 'reportFiles'] as const) await data[name].replaceAll([], writeSoFar)
  data.repeats.startOver()
  await data.registers.startOver(start.passwords, start.lastNumbers)
}
