import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { databaseNames, keepNotesApart } from './openData'
import type { ShopData } from './storage'
import { Refusal } from './failures'
import type { Kept } from './registers'
import { readSettings, saveSettings } from './settings'
import type { Doc } from './store'

type Backup = Record<(typeof databaseNames)[number], Doc[]> & { notes?: Doc[]; registers: Kept }

const folderOf = (folder: string) => join(folder, 'backUps')

export function listBackUps(folder: string): string[] {
  if (!existsSync(folderOf(folder))) return []
  const files = readdirSync(folderOf(folder)).filter((name) => name.endsWith('.json'))
  return files.map((name) => name.slice(0, -'.json'.length)).sort()
}

/** "2026-01-31_1015", the shop's local time; a second one in the same minute gets a number. */
function newName(taken: string[]): string {
  const now = new Date()
  const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString()
  const name = `${local.slice(0, 10)}_${local.slice(11, 16).replace(':', '')}`
  let count = 1
  const numbered = () => (count === 1 ? name : `${name}_${count}`)
  while (taken.includes(numbered())) count++
  return numbered()
}

export async function takeBackUp(folder: string, data: ShopData): Promise<string> {
  const name = newName(listBackUps(folder))
  const backup: Partial<Backup> = { registers: data.registers.kept, notes: await data.notes.all() }
  for (const database of databaseNames) backup[database] = await data[database].all()
  mkdirSync(folderOf(folder), { recursive: true })
  const path = join(folderOf(folder), `${name}.json`)
  // Under its own name only when it is whole. It holds the password hashes, so it is the owner's alone.
  try {
    writeFileSync(`${path}.new`, JSON.stringify(backup), { mode: 0o600, flush: true })
    renameSync(`${path}.new`, path)
  } catch (error) {
    rmSync(`${path}.new`, { force: true })
    throw new Refusal(`The backup could not be written (${(error as Error).message})`)
  }
  return name
}

/** Only what the list shows can be named, so no request reaches another file. */
export async function restoreBackUp(folder: string, data: ShopData, name: string): Promise<void> {
  if (!listBackUps(folder).includes(name)) throw new Refusal('There is no such backup')
  const backup = JSON.parse(readFileSync(join(folderOf(folder), `${name}.json`), 'utf8')) as Backup
  for (const database of databaseNames) await data[database].replaceAll(backup[database])
  await data.notes.replaceAll(backup.notes ?? [])
  await keepNotesApart(data)
  data.registers.restore(backup.registers)
  data.repeats.startOver()
  // Backups of earlier versions have the mailbox's password in the settings.
  saveSettings(data, await readSettings(data))
}
