import { computed, reactive } from 'vue'
import { isUnanswered } from '@/api/http'
import { customersServerApis } from '@/api/customersServerApis'
import { inBackground } from '@/api/inBackground'
import { takeOrderServerApis, type KotRequest } from '@/api/takeOrderServerApis'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { tableTitle } from '@/sales/givenUp'
import { salesDataSvc } from '@/sales/salesDataSvc'
import type { CartUse } from '@/sales/cartUse'

export interface SentTicket {
  use: Extract<CartUse, { is: 'ticket' }>
  /** What is said when the kitchen does not get it. */
  lost: string
}

interface TicketUnderWay extends SentTicket {
  /** On a good line the table shows its ticket before anybody looks. */
  isLate: boolean
}

/** By their requests: no answer has come yet. */
export const underWay: Map<string, TicketUnderWay> = reactive(new Map())

const tablesOf = (tickets: TicketUnderWay[]) => [
  ...new Set(tickets.map(({ use }) => use.order.currentTableNo)),
]

export const tablesWithTicketUnderWay = (): number[] => tablesOf([...underWay.values()])
/** Those whose tickets are held up. */
export const heldUpTables = computed(() => tablesOf([...underWay.values()].filter(({ isLate }) => isLate)))

const patience = 1000
const pause = 1000

/** From the tap on, also while the ticket waits for what was asked before it. */
export function noteTicket({ request_id }: KotRequest, sent: SentTicket): void {
  if (underWay.has(request_id)) return
  underWay.set(request_id, { ...sent, isLate: false })
  const ticket = underWay.get(request_id)!
  setTimeout(() => (ticket.isLate = true), patience)
}

/**
 * Sends a ticket until the server answers: a waiter walks out of reach with the order already in his head. The same
 * request does not reach the kitchen twice.
 */
export async function deliverTicket(
  ticket: KotRequest,
  sent: SentTicket,
  hasPlace: () => Promise<boolean>,
): Promise<void> {
  // It ends with the login: the next employee's cart is another one.
  const { inTurn } = salesDataSvc
  const { customer_id } = sent.use.order
  noteTicket(ticket, sent)
  try {
    for (;;) {
      try {
        // Without one its dishes did not get into the cart.
        if (!(await hasPlace()))
          return void showPopup({ title: tableTitle(sent.use.order), text: sent.lost }, popupButtons.ok)
        return void (await inBackground(async () => {
          // A cart that was emptied has forgotten whose it is.
          if (customer_id) await customersServerApis.addCustomer2OrdersApi({ customer_id })
          return takeOrderServerApis.saveTableOrderApi(ticket)
        }))
      } catch (error) {
        if (!isUnanswered(error)) throw error
        await new Promise((resolve) => setTimeout(resolve, pause))
        if (!rootState.isLoggedIn || inTurn !== salesDataSvc.inTurn) throw 'The login has ended'
      }
    }
  } finally {
    underWay.delete(ticket.request_id)
  }
}
