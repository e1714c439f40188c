import type { PurchaseState } from '@/documents/openPurchase'
import type { Supplier } from '@/documents/person'
import type { Books } from '../books/books'
import { purchaseDiscountBase } from '../books/purchases'
import { percentOfAmount } from '../books/sales'
import { keepPurchase, newPurchase, readPurchase, type OpenPurchase } from '../carts/openPurchase'
import { purchaseState, type PurchaseTerms } from '../carts/purchaseState'
import { readBooks } from '../carts/readBooks'
import type { Shop } from '../data'
import { readSettings, stateOfGstin } from '../settings'
import type { Handler, RestRequest } from './request'

/** The supplier's state where it differs from the shop's, by the tax number or else by the address. */
async function otherState(shop: Shop, own: { state: string; gstin: string }, supplier?: Supplier) {
  if (!supplier) return ''
  const shops = own.state || (await stateOfGstin(shop, own.gstin))
  const suppliers = (await stateOfGstin(shop, supplier.gstin_number)) ?? supplier.state_name
  return shops && suppliers && shops !== suppliers ? suppliers : ''
}

/** A stored purchase is rounded as it was, also when it is edited. */
export async function purchaseTerms(
  shop: Shop,
  { supplier_id, edited }: Pick<OpenPurchase, 'supplier_id' | 'edited'>,
): Promise<PurchaseTerms> {
  const settings = await readSettings(shop)
  const { ownersInfo, numberFormat } = settings
  const supplier = supplier_id ? await shop.maindb.get<Supplier>(`supplier_${supplier_id}`) : undefined
  return {
    appType: shop.appType,
    settings,
    rounding: {
      method: edited?.receivings_info.round_off_method ?? numberFormat.roundOffMethod,
      digits: Number(numberFormat.decimalDigits),
    },
    supplier,
    state_name: await otherState(shop, { state: '', ...ownersInfo }, supplier),
  }
}

export async function purchaseReply({ shop, user }: RestRequest): Promise<PurchaseState> {
  const purchase = await readPurchase(shop, user.name)
  const state = purchaseState(purchase, await purchaseTerms(shop, purchase))
  // The batch form shows the prices that the goods will have.
  const cart = state.cart.map((line, at) => {
    const { stockKey, typed = {} } = purchase.lines[at]!
    return { ...line, stockKey, typed }
  })
  return { ...state, cart }
}

/** An amount is another percent of each cart, and nothing of an empty one. */
function takeOffDiscount(purchase: OpenPurchase): void {
  const { lines, discount } = purchase
  if (discount.bPercent) return
  if (!lines.length) purchase.discount = newPurchase().discount
  else discount.percent = percentOfAmount(discount.value, purchaseDiscountBase(lines, discount.method))
}

export interface PurchaseWork<Params> extends RestRequest {
  params: Params
  purchase: OpenPurchase
  booksOf(itemIds: number[], others?: string[]): Promise<Books>
}

/** Changes the employee's purchase, all or nothing, and answers with the whole of it. */
export const changePurchase =
  <Params = unknown>(work: (work: PurchaseWork<Params>) => Promise<unknown> | unknown): Handler =>
  async (request) => {
    const { shop, user } = request
    const purchase = await readPurchase(shop, user.name)
    await work({
      ...request,
      params: request.params as Params,
      purchase,
      booksOf: (itemIds, others) => readBooks(shop, itemIds, { others }),
    })
    takeOffDiscount(purchase)
    keepPurchase(shop, user.name, purchase)
    return purchaseReply(request)
  }
