import { listBackUps, restoreBackUp, takeBackUp } from '../backup'
import { Refusal } from '../failures'
import type { Handlers } from './request'

/** Backups lie in the shop's own data folder, whatever folder a request names. */
export const backUpAndRestore: Handlers = {
  'backUpAndRestore/takeBackUp': async ({ shop }) => ({ message: await takeBackUp(shop.folder, shop) }),

  'backUpAndRestore/listBackUps': ({ shop }) => listBackUps(shop.folder),

  async 'backUpAndRestore/restoreBackUp'({ shop, params }) {
    const { restoreLocation } = params as { restoreLocation?: unknown }
    await restoreBackUp(shop.folder, shop, String(restoreLocation))
    return { message: 'Restored' }
  },

  'backUpAndRestore/changeDatabaseLocation'() {
    throw new Refusal('The practice shop stays in its folder')
  },

  // Shown behind "Location  Configuration Added".
  'config/BackupDBRestApi': async ({ shop }) => `: ${await takeBackUp(shop.folder, shop)}`,
}
