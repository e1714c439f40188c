/*
 * Lets a till put its current sale aside, list the suspended ones, and take one up again or delete
 * it. The session holds a single sale, so these handlers store or park what is there before they
 * replace or clear it.
 */
import type { OpenSale } from '../carts/openSale'
import { allSuspended, findSuspended, parkIfNeeded, suspend, takeUp } from '../carts/suspendedSales'
import { Refusal } from '../failures'
import { transactionNumber } from '../transactionNumber'
import type { Handlers } from './request'
import { refusingInText } from './refusals'
import { checkMayDrop } from './rights'
import { currentSale, saleReply } from './saleRequest'

interface Named {
  suspended_sale_id?: number | string
}

export const suspendedSales: Handlers = {
  async 'sales/suspendSaleRestApi'(request) {
    const sale = currentSale(request)
    // The defaults apply only to fields that were not sent, so an empty comment replaces the one
    // in the sale.
    const { comment = sale.comment, wcInfo = sale.wcInfo } = request.params as Partial<OpenSale>
    await suspend(request.shop, { ...sale, comment, wcInfo })
    // Cleared only after suspend has finished; if that fails, the sale is still in the cart.
    request.session.sale = undefined
    return saleReply(request)
  },

  'sales/allSuspendedSalesRestApi': ({ shop }) => allSuspended(shop),

  'sales/unsuspendSaleRestApi': refusingInText(async (request) => {
    const { shop, session, user, params } = request
    // An edited stored sale is not parked to make room, so the user has to settle it first.
    if (session.sale?.edited) {
      throw new Refusal('A stored sale is being edited: please finish or cancel that first')
    }
    const resumed = await takeUp(shop, transactionNumber((params as Named).suspended_sale_id))
    // Whoever has it can cancel it. The payments of an appointment stay with that.
    if (!resumed.order) checkMayDrop(user, resumed.payments)
    // The sale in progress is parked before the resumed one takes its place in the session.
    await parkIfNeeded(shop, session.sale)
    session.sale = resumed
    return saleReply(request)
  }),

  async 'sales/deleteSuspendedSale'({ shop, user, params }) {
    const { _id, sales_info } = await findSuspended(
      shop,
      transactionNumber((params as Named).suspended_sale_id),
    )
    // Deleting also drops the payments already taken, hence the check of the user's rights before
    // the removal.
    checkMayDrop(user, sales_info.payments)
    shop.maindb.remove(_id)
    return { message: 'Suspended sale deleted' }
  },
}
