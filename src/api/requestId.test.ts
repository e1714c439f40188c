import { beforeEach, expect, it, vi } from 'vitest'
import { entryNumber } from '@/frame/navigation/navigation'
import { usePracticeShop } from '@/testing/practiceShop'
import { expensesServerApis } from './expensesServerApis'
import { salesServerApis } from './salesServerApis'

usePracticeShop(() => {})

/** What was sent, newest last. A lost answer is asked for once more. */
const ids: string[] = []
let isLost: boolean | 'once' = false
const send = globalThis.fetch
beforeEach(() => {
  isLost = false
  ids.length = 0
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await send(url, init)
    const { request_id } = JSON.parse(String(init.body ?? '{}')) as { request_id?: string }
    if (request_id) ids.push(request_id)
    const isGone = isLost
    if (isLost === 'once') isLost = false
    if (isGone) throw new TypeError('Failed to fetch')
    return reply
  })
})

const expense = (amount: number) =>
  expensesServerApis.saveExpense({ amount, description: 'Tea' }).catch(() => undefined)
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
  expect(kinds()).toEqual([0, 0, 2, 2, 0, 0, 2, 2, 8, 8, 8, 11])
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
  expect(await salesServerApis.getSalesApi()).toMatchObject({ cart: [{ quantity: 1 }] })
  expect(await salesServerApis.addItem2CartApi({ item: 3 })).toMatchObject({ cart: [{ quantity: 2 }] })
  expect(kinds()).toEqual([0, 0, 0, 0, 4])
  isLost = 'once'
  expect(await salesServerApis.addItem2CartApi({ item: 3 })).toMatchObject({ cart: [{ quantity: 3 }] })
})
