import type { AppType } from '@/platform/APPCONFIG'
import { openData } from './storage/openData'
import { simulate } from './seed/simulate'
import type { Simulation } from './seed/simulation'

export interface Size {
  items: number
  customers: number
  /** In a year. */
  sales: number
  purchases: number
  years: number
}

const day = 86_400_000

/** Makes a large shop in the data folder, in place of any that is there. For measurements. */
export async function fillShop(
  dataFolder: string,
  {
    items = 20_000,
    customers = 5_000,
    sales = 50_000,
    purchases = sales / 20,
    years = 1,
  }: Partial<Size> = {},
  appType: AppType = 'pharmacy',
): Promise<void> {
  const data = await openData(dataFolder, appType, true)
  const now = Date.now()
  const opening = now - (365 * years + 1) * day
  const open = (simulation: Simulation) => {
    for (let count = 0; count < items; count++) simulation.addItem(opening)
    for (let count = 0; count < customers; count++) simulation.addCustomer(opening)
  }
  await data.alone(() => simulate(data, appType, open))
  // One after the other: ten of them do not fit into the memory.
  for (let year = years; year > 0; year--) {
    const start = now - 365 * year * day
    const trade = (simulation: Simulation) =>
      simulation.trade(start, start + 365 * day, sales, Math.round(purchases))
    await data.alone(() => simulate(data, appType, trade))
  }
  await data.close()
}
