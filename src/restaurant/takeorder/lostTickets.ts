/*
 * Keeps the tickets that are under way in storage, so that after a reload the waiter learns which
 * of them never arrived. Once an employee logs in, the server is asked about each request, a popup
 * names each lost ticket, and the first is opened again if the server's cart still has lines.
 */
import { watch } from 'vue'
import { unansweredWish } from '@/api/requestId'
import { answerTo } from '@/api/restClient'
import { salesServerApis } from '@/api/salesServerApis'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { salesDataSvc } from '@/sales/salesDataSvc'
import { listen } from '@/state/events'
import { remembered } from '@/state/remembered'
import { rootState } from '@/state/rootState'
import { tableTitle } from '@/sales/givenUp'
import { returnTo } from '@/sales/openCart'
import { underWay, type SentTicket } from './ticketDelivery'

/** Tickets to which no answer had come when the page was closed, by their requests. */
interface LostTickets {
  employee?: string
  tickets: [string, SentTicket][]
}

const kept = remembered<LostTickets>('tickets')
const key = 'sales/saveTableOrderRestApi'

async function reachedKitchen(id: string): Promise<boolean> {
  const isStored = await answerTo({ method: 'POST', key, id }).then(
    () => true,
    () => false,
  )
  // While a request is still unanswered, a failed lookup proves nothing. Throwing keeps the ticket
  // from being reported as lost.
  if (!isStored && unansweredWish(/saveTableOrder/)) throw new Error('Nobody knows yet')
  return isStored
}

/** The server makes a ticket of its cart: as long as that is there, the waiter can send it again. */
async function tell({ tickets }: LostTickets): Promise<void> {
  const lost: SentTicket[] = []
  for (const [id, ticket] of tickets) if (!(await reachedKitchen(id))) lost.push(ticket)
  kept.write(undefined)
  const [first] = lost
  if (!first) return
  // Without the cart the popups still appear; only the return to the order is left out.
  const sale = await salesServerApis.getSalesApi().catch(() => undefined)
  for (const ticket of lost)
    void showPopup({ title: tableTitle(ticket.use.order), text: ticket.lost }, popupButtons.ok)
  if (typeof sale === 'object' && sale.cart.length) await returnTo(first.use)
}

export function startLostTickets(): void {
  // Read before the watcher starts, because its first write replaces what the last page left.
  let lost = kept.read()
  // As text, a change inside the collection is noticed too. With nothing under way this is 0, and
  // the entry is removed.
  watch(
    () => underWay.size && JSON.stringify({ employee: rootState.loggedInEmployeeId, tickets: [...underWay] }),
    (tickets) => kept.write(tickets || undefined),
  )
  listen('employeeLogginSuccess', () => {
    // Tickets of another employee stay in memory until that one logs in.
    const own = lost?.employee === rootState.loggedInEmployeeId ? lost : undefined
    if (!own) return
    // Cleared at once, so that a second login does not ask twice; a failure puts them back for the
    // next login.
    lost = undefined
    void salesDataSvc.inTurn(() => tell(own).catch(() => void (lost = own)))
  })
}
