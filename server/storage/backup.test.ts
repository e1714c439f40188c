// @vitest-environment node
import {
  appendFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { finishReplacing, listBackUps, restoreBackUp, takeBackUp } from './backup'
import type { Storage } from './storage'
import { useShopData } from './useShopData'

/**
 * Reassigned whenever the storage is opened, so the helpers below use the variable at the time of
 * the call and must not keep an earlier value.
 */
let data: Storage
const { folder, open } = useShopData((opened) => (data = opened))
const names = async () => (await data.maindb.all<{ name: string }>('rack_')).map(({ name }) => name)
/**
 * The ids always start at rack_0, so a later call overwrites the racks of an earlier one and adds
 * more if its count is higher. The names then tell which state a rack comes from.
 */
const saveRacks = (name: string, count = 1) =>
  data.alone(() =>
    data.maindb.saveAll(Array.from({ length: count }, (_, at) => ({ _id: `rack_${at}`, name }))),
  )
const pathOf = (name: string, ending = 'jsonl') => join(folder, 'backUps', `${name}.${ending}`)

it('keeps the shop as it stood when the backup began, whatever is sold meanwhile', async () => {
  await saveRacks('before', 1200)
  // Not awaited, so that the next writes fall into the running backup. They rename all 1200 racks
  // and add 100; the restore has to undo both.
  const taking = data.beside((moment) => takeBackUp(folder, moment))
  await saveRacks('meanwhile', 1300)
  const name = await taking
  expect(listBackUps(folder)).toEqual([name])
  await data.alone(() => restoreBackUp(folder, data, name))
  expect(await names()).toEqual(Array(1200).fill('before'))
})

it('names a backup by the clock of the shop, wherever the machine stands', async () => {
  // Only the date is faked, timers go on running for the file work. The moment is 18:15 in UTC, so
  // a name made from UTC would end in 1815 instead of 2345.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-01-31T23:45:00+05:30') })
  const name = await data.beside((moment) => takeBackUp(folder, moment))
  vi.useRealTimers()
  expect(name).toBe('2026-01-31_2345')
})

it('takes two backups in the same minute, also at once', async () => {
  const take = () => data.beside((moment) => takeBackUp(folder, moment))
  // Neither file is finished when the other name is chosen, so the list of backups alone cannot
  // keep them apart; the unfinished file has to count as taken, too.
  const taken = await Promise.all([take(), take()])
  expect(listBackUps(folder)).toEqual([...new Set(taken)].sort())
  expect(new Set(taken).size).toBe(2)
})

it('takes no backup of half a restore, and begins no restore in the middle of a backup', async () => {
  const take = () => data.beside((moment) => takeBackUp(folder, moment))
  await saveRacks('before', 1200)
  const name = await take()
  await saveRacks('after', 1300)
  const { writeSoFar } = data
  let release = () => {}
  // Stays open until release is called, as a long backup would, and the restore must not begin
  // before that.
  const slow = data.beside(() => new Promise<void>((resolve) => (release = resolve)))
  let meanwhile: Promise<string> | undefined
  data.writeSoFar = async (unfinished) => {
    await writeSoFar(unfinished)
    // Both names at once mean that the restore is half done. The backup is started once and not
    // awaited: if it waits for the restore to end, waiting here would block both.
    if (new Set(await names()).size === 2) meanwhile ??= take()
  }
  const restoring = data.alone(() => restoreBackUp(folder, data, name))
  await new Promise((resolve) => setTimeout(resolve, 300))
  // Noted before the release: in 300 ms the restore has not replaced anything.
  const isUntouched = !meanwhile
  release()
  await Promise.all([slow, restoring])
  const taken = await meanwhile!
  await data.alone(() => restoreBackUp(folder, data, taken))
  expect(await names()).toEqual(Array(1200).fill('before'))
  expect(isUntouched).toBe(true)
})

describe('a restore that a power cut interrupted', () => {
  let name: string
  beforeEach(async () => {
    vi.spyOn(console, 'log').mockImplementation(() => {})
    await saveRacks('before', 1200)
    name = await data.beside((moment) => takeBackUp(folder, moment))
    await saveRacks('after', 1300)
    const { writeSoFar } = data
    // The real method runs first, so the storage has noted the unfinished restore before the error
    // breaks it off among old and new racks.
    data.writeSoFar = async (unfinished) => {
      await writeSoFar(unfinished)
      if (new Set(await names()).size === 2) throw new Error('power cut')
    }
    await expect(data.alone(() => restoreBackUp(folder, data, name))).rejects.toThrow('power cut')
    // After the failure neither writing nor a backup is possible until the storage is opened anew,
    // so the half state cannot be built upon.
    await expect(saveRacks('later')).rejects.toThrow('has to be started again')
    await expect(data.beside((moment) => takeBackUp(folder, moment))).rejects.toThrow(
      'has to be started again',
    )
    await data.close()
    await open()
  })

  it('is finished at the next start, also when its backup was deleted meanwhile', async () => {
    // The restore gave the file a second name in the folder "restoring", and its content survives
    // the deletion of the first.
    rmSync(join(folder, 'backUps'), { recursive: true })
    await finishReplacing(folder, 'pharmacy', data)
    expect(await names()).toEqual(Array(1200).fill('before'))
    expect(await data.unfinished()).toBeUndefined()
    expect(readdirSync(folder)).toEqual(['databases'])
  })

  it('leaves a shop that opens with all it holds when nothing of its backup is left', async () => {
    const tell = vi.spyOn(console, 'error').mockImplementation(() => {})
    // With the second name gone as well, nothing can finish the restore: the mixture stays, the
    // mark is cleared, and writing works again.
    for (const place of ['backUps', 'restoring']) rmSync(join(folder, place), { recursive: true })
    await finishReplacing(folder, 'pharmacy', data)
    expect(tell).toHaveBeenCalledWith(expect.stringContaining(`Backup ${name} was restored in part`))
    const kept = await names()
    expect([kept.length, new Set(kept)]).toEqual([1300, new Set(['before', 'after'])])
    expect(await data.unfinished()).toBeUndefined()
    await saveRacks('later')
  })
})

it('restores a backup of an earlier version, and nothing of one that is damaged', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const databases = { coredb: await data.coredb.all(), users: await data.users.all() }
  const maindb = [{ _id: 'rack_0', name: 'older' }]
  const name = await data.beside((moment) => takeBackUp(folder, moment))
  // The ending .json selects the old format, one text for the whole shop. It has no notes here,
  // which is read as an empty list.
  writeFileSync(
    pathOf('older', 'json'),
    JSON.stringify({ registers: data.registers.kept, ...databases, maindb }),
  )
  await data.alone(() => restoreBackUp(folder, data, 'older'))
  expect(await names()).toEqual(['older'])

  // The closing line takes 17 bytes with its line break, so cutting 20 also breaks the line before
  // it.
  truncateSync(pathOf(name), readFileSync(pathOf(name)).length - 20)
  const restore = () => data.alone(() => restoreBackUp(folder, data, name))
  await expect(restore()).rejects.toThrow('damaged')
  appendFileSync(pathOf(name), '\n{')
  await expect(restore()).rejects.toThrow('damaged')
  // The file is read to its end before anything is replaced, so a damaged one leaves the racks as
  // they were.
  expect(await names()).toEqual(['older'])
  expect(existsSync(pathOf(name))).toBe(true)
})

it('reads one moment beside what is written, also through look-ups', async () => {
  const byName = { type: 'rack_', keysOf: ({ name }: { name: string }) => [name] }
  await saveRacks('old', 3)
  const seen = await data.beside(async ({ maindb }) => {
    // Awaited inside the reading, so an ordinary write must not wait for the reader to end. It
    // renames rack_0 and rack_1: the moment still finds 3 old and 0 new, the live database 1 old.
    await saveRacks('new', 2)
    return [await maindb.find(byName, 'old'), await maindb.find(byName, 'new')].map(({ length }) => length)
  })
  expect(seen).toEqual([3, 0])
  expect(await data.maindb.find(byName, 'old')).toHaveLength(1)
})
