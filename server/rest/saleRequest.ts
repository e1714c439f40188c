/*
 * Keeps the session's current sale and carries out what is asked of it. `changeSale` wraps each
 * change: it copies the sale, lets the work alter the copy, shares the spot discount out again and
 * puts the copy into the session only when all of that has succeeded. `saleReply` shows the sale
 * without changing its lines, and `finishSale` books it and clears the session. Terms are worked
 * out for each request, as settings and customer may have changed in between.
 */
import type { SaleState } from '@/documents/openSale'
import type { Customer } from '@/documents/person'
import type { TaxTerms } from '../books/taxes'
import { shareSpotDiscount, spotPercentOf } from '../books/sales'
import type { Books } from '../books/books'
import { completeSale, type SentCheckout } from '../carts/completeSale'
import { checkOrderMoney, keepOrderMoney, withOrderMoney } from '../carts/orderMoney'
import { newSale, type OpenSale } from '../carts/openSale'
import { readBooks } from '../carts/readBooks'
import { beginBill, currentTerms, saleState, termsOfDay, type SaleTerms } from '../carts/saleState'
import { Refusal } from '../failures'
import { readSettings } from '../settings'
import { printForPhone } from './pushedReceipts'
import type { Handler, RestRequest } from './request'
import { checkMayBePaid } from './rights'

export async function termsOf({ shop }: RestRequest, { customer_id, edited }: OpenSale): Promise<SaleTerms> {
  const customer = customer_id ? await shop.maindb.get<Customer>(`customer_${customer_id}`) : undefined
  const now = currentTerms(shop.appType, await readSettings(shop))
  // An edited bill is reckoned by the terms of its own day, but with the customer as stored now.
  return { ...(edited ? termsOfDay(now, edited.sales_info) : now), customer }
}

/**
 * Begins a sale if there is none, without waiting for the settings; `takeSale` also prepares a new
 * one with `beginBill`.
 */
export const currentSale = ({ session, user }: RestRequest): OpenSale => (session.sale ??= newSale(user))

async function takeSale({ shop, session, user }: RestRequest): Promise<OpenSale> {
  return (session.sale ??= beginBill(newSale(user), await readSettings(shop)))
}

/** A bill goes with its order: nobody is to take money for one that was paid elsewhere. */
export async function saleReply(request: RestRequest): Promise<SaleState> {
  // If the order of this sale is gone, nothing comes back and the session is emptied;
  // `currentSale` then begins a new one.
  request.session.sale = await withOrderMoney(request.shop, await takeSale(request))
  const sale = currentSale(request)
  return saleState(sale, await termsOf(request, sale))
}

/** Completes the sale; the next one begins. */
export async function finishSale(
  request: RestRequest,
  sale: OpenSale,
  details: SentCheckout,
): Promise<SaleState> {
  checkMayBePaid(request.user, sale)
  await checkOrderMoney(request.shop, currentSale(request))
  const done = await completeSale(request.shop, sale, details, await termsOf(request, sale))
  // Cleared only after the booking: a refusal leaves the cart in the session.
  request.session.sale = undefined
  printForPhone(request, 'printSalesReceipt', done)
  return done
}

/** An amount is another percent of each cart, and nothing of an empty one. */
function takeOffSpotDiscount(sale: OpenSale, method: string): void {
  // An amount does not outlive the last line, or it would come off the next item entered. A plain
  // percent stays.
  if (!sale.lines.length && sale.spotAmount) Object.assign(sale, { spotDiscount: 0, spotAmount: undefined })
  // An amount of 50 is 25 percent of lines worth 200, but 10 percent of 500, so the percent has to
  // follow the cart before it is shared out.
  if (sale.spotAmount) sale.spotDiscount = spotPercentOf(sale.spotAmount, sale.lines, method)
  shareSpotDiscount(sale.lines, sale.spotDiscount, method)
}

/** What a change to the sale works with. */
export interface SaleWork<Params> extends RestRequest {
  params: Params
  sale: OpenSale
  terms: SaleTerms
  taxTerms: TaxTerms
  booksOf(itemIds: number[]): Promise<Books>
}

/** Changes the session's sale, all or nothing, and answers with the whole of it. The work may answer a warning. */
export const changeSale =
  <Params = unknown>(work: (work: SaleWork<Params>) => Promise<string | void> | string | void): Handler =>
  async (request): Promise<SaleState> => {
    const before = await withOrderMoney(request.shop, await takeSale(request))
    if (!before) throw new Refusal('This order is no longer open')
    // The work may change its sale freely: if it throws, this copy is lost and the session still
    // holds the old one.
    const sale = structuredClone(before)
    const terms = await termsOf(request, sale)
    const { appType, settings } = terms
    // Only a restaurant has a tax profile here; 0 stands for none.
    const profileId = appType === 'restaurant' ? Number(settings.taxProfile.id) : 0
    const warning = await work({
      ...request,
      params: request.params as Params,
      sale,
      terms,
      taxTerms: { interState: !sale.bLocalTax, profileId },
      booksOf: (itemIds) => readBooks(request.shop, itemIds, { profileId }),
    })
    takeOffSpotDiscount(sale, terms.discountMethod)
    const isSameCustomer = sale.customer_id === before.customer_id
    // The terms include the customer, so they are fetched again only if the work chose another
    // one.
    const state = saleState(sale, isSameCustomer ? terms : await termsOf(request, sale))
    // Comes before the session takes the new sale, so that a failure here leaves the old one in
    // place.
    await keepOrderMoney(request.shop, sale)
    request.session.sale = sale
    return { ...state, warning: warning || undefined }
  }
