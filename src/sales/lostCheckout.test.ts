/*
 * Loses answers on purpose and checks what the person at the till is told about the checkout
 * afterwards. Requests go through a replaced fetch that can drop the reply after sending, or never
 * send at all, which separates a stored sale from one that was not. A login or the backInTouch
 * event then triggers the question, and the texts of the open popups show the outcome.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { loginServerApis, startLoginServerApis } from '@/api/loginServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { openPopups } from '@/frame/dialogs/popups'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { useTill } from '@/testing/till'
import { startLostCheckouts } from './lostCheckout'

const desk = useTill()

const send = globalThis.fetch
/** Which answers get lost on their way. */
let isLost: (url: string) => boolean
beforeEach(async () => {
  startLoginServerApis()
  startLostCheckouts()
  isLost = () => false
  // The request is sent before the reply is dropped, so the server has acted on it although the
  // till sees a network failure.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await send(url, init)
    if (isLost(url)) throw new TypeError('Failed to fetch')
    return reply
  })
  await desk.till.changeSale(() => salesServerApis.addItem2CartApi({ item: desk.one.item_id }))
})

const texts = () => openPopups.map(({ text }) => String(text))

it('gives the receipt of a sale whose first answer got lost', async () => {
  let losses = 0
  // The counter rises only for quickSale requests: the first finds 0 and is lost, a repeat finds 1
  // and gets its answer.
  isLost = (url) => url.includes('quickSale') && !losses++
  await desk.till.quickPayConfirmed(desk.till.sale.amount_due!)
  expect(desk.till.recipteDataAfterSales?.sale_id).toMatch(/^POS \d+$/)
  expect(openPopups).toEqual([])
})

const logInAgain = () => loginServerApis.loginApi({ username: 'admin', password: 'admin123' })
const reconnect = () => raise('backInTouch')

it.each([
  ['was stored', 'after the next login', logInAgain],
  ['was stored', 'when the connection is back', reconnect],
  ['was not stored', 'after the next login', logInAgain],
])('tells that the last sale %s, %s', async (outcome, _, comeBack) => {
  // With getSales lost as well, the open cart cannot be read either, so the outcome stays untold
  // until the till comes back.
  if (outcome === 'was stored') isLost = (url) => /quickSale|getSales/.test(url)
  else
    vi.stubGlobal('fetch', async () => {
      throw new TypeError('Failed to fetch')
    })
  await desk.till.quickPayConfirmed(desk.till.sale.amount_due!)
  vi.stubGlobal('fetch', send)
  isLost = () => false
  // Emptied so that the texts checked below can only come from the comeback, not from the failed
  // payment.
  openPopups.length = 0
  await comeBack()
  await vi.waitFor(() => expect(texts().join()).toContain(outcome))
})

// With 0 tendered the new cart still has an amount due, so the lost answer can be asked for
// without completing it. With 1e6 nothing is due any more, and asking might complete the new sale,
// so outcomeOf reports it as unknown instead.
it.each([
  ['has begun', 0, 'was stored: POS'],
  ['is paid', 1e6, 'got no answer'],
])(
  'does not take the next sale of the same goods for the last one when it %s',
  async (_, amount_tendered, outcome) => {
    isLost = (url) => /quickSale|getSales/.test(url)
    await desk.till.quickPayConfirmed(desk.till.sale.amount_due!)
    isLost = () => false
    openPopups.length = 0
    await salesServerApis.addItem2CartApi({ item: desk.one.item_id })
    await salesServerApis.addPaymentApi({ payment_type: 'Cash', amount_tendered })
    reconnect()
    await vi.waitFor(() => expect(texts().join()).toContain(outcome))
    // The new cart must survive the question, whichever way it was answered.
    expect(await salesServerApis.getSalesApi()).toMatchObject({ cart: [{ item_id: desk.one.item_id }] })
  },
)

/** The page is closed while the request is on its way; the next one knows only what the browser kept. */
async function closePage(request: () => Promise<unknown>, isStored: boolean): Promise<void> {
  const reached = new Promise<void>((resolve) =>
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (isStored) await send(url, init)
      resolve()
      // A promise that never settles gives the caller neither an answer nor an error, as when the
      // page is gone.
      return new Promise(() => {})
    }),
  )
  // Not awaited, because it never settles; reached tells when the request has got as far as fetch.
  void request()
  await reached
  vi.stubGlobal('fetch', send)
  // Reads the kept checkout again, as a newly loaded page does, before the login asks about it.
  startLostCheckouts()
  await logInAgain()
  await vi.waitUntil(() => openPopups.length)
}

// An unpaid sale can be asked about while its cart is open. A suspended sale has no needsPayment,
// so an open cart leaves its outcome unknown. Only the sale has a receipt to show, hence the
// different first button.
it.each([
  [
    'a sale',
    () => salesServerApis.quickSaleApi,
    'was not stored: it is still open',
    /^The last sale of .* was stored: POS \d+/,
    'Show Receipt',
  ],
  [
    'a suspended sale',
    () => salesServerApis.suspendSalesApi,
    'got no answer. Please look among the suspended sales',
    /^The last suspended sale was stored/,
    'OK',
  ],
])('tells after a reload what became of %s', async (_, api, open, text, button) => {
  const request = { payment_type: 'Cash', amount_tendered: 1e6, bQuickOrder: false }
  const ask = api() as (sent: object) => Promise<unknown>
  await closePage(() => ask(request), false)
  expect(texts()).toEqual([expect.stringContaining(open)])
  openPopups.length = 0
  // The first attempt never reached the server, so the same cart is still there to be sent again.
  await closePage(() => ask(request), true)
  expect(texts()).toEqual([expect.stringMatching(text)])
  expect(openPopups[0]!.buttons[0]!.text).toBe(button)
  // Telling the outcome clears the kept checkout, so a further login must open no popup.
  openPopups.length = 0
  await logInAgain()
  await desk.answered()
  expect(texts(), 'once').toEqual([])
})

it('leads to the login when it has ended, with nothing left to answer', async () => {
  // Somebody else ended it: here, a logout that the client does not know of.
  await send(`${location.origin}/login/logOutRestApi`, { method: 'POST', credentials: 'include' })
  await desk.till.changeSale(() => salesServerApis.addItem2CartApi({ item: 1 }))
  await vi.waitFor(() => expect(rootState.isLoggedIn).toBe(false))
  expect(desk.lastOpened()).toBe('app.login')
  expect(rootState.whyLoginAgain).toContain('Please log in again')
})
