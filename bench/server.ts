import type { RunningShop } from '../server/shop'
import { visitor } from '../server/testing'

const day = 86_400_000

/** How long a till waits for the server while it does something large for somebody else. */
async function longestWait(till: ReturnType<typeof visitor>, work: Promise<unknown>): Promise<number> {
  let isDone = false
  const done = work.finally(() => (isDone = true))
  let longest = 0
  while (!isDone) {
    const start = performance.now()
    await till.call('GET', 'sales/getSalesRestApi')
    longest = Math.max(longest, performance.now() - start)
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  await done
  return longest
}

/** By their names, in milliseconds, each with its limit. Only on this machine: the shop's server is no phone. */
export async function measureServer(
  shop: RunningShop,
  tell: (name: string, time: number, limit: number) => void,
): Promise<void> {
  // Requests of one login wait for each other.
  const [till, office] = [visitor(shop), visitor(shop)]
  await till.logIn('admin')
  await office.logIn('admin')
  const yearsReport = () =>
    office.call('GET', 'reports/SummaryItemRestAPI', {
      start_date: new Date(Date.now() - 365 * day).toISOString(),
      end_date: new Date().toISOString(),
    })
  const measure = async (name: string, limits: [number, number], work: () => Promise<unknown>) => {
    const start = performance.now()
    const wait = await longestWait(till, work())
    tell(name, performance.now() - start, limits[0])
    tell(`${name}: the longest wait of a till`, wait, limits[1])
  }
  await measure("Server: the first report after a start, of a year's sales", [10_000, 250], yearsReport)
  await measure("Server: a year's sales once more", [6000, 250], yearsReport)
  await measure('Server: a backup', [60_000, 250], () => office.call('POST', 'backUpAndRestore/takeBackUp'))
}
