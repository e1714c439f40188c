import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { AppType } from './appTypes'
import { StartFailure } from './failures'
import { startingShop } from './seed'
import { ShopFile } from './shopFile'
import { Store } from './store'

/** Everything that outlives the server's run. */
export interface ShopData {
  file: ShopFile
  maindb: Store
  coredb: Store
  users: Store
  checkpoints: Store
}

export const replicatedStores = ['coredb', 'users', 'maindb'] as const

export async function openData(folder: string, appType: AppType, fresh: boolean): Promise<ShopData> {
  const databases = join(folder, 'databases')
  const filePath = join(folder, 'shop.json')
  const forget = () => [databases, filePath].forEach((path) => rmSync(path, { recursive: true, force: true }))
  try {
    if (fresh) forget()
    const known = ShopFile.open(filePath)
    // A first start that was interrupted left no shop file: begin again.
    if (!known) forget()
    mkdirSync(databases, { recursive: true })
    const data: ShopData = {
      file: known ?? ShopFile.create(filePath),
      maindb: new Store(join(databases, 'maindb')),
      coredb: new Store(join(databases, 'coredb')),
      users: new Store(join(databases, 'users')),
      checkpoints: new Store(join(databases, 'checkpoints')),
    }
    await checkStores(data)
    if (!known) await writeStart(data, appType)
    else if (!(await data.coredb.get('kassaroApplicationSettings_')))
      throw new Error('The settings are missing')
    return data
  } catch (error) {
    throw error instanceof StartFailure ? error : new StartFailure(sentenceFor(error as Error, folder))
  }
}

async function checkStores({ maindb, coredb, users, checkpoints }: ShopData): Promise<void> {
  const results = await Promise.allSettled([maindb, coredb, users, checkpoints].map((store) => store.info()))
  for (const result of results) if (result.status === 'rejected') throw result.reason
}

function sentenceFor({ message }: Error, folder: string): string {
  if (/\/LOCK: Resource/.test(message)) return `The shop in ${folder} is open already: another server uses it`
  if (/EACCES|EROFS|ENOSPC|ENOTDIR|EEXIST/.test(message))
    return `The shop cannot be kept in ${folder} (${message})`
  return `The shop's data in ${folder} is damaged; start with --fresh to begin again (${message})`
}

/** Design documents come first in each database: a client's feeds wait for them only a short time. */
async function writeStart(data: ShopData, appType: AppType): Promise<void> {
  const start = startingShop(appType)
  for (const name of replicatedStores) await data[name].write(start[name])
  for (const [login, password] of Object.entries(start.passwords))
    await data.file.setPassword(login, password)
  data.file.countUsed(start.lastNumbers)
  data.file.save()
}

/** Begins again under running clients: see `Store.replaceAll`. */
export async function resetData(data: ShopData, appType: AppType): Promise<void> {
  const start = startingShop(appType)
  for (const name of replicatedStores) await data[name].replaceAll(start[name])
  await data.checkpoints.replaceAll([])
  data.file.restore({ credentials: {}, lastNumbers: start.lastNumbers })
  for (const [login, password] of Object.entries(start.passwords))
    await data.file.setPassword(login, password)
  data.file.save()
}

export const closeData = ({ maindb, coredb, users, checkpoints }: ShopData) =>
  Promise.all([maindb, coredb, users, checkpoints].map((store) => store.close()))
