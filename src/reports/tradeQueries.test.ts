/*
 * Checks how salesOf cuts a long period into parts, against a local database filled with sales and
 * returns. The helper read runs a query to its end, checks order and progress, and gives the
 * counts that the test compares.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { openLocalDatabases } from '@/testing/localDatabases'
import { salesOf, type ReportParams } from './tradeQueries'

const start = Date.UTC(2025, 0, 1, 8)
const count = 9000
/**
 * One sale every 50 minutes: 9000 of them fill about 312 days.
 */
const timeOf = (number: number) => start + number * 3_000_000

beforeAll(async () => {
  const sales = Array.from({ length: count }, (_, number) => ({
    _id: `sale_${number}`,
    sale_id: number,
    sale_items: [],
    payments: [],
    sales_info: { sale_time: timeOf(number), employee_id: number % 2 ? 'ravi' : 'anu', customer_id: '3' },
  }))
  // Each return comes a millisecond after a sale, so no two documents share a time. Number 5 is
  // rejected, which leaves 89 of 90.
  const returns = Array.from({ length: 90 }, (_, id) => ({
    _id: `saleReturn_${id}`,
    id,
    items: [],
    payments: [],
    bRejected: id === 5,
    info: { id, time: timeOf(id * 100) + 1, employee_id: 'ravi', customer_id: '3' },
  }))
  await openLocalDatabases({ maindb: [...sales, ...returns] })
})

async function read(params: Partial<ReportParams>) {
  const parts = []
  const showDone = vi.fn()
  for await (const part of salesOf({ sale_type: 'all', ...params }, showDone)) parts.push(part)
  const times = parts.flatMap((bills) => bills.map(({ time }) => time!))
  // The set drops repeated times, so a document read in two parts fails here, as does a wrong
  // order.
  expect(times).toEqual([...new Set(times)].sort((a, b) => a - b))
  expect(showDone).toHaveBeenLastCalledWith(1)
  return { parts: parts.length, documents: times.length }
}

it('reads years of sales in parts, and each document once', async () => {
  const whole = await read({})
  expect(whole.documents).toBe(count + 89)
  expect(whole.parts).toBeGreaterThan(1)
  // Both employees' sales must add up to the whole.
  const days = { start_date: timeOf(100), end_date: timeOf(8000) }
  const inDays = await read({ ...days, sale_type: 'sales' })
  const [one, other] = await Promise.all(
    ['ravi', 'anu'].map((name) => read({ ...days, sale_type: 'sales', employee: { name } })),
  )
  expect(one!.documents + other!.documents).toBe(inDays.documents)
  expect(await read({ sale_type: 'returns', selectedCustomer: '3' })).toEqual({ parts: 1, documents: 89 })
  expect((await read({ isDetailRep: true })).documents).toBe(count + 90)
})
