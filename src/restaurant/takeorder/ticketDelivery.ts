import { reactive } from 'vue'
import type { HttpReply } from '@/api/http'
import { inBackground } from '@/api/inBackground'
import { takeOrderServerApis, type KotRequest } from '@/api/takeOrderServerApis'
import { rootState } from '@/state/rootState'
import { salesDataSvc } from '@/sales/salesDataSvc'

/** Tables whose tickets are held up: no answer has come yet. */
export const heldUpTables: Set<number> = reactive(new Set())

const pause = 1000

const isUnanswered = (error: unknown) => (error as Partial<HttpReply> | undefined)?.status === 0

/**
 * Sends a ticket until the server answers: a waiter walks out of reach with the order already in his head. The same
 * request does not reach the kitchen twice.
 */
export async function deliverTicket(ticket: KotRequest): Promise<void> {
  // It ends with the login: the next employee's cart is another one.
  const { inTurn } = salesDataSvc
  try {
    for (;;) {
      try {
        return void (await inBackground(() => takeOrderServerApis.saveTableOrderApi(ticket)))
      } catch (error) {
        if (!isUnanswered(error)) throw error
        heldUpTables.add(ticket.table_no)
        await new Promise((resolve) => setTimeout(resolve, pause))
        if (!rootState.isLoggedIn || inTurn !== salesDataSvc.inTurn) throw 'The login has ended'
      }
    }
  } finally {
    heldUpTables.delete(ticket.table_no)
  }
}
