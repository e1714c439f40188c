import {
  createReadStream,
  existsSync,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { open, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { databaseNames, keepNotesApart, resetData } from './openData'
import type { ShopKind } from './appTypes'
import { Refusal } from './failures'
import type { Kept } from './registers'
import { readSettings, saveSettings } from './settings'
import type { ShopData, ShopMoment, Storage } from './storage'
import { inParts, type Doc } from './store'

/**
 * A line of JSON for the registers, one for each few hundred documents of a database, and one that says that the file is
 * whole: a shop of many years does not fit into one text.
 */
type Line = { registers: Kept } | { database: KeptDatabase; docs: Doc[] } | { isWhole: true }

const keptDatabases = [...databaseNames, 'notes'] as const
type KeptDatabase = (typeof keptDatabases)[number]

/** As earlier versions wrote them: one text for the whole shop. */
type WholeShop = Record<(typeof databaseNames)[number], Doc[]> & { notes?: Doc[]; registers: Kept }

const ending = '.jsonl'

const folderOf = (folder: string) => join(folder, 'backUps')

function filesOf(folder: string): Map<string, string> {
  if (!existsSync(folderOf(folder))) return new Map()
  const files = readdirSync(folderOf(folder)).filter((file) => /\.jsonl?$/.test(file))
  return new Map(files.sort().map((file) => [file.replace(/\.jsonl?$/, ''), join(folderOf(folder), file)]))
}

export const listBackUps = (folder: string): string[] => [...filesOf(folder).keys()]

/** "2026-01-31_1015", the shop's local time; a second one in the same minute gets a number. */
function newName(isTaken: (name: string) => boolean): string {
  const now = new Date()
  const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString()
  const name = `${local.slice(0, 10)}_${local.slice(11, 16).replace(':', '')}`
  let count = 1
  const numbered = () => (count === 1 ? name : `${name}_${count}`)
  while (isTaken(numbered())) count++
  return numbered()
}

async function* linesOf(data: ShopMoment): AsyncGenerator<Line> {
  yield { registers: data.registers.kept }
  for (const database of keptDatabases)
    for await (const docs of data[database].parts()) yield { database, docs }
  yield { isWhole: true }
}

export async function takeBackUp(folder: string, data: ShopMoment): Promise<string> {
  const known = listBackUps(folder)
  const pathOf = (name: string) => join(folderOf(folder), name + ending)
  const buildingOf = (name: string) => `${pathOf(name)}.new`
  // Another one may be under way.
  const name = newName((name) => known.includes(name) || existsSync(buildingOf(name)))
  const [path, building] = [pathOf(name), buildingOf(name)]
  mkdirSync(folderOf(folder), { recursive: true })
  // Under its own name only when it is whole. It holds the password hashes, so it is the owner's alone.
  try {
    writeFileSync(building, '', { mode: 0o600 })
    const file = await open(building, 'a')
    try {
      for await (const line of linesOf(data)) await file.appendFile(`${JSON.stringify(line)}\n`)
      await file.sync()
    } finally {
      await file.close()
    }
    renameSync(building, path)
  } catch (error) {
    rmSync(building, { force: true })
    throw new Refusal(`The backup could not be written (${(error as Error).message})`)
  }
  return name
}

async function* readLines(path: string): AsyncGenerator<Line> {
  if (path.endsWith(ending)) {
    for await (const text of createInterface({ input: createReadStream(path), crlfDelay: Infinity }))
      yield JSON.parse(text) as Line
    return
  }
  const shop = JSON.parse(await readFile(path, 'utf8')) as WholeShop
  yield { registers: shop.registers }
  for (const database of keptDatabases)
    for (const docs of inParts(shop[database] ?? [])) yield { database, docs }
  yield { isWhole: true }
}

/** Nothing of a damaged file may replace anything. */
async function registersOf(path: string): Promise<Kept> {
  let registers: Kept | undefined
  let isWhole = false
  try {
    for await (const line of readLines(path)) {
      if ('registers' in line) registers = line.registers
      isWhole = 'isWhole' in line
    }
  } catch (error) {
    console.error('A backup could not be read:', error)
  }
  if (!registers || !isWhole) throw new Refusal('This backup is damaged: nothing was restored')
  return registers
}

async function* docsOf(path: string, database: KeptDatabase): AsyncGenerator<Doc[]> {
  for await (const line of readLines(path)) if ('docs' in line && line.database === database) yield line.docs
}

/** Only what the list shows can be named, so no request reaches another file. */
export async function restoreBackUp(folder: string, data: ShopData, name: string): Promise<void> {
  const path = filesOf(folder).get(name)
  if (!path) throw new Refusal('There is no such backup')
  const registers = await registersOf(path)
  const writeSoFar = () => data.writeSoFar(JSON.stringify({ restored: name }))
  for (const database of keptDatabases) await data[database].replaceAll(docsOf(path, database), writeSoFar)
  await keepNotesApart(data)
  data.registers.restore(registers)
  data.repeats.startOver()
  // Backups of earlier versions have the mailbox's password in the settings.
  saveSettings(data, await readSettings(data))
}

/** What the last run had begun when it ended. */
export async function finishReplacing(folder: string, kind: ShopKind, storage: Storage): Promise<void> {
  const unfinished = await storage.unfinished()
  if (!unfinished) return
  const { restored } = JSON.parse(unfinished) as { restored?: string }
  await storage.alone(() => (restored ? restoreBackUp(folder, storage, restored) : resetData(storage, kind)))
}
