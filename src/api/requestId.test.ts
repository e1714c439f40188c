/*
 * Checks when a repeated request keeps its `request_id` and when it gets a new one, by calling the
 * API modules against a practice shop. A stub around `fetch` passes the request on, notes its id
 * in `ids` and, if `isLost` says so, drops the answer, so the work may be done although the caller
 * sees a failure. The tests switch `isLost` between calls and compare the order of the ids through
 * `kinds`.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openPopups } from '@/frame/dialogs/popups'
import { entryNumber } from '@/frame/navigation/navigation'
import { rootState } from '@/state/rootState'
import { usePracticeShop } from '@/testing/practiceShop'
import { expensesServerApis } from './expensesServerApis'
import { itemsServerApis } from './itemsServerApis'
import { loyalityServerApis } from './loyaltyCardsServerApis'
import { salesServerApis } from './salesServerApis'
import { saloonServerApis } from './saloonServerApis'

usePracticeShop(() => {})

/** What was sent, newest last. A lost answer is asked for once more. */
const ids: string[] = []
let isLost: boolean | 'once' = false
/**
 * Taken once at load, outside `beforeEach`, so that the stub calls this function and not an
 * earlier stub, which would note ids twice.
 */
const send = globalThis.fetch
beforeEach(() => {
  // As long as a login lasts, a form is sent until an answer comes.
  rootState.isLoggedIn = false
  isLost = false
  ids.length = 0
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await send(url, init)
    const { request_id } = JSON.parse(String(init.body ?? '{}')) as { request_id?: string }
    if (request_id) ids.push(request_id)
    // Read before the reset below, so that `'once'` drops this answer and lets the repetition
    // through.
    const isGone = isLost
    if (isLost === 'once') isLost = false
    if (isGone) throw new TypeError('Failed to fetch')
    return reply
  })
})

const expense = (amount: number) =>
  expensesServerApis.saveExpense({ amount, description: 'Tea' }).catch(() => undefined)
/**
 * Ids are random, so each is replaced by the place where it first appeared: a, a, b, a becomes 0,
 * 0, 2, 0.
 */
const kinds = () => ids.map((id) => ids.indexOf(id))

it('sends a form under the same id until an answer comes or it opens anew, also when another was sent in between', async () => {
  isLost = true
  await expense(5)
  await salesServerApis.getSalesApi().catch(() => undefined)
  await expense(6)
  await expense(5)
  await expense(6)
  entryNumber.value += 1
  await expense(6)
  isLost = false
  await expense(6)
  await expense(6)
  // Without a login a lost call is sent twice, hence the pairs for 5, 6, 5, 6. The form opened
  // anew starts 8; its answer at place 10 ends that id, so the same 6 gets a new one at 11.
  expect(kinds()).toEqual([0, 0, 2, 2, 0, 0, 2, 2, 8, 8, 8, 11])
})

it('knows a wish again by what was typed, whatever has changed around it', async () => {
  isLost = true
  const waste = (...quantities: number[]) => {
    const items = quantities.map((quantity, place) => ({ item_id: 3, stockKey: `${place}`, quantity }))
    const entry = { _id: null, timeStamp: null, employee_id: 'admin', bDecrement: true, items }
    return itemsServerApis.stockEntry(entry as never).catch(() => undefined)
  }
  const plan = (total: number, quantity = 2) => {
    const ingredientList = [{ item_id: 'item_1', unitId: 1, quantity, batchList: [{ quantity: total }] }]
    const record = { _id: null, name: 'Feast', status: 'create', bomList: [], ingredientList, total }
    return itemsServerApis.updateProductionPlan(record as never).catch(() => undefined)
  }
  // Lines of 2 and 3 share an id with a single line of 5, while 6 gets its own.
  for (const quantities of [[2, 3], [5], [6]]) await waste(...quantities)
  for (const [total, quantity] of [[10], [12], [12, 3]] as const) await plan(total, quantity)
  for (const _id of ['resource_1', 'resource_2'])
    await saloonServerApis.addAppointment({ _id, name: 'Chair' }).catch(() => undefined)
  isLost = false
  expect(kinds()).toEqual([0, 0, 0, 0, 4, 4, 6, 6, 6, 6, 10, 10, 12, 12, 12, 12])
})

it('begins a new id for the open sale as soon as the server has told how that stands', async () => {
  isLost = true
  await salesServerApis.addItem2CartApi({ item: 3 }).catch(() => undefined)
  isLost = false
  // Whoever looks whether the server is there again learns nothing of the sale.
  await salesServerApis.allSuspendedSalesApi()
  isLost = true
  await salesServerApis.addItem2CartApi({ item: 3 }).catch(() => undefined)
  isLost = false
  // Four sends under one id added one piece. This reply shows the cart, which ends that id, so the
  // next call starts a new one at place 4.
  expect(await salesServerApis.getSalesApi()).toMatchObject({ cart: [{ quantity: 1 }] })
  expect(await salesServerApis.addItem2CartApi({ item: 3 })).toMatchObject({ cart: [{ quantity: 2 }] })
  expect(kinds()).toEqual([0, 0, 0, 0, 4])
  isLost = 'once'
  expect(await salesServerApis.addItem2CartApi({ item: 3 })).toMatchObject({ cart: [{ quantity: 3 }] })
})

it.each([
  ['an expense', () => expensesServerApis.saveExpense({ amount: 7, description: 'Ice' })],
  ['a stock entry', () => itemsServerApis.stockEntry({ bDecrement: true, items: [] } as never)],
  ['a card', () => loyalityServerApis.saveGiftApi({ customersLoyality_number: '77', value: '5' } as never)],
])('sends %s under one id until the server answers, and tells people of it', async (_, save) => {
  rootState.isLoggedIn = true
  isLost = true
  // A refusal counts as an answer, too; status 0 does not.
  const saved = save().then(
    () => 'answered',
    ({ status }: { status?: number }) => status !== 0 && 'answered',
  )
  await vi.waitUntil(() => openPopups.length, 10_000)
  expect(openPopups[0]!.text).toContain('still on its way')
  isLost = false
  expect([await saved, openPopups, new Set(ids).size]).toEqual(['answered', [], 1])
  expect(ids.length).toBeGreaterThan(3)
})
