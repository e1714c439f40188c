import { shopName } from '@/documents/settingsDocument'
import { readSettings } from '../settings'
import type { Shop } from '../data'

/** How the shop shows up in the list of servers that a client has found. */
export async function pingReply(shop: Shop, arrivedAt = '127.0.0.1') {
  const settings = await readSettings(shop)
  return {
    name: shopName(settings) || 'Practice shop',
    serverId: shop.registers.serialNumber,
    appType: shop.appType,
    port: shop.port,
    serverIp: arrivedAt.replace('::ffff:', ''),
    locationName: shopName(settings),
  }
}
