import {
  createReadStream,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { open, readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { createInterface } from 'node:readline'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { databaseNames, keepNotesApart, resetData } from './openData'
import type { ShopKind } from '../appTypes'
import { Refusal } from '../failures'
import type { Kept } from './registers'
import { readSettings, saveSettings } from '../settings'
import { printedTime } from '../shopTime'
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

/** The backup that is being restored stands here, too: whoever deletes old ones meanwhile does not cut it off. */
const restoringOf = (folder: string) => join(folder, 'restoring')

function filesIn(place: string): Map<string, string> {
  if (!existsSync(place)) return new Map()
  const files = readdirSync(place).filter((file) => /\.jsonl?$/.test(file))
  return new Map(files.sort().map((file) => [file.replace(/\.jsonl?$/, ''), join(place, file)]))
}

export const listBackUps = (folder: string): string[] => [...filesIn(folderOf(folder)).keys()]

/** "2026-01-31_1015" on the shop's clock; a second one in the same minute gets a number. */
function newName(settings: SettingsDocument, isTaken: (name: string) => boolean): string {
  const name = printedTime(Date.now(), settings, 'YYYY-MM-DD_HHmm')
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
  const settings = await readSettings(data)
  const known = listBackUps(folder)
  const pathOf = (name: string) => join(folderOf(folder), name + ending)
  const buildingOf = (name: string) => `${pathOf(name)}.new`
  // Another one may be under way.
  const name = newName(settings, (name) => known.includes(name) || existsSync(buildingOf(name)))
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

interface BackUp {
  name: string
  path: string
  registers: Kept
}

/**
 * Only what lies in the shop's own folders can be named, so no request reaches another file. Nothing of a damaged one
 * may replace anything.
 */
async function findWhole(folder: string, name: string): Promise<BackUp> {
  const path = filesIn(restoringOf(folder)).get(name) ?? filesIn(folderOf(folder)).get(name)
  if (!path) throw new Refusal('There is no such backup')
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
  return { name, path, registers }
}

async function* docsOf(path: string, database: KeptDatabase): AsyncGenerator<Doc[]> {
  for await (const line of readLines(path)) if ('docs' in line && line.database === database) yield line.docs
}

/** Until the restored shop is written; the path at which it is held. */
function holdFile(folder: string, data: ShopData, path: string): string {
  const place = restoringOf(folder)
  const held = join(place, basename(path))
  data.afterwards(() => rmSync(place, { recursive: true, force: true }))
  try {
    mkdirSync(place, { recursive: true })
    if (!existsSync(held)) linkSync(path, held)
    return held
  } catch (error) {
    // Not every file system has second names: the backup is restored all the same.
    console.error('A backup that is being restored is not kept from being deleted:', error)
    return path
  }
}

export const restoreBackUp = async (folder: string, data: ShopData, name: string): Promise<void> =>
  replaceBy(await findWhole(folder, name), folder, data)

async function replaceBy(
  { name, registers, ...backUp }: BackUp,
  folder: string,
  data: ShopData,
): Promise<void> {
  const path = holdFile(folder, data, backUp.path)
  const writeSoFar = () => data.writeSoFar(JSON.stringify({ restored: name }))
  for (const database of keptDatabases) await data[database].replaceAll(docsOf(path, database), writeSoFar)
  data.registers.restore(registers)
  await takeOverRestored(data)
}

/** Backups of earlier versions have the mailbox's password in the settings, and private notes beside them. */
async function takeOverRestored(data: ShopData): Promise<void> {
  await keepNotesApart(data)
  saveSettings(data, await readSettings(data))
  data.repeats.startOver()
}

/** What the last run had begun when it ended. */
export async function finishReplacing(folder: string, kind: ShopKind, storage: Storage): Promise<void> {
  const unfinished = await storage.unfinished()
  if (!unfinished) return rmSync(restoringOf(folder), { recursive: true, force: true })
  const { restored } = JSON.parse(unfinished) as { restored?: string }
  console.log(
    'The last run ended in the middle of a restore or a reset: it is finished before the shop opens',
  )
  await storage.alone(async () => {
    // The end of this work is the end of what was begun.
    await storage.writeSoFar(unfinished)
    if (!restored) return resetData(storage, kind)
    const backUp = await findWhole(folder, restored).catch(() => undefined)
    if (backUp) return replaceBy(backUp, folder, storage)
    console.error(halfRestored(restored))
    return takeOverRestored(storage)
  })
}

const halfRestored = (name: string) =>
  `Backup ${name} was restored in part when the shop server ended, and is missing or damaged now. The shop opens with all ` +
  'that it holds: some of it as in the backup, the rest as it was before. Restoring another backup replaces both.'
