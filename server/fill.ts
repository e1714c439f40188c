import type { AppType } from '@/platform/APPCONFIG'
import { openData } from './openData'
import { simulate } from './seed/simulate'
import type { Simulation } from './seed/simulation'

export interface Size {
  items: number
  customers: number
  sales: number
  purchases: number
}

const day = 86_400_000

/** Makes a large shop in the data folder, in place of any that is there. For measurements. */
export async function fillShop(
  dataFolder: string,
  { items = 20_000, customers = 5_000, sales = 50_000, purchases = sales / 20 }: Partial<Size> = {},
  appType: AppType = 'pharmacy',
): Promise<void> {
  const data = await openData(dataFolder, appType, true)
  const now = Date.now()
  const happen = (simulation: Simulation) => {
    for (let count = 0; count < items; count++) simulation.addItem(now - 366 * day)
    for (let count = 0; count < customers; count++) simulation.addCustomer(now - 366 * day)
    simulation.trade(now - 365 * day, now, sales, Math.round(purchases))
  }
  await data.alone(() => simulate(data, appType, happen))
  await data.close()
}
