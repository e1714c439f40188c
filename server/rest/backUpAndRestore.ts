/*
 * Takes, lists and restores backups of the shop's folder on request. The folder is fixed by the
 * shop: a location sent along with a backup is at most mentioned in the answer, while a restore
 * passes the sent location on to the storage code.
 */
import { resolve } from 'node:path'
import { listBackUps, restoreBackUp, takeBackUp } from '../storage/backup'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { endOldLogins } from './login'
import type { Handlers } from './request'
import { checkMayDoAll } from './rights'

/** Backups lie in the shop's own data folder: a request could name any folder of this machine. */
function placeOf(name: string, { folder }: Shop, wanted: unknown): string {
  const place = resolve(folder, 'backUps')
  // Another folder is no reason to refuse: the backup has been taken by now, and the answer tells
  // the user where it really is.
  const others = wanted && wanted !== place ? `. This server does not use the folder "${wanted}"` : ''
  return `Backup ${name} was written to ${place}${others}`
}

export const backUpAndRestore: Handlers = {
  async 'backUpAndRestore/takeBackUp'({ shop, params }) {
    const { backUpLocation } = params as { backUpLocation?: unknown }
    return { message: placeOf(await takeBackUp(shop.folder, shop), shop, backUpLocation) }
  },

  'backUpAndRestore/listBackUps': ({ shop }) => listBackUps(shop.folder),

  async 'backUpAndRestore/restoreBackUp'(request) {
    const { shop, user, params } = request
    // The right is checked before anything is restored, and old logins are ended only once the
    // restore has succeeded: if it fails, they are left as they are.
    checkMayDoAll(user, shop.appType)
    const { restoreLocation } = params as { restoreLocation?: unknown }
    await restoreBackUp(shop.folder, shop, String(restoreLocation))
    await endOldLogins(request)
    return { message: 'Restored' }
  },

  'backUpAndRestore/changeDatabaseLocation'() {
    throw new Refusal('The practice shop stays in its folder')
  },

  // Shown behind "Location  Configuration Added".
  'config/BackupDBRestApi': async ({ shop }) => `: ${await takeBackUp(shop.folder, shop)}`,
}
