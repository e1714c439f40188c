/*
 * Drives the expense totals from stored documents through the one-second quiet time to a stubbed
 * server reply, then checks the financial year at its turn. The service keeps its state in the
 * module, so only the first test fills it.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openLocalDatabases } from '@/testing/localDatabases'
import { rootState } from '@/state/rootState'
import { expensesDataSvc, startExpensesDataSvc } from './expensesDataSvc'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('asks once after a burst of expenses, and shows the totals of the open categories', async () => {
  const asked: URL[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(new URL(url))
    // `exc_9` matches no category here: its 50 shows up in the summary of 750 but in no row.
    const categoryReport = { exc_2: { total: 700, count: 2 }, exc_9: { total: 50, count: 1 } }
    return Response.json({ categoryReport, summary: { total: 750, count: 3 } })
  })
  startExpensesDataSvc()
  // Without a login the timer would run out and send no request.
  rootState.isLoggedIn = true
  const categories = [
    { _id: 'exc_1', orderStatus: 'completed' },
    { _id: 'exc_2', name: 'Rent' },
    { _id: 'exc_3', name: 'Tea' },
  ]
  // Each change restarts the same timer, as does the direct call below, so one request remains.
  const expenses = Array.from({ length: 40 }, (_, id) => ({ _id: `ex_${id}` }))
  await openLocalDatabases({ maindb: [...categories, ...expenses] })
  expensesDataSvc.fillExpenses()
  await vi.waitUntil(() => expensesDataSvc.getSummary().count)

  expect(asked).toHaveLength(1)
  expect(expensesDataSvc.getAllDocs()).toMatchObject([
    { name: 'Rent', total: 700, count: 2 },
    { name: 'Tea', $index: 1 },
  ])
  expect(expensesDataSvc.getDocById(2)).toHaveProperty('total', 700)
  expect(expensesDataSvc.getSummary()).toEqual({ total: 750, count: 3 })
  const { startDate, endDate } = expensesDataSvc.getCurrentSessionYear()
  expect(Object.fromEntries(asked[0]!.searchParams)).toEqual({
    startDate: String(startDate.getTime()),
    endDate: String(endDate.getTime()),
    bIncludeChildren: 'true',
  })
})

// Months count from 0: 31 March is month 2, below 3, so the year is 2024 - 1.
it.each([
  [new Date(2024, 2, 31, 23), 2023],
  [new Date(2024, 3, 1), 2024],
])('on %s the financial year is the one of %i', (now, year) => {
  vi.useFakeTimers({ now })
  expect(expensesDataSvc.getCurrentSessionYear()).toMatchObject({
    startDate: new Date(year, 3, 1),
    endDate: new Date(year + 1, 2, 31),
  })
})
