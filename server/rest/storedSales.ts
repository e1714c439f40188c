/*
 * Serves sales that are already stored: receipts, the list of today's sales, header edits,
 * reopening, rejecting and deleting. Handlers that work on one sale fetch it through storedSale,
 * which refuses unknown numbers. Rejecting and deleting one sale go through takeOut, which
 * reverses its effects before the document is marked or removed. Deleting the whole history takes
 * another path: it corrects customer balances only and leaves stock as it is.
 */
import { fullName, type Customer } from '@/documents/person'
import type { SaleState } from '@/documents/openSale'
import type { Sale, SaleReturn } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { regainCosts, undoSale } from '../books/sales'
import { refillGiftCard } from '../carts/giftCards'
import { readBooks } from '../carts/readBooks'
import { checkNoHistory, receiptOf, reopened } from '../carts/storedSales'
import { parkIfNeeded } from '../carts/suspendedSales'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { summaryOf } from '../reports/summaries'
import { readSettings, wantsAverageCosts } from '../settings'
import { localTime, printedTime } from '../shopTime'
import { transactionNumber } from '../transactionNumber'
import { employeeChoices, moveBill, setEmployee, type HeaderEdit } from './billHeader'
import { refusingInRecord } from './refusals'
import type { Handler, Handlers } from './request'
import { saleReply } from './saleRequest'

async function storedSale({ maindb }: Shop, id: unknown): Promise<Sale> {
  const number = transactionNumber(id)
  const sale = await maindb.get<Sale>(`sale_${number}`)
  if (!sale) throw new Refusal(`There is no sale ${number}`)
  return sale
}

const receipt = async (shop: Shop, id: unknown) => receiptOf(shop, await storedSale(shop, id))

/** Each tax of each item; every line of an item gets all entries that name it. */
function taxesData({ cart }: SaleState) {
  // Flattens the cart to one entry for each tax of a line, as new objects, so adding up below does
  // not alter the cart.
  const entries = cart.flatMap(({ item_id, taxes }) => taxes.map((tax) => ({ item_id, ...tax })))
  const sums = new Map<string, (typeof entries)[number]>()
  for (const entry of entries) {
    // Lines with the same item and tax name are merged. If item 5 is on two lines with 9 and 4.5
    // of one tax, a single entry of 13.5 results, in the place of the first.
    const key = `${entry.item_id} ${entry.name}`
    const sum = sums.get(key)
    if (sum) sum.Amt = money(sum.Amt + entry.Amt)
    else sums.set(key, { ...entry })
  }
  return [...sums.values()]
}

/** Puts stock, credit and gift card back. The document is the caller's. */
async function takeOut(shop: Shop, sale: Sale, user: { name: string; displayName: string }): Promise<void> {
  // Has to precede the changes below, so that a sale which may not be undone keeps its stock,
  // credit and gift card payments.
  checkNoHistory(sale)
  const books = await readBooks(
    shop,
    sale.sale_items.map(({ item_id }) => item_id),
    { others: [`customer_${sale.sales_info.customer_id}`] },
  )
  undoSale(books, sale, user)
  // Costs are regained only in shops that work with average costs, and before the save, so that
  // they are stored along with the returned stock.
  if (wantsAverageCosts(await readSettings(shop))) regainCosts(books, sale.sale_items)
  shop.maindb.saveAll(books.changes())
  // The gift card is not part of these books and is refilled separately, once they have been
  // saved.
  await refillGiftCard(shop, sale.payments)
}

interface SaleHeaderEdit extends HeaderEdit {
  sale_id?: unknown
  customer_id?: string
}

const saveHeader: Handler = async ({ shop, params }) => {
  // Without a customer_id the request counts as naming no customer, which takes the sale away from
  // the one it had.
  const { sale_id, customer_id = '', invoice_number, ...edit } = params as SaleHeaderEdit
  const sale = await storedSale(shop, sale_id)
  const { sales_info: info, mods } = sale
  // moveBill gets both the old and the new id, so info.customer_id may be overwritten only after
  // that call.
  if (customer_id !== info.customer_id) {
    const customer = await moveBill(shop, 'customer', info, mods, [info.customer_id, customer_id])
    info.customer_id = customer_id
    info.customer = customer ? fullName(customer) : ''
    info.GSTIN = customer?.gstin_number ?? ''
  }
  await setEmployee(shop, info, edit.employee_id)
  info.comment = edit.comment ?? ''
  // The number in its series is the shop's; what somebody wrote in its place stands beside it.
  info.invoice_number = invoice_number && invoice_number !== String(info.num) ? invoice_number : undefined
  shop.maindb.save(sale)
  return { message: 'Sale saved' }
}

const deleteSale: Handler = async ({ shop, user, params }) => {
  const sale = await storedSale(shop, (params as SaleHeaderEdit).sale_id)
  // A rejected sale has given everything back already.
  if (!sale.bRejected) await takeOut(shop, sale, user)
  shop.maindb.remove(sale._id)
  return { message: 'Sale deleted' }
}

/**
 * Upper limit of sales that the daily list looks at, counted back from the last number.
 */
const recent = 200

export const storedSales: Handlers = {
  'sales/printSaleRestApi': ({ shop, params }) => receipt(shop, (params as { saleId: string }).saleId),

  'sales/getSaleByIdApi': ({ shop, params }) => receipt(shop, (params as { sale_id: string }).sale_id),
  'sales/getSaleDocByID': ({ shop, params }) => storedSale(shop, (params as { sale_id: string }).sale_id),

  'sales/printMultipleSaleRestApi': ({ shop, params }) => {
    // The keys give the printing order and are compared as numbers, since as texts "10" would come
    // before "2". Promise.all keeps that order, and one unknown sale makes the whole request fail.
    const ids = Object.entries(params as Record<string, string>).sort(([a], [b]) => Number(a) - Number(b))
    return Promise.all(ids.map(([, id]) => receipt(shop, id)))
  },

  async 'sales/receiptRestApi'({ shop, params }) {
    const data = await receipt(shop, (params as { saleid: string }).saleid)
    return { data: { ...data, taxesData: taxesData(data) } }
  },

  async 'sales/invoiceRestApi'({ shop, params }) {
    return { data: await receipt(shop, (params as { saleid: string }).saleid) }
  },

  async 'sales/printReceiptApi'({ shop, params }) {
    const data = await receipt(shop, (params as { saleid: string }).saleid)
    // The same data goes out twice: pushed for printing and returned to the caller.
    shop.push('printSalesReceipt', { ...data, print_after_sale: true })
    return { data }
  },

  /** The last sales of today, newest first, and what was paid today. */
  async 'sales/manageRestApi'({ shop }) {
    const settings = await readSettings(shop)
    const last = shop.registers.kept.lastNumbers.sale ?? 0
    // Ids are built downwards from the last number, which makes the list newest first. If the last
    // is 250, they run from sale_250 to sale_51; if it is 3, there are just three.
    const ids = Array.from({ length: Math.min(recent, last) }, (_, index) => `sale_${last - index}`)
    const today = printedTime(Date.now(), settings, 'YYYY-MM-DD')
    const timeOf = ({ sales_info }: Sale) => localTime(sales_info.sale_time, settings)
    // Both sides use the shop's local time, so the day changes at the shop's midnight. The prefix
    // test relies on localTime beginning with the year, month and day.
    const sales = (await shop.maindb.getMany<Sale>(ids)).filter(
      (sale) => !sale.bRejected && timeOf(sale).startsWith(today),
    )
    const drawer = await summaryOf(shop, 'payments', {})
    return {
      manageData: sales.map((sale) => ({
        sale_id: sale.sale_id,
        sale_time: timeOf(sale),
        customer_name: sale.sales_info.customer,
        amount_due: sale.sales_info.pending_amount,
      })),
      rowtotal: sales.length,
      paysummary: drawer.rows.map(({ name, sums }) => ({
        payment_type: name,
        payment_amount: sums.amount,
        count: sums.quantity,
      })),
    }
  },

  async 'sales/getEditRestApi'({ shop, params }) {
    const { sale_id, sales_info } = await storedSale(shop, (params as { saleid: string }).saleid)
    // The counterpart of saveHeader: where no other invoice number was stored, the form shows num
    // as text, and sending that back unchanged stores nothing.
    const { sale_time, num, invoice_number = String(num), customer_id, employee_id, comment } = sales_info
    return {
      data: {
        employees: await employeeChoices(shop),
        my_info: {
          sale_id,
          sale_time: printedTime(sale_time, await readSettings(shop), 'YYYY-MM-DD HH:mm'),
          invoice_number,
          customer_id,
          employee_id,
          comment,
        },
        selected_customer: customer_id,
      },
    }
  },

  'sales/saveEditSalesRestApi': saveHeader,
  'sales/deleteSaleRestApi': deleteSale,
  'sales/deleteSale': deleteSale,

  /** A till's history begins anew. Goods stay sold; nobody owes for bills that are gone. */
  async 'sales/deleteWholeSaleRestApi'({ shop: { maindb } }) {
    const sales = await maindb.all<Sale>('sale_')
    const returns = await maindb.all<SaleReturn>('saleReturn_')
    // Gathers for each customer what the deleted documents still contribute to the credit balance.
    const open = new Map<string, number>()
    // Amounts of zero are skipped, so customers whose bills are all settled are neither read nor
    // saved.
    const add = (id: string, amount: number) => amount && open.set(id, (open.get(id) ?? 0) + amount)
    for (const { sales_info } of sales) add(sales_info.customer_id, sales_info.pending_amount)
    // Returns count the other way. Sales with 100 and 50 pending and a return with 30 credit leave
    // 120, so a balance of 200 becomes 80.
    for (const { info } of returns) add(info.customer_id, -info.creditAmt)
    for (const [id, amount] of open) {
      const customer = await maindb.get<Customer>(`customer_${id}`)
      // A customer who no longer exists is passed over, and the sales are deleted all the same.
      if (customer) maindb.save({ ...customer, credit_balance: money(customer.credit_balance - amount) })
    }
    maindb.remove(...[...sales, ...returns].map(({ _id }) => _id))
    return { message: 'All sales deleted' }
  },

  async 'sales/initSalesEdit'(request) {
    const { shop, session, params } = request
    // Parked before anything else, because session.sale is cleared next and the sale in progress
    // would be lost.
    await parkIfNeeded(shop, session.sale)
    session.sale = undefined
    try {
      const edited = await storedSale(shop, (params as { saleId: unknown }).saleId)
      checkNoHistory(edited)
      // Set only when the checks and the reopening have succeeded; after a refusal the cart stays
      // empty.
      session.sale = { ...(await reopened(shop, edited)), edited }
    } catch (error) {
      // Answered, so that the sale that was parked stays parked.
      if (error instanceof Refusal) return error
      throw error
    }
    return saleReply(request)
  },

  'sales/rejectSale': refusingInRecord(async ({ shop, user, params }) => {
    const sale = await storedSale(shop, (params as SaleHeaderEdit).sale_id)
    // A second rejection would otherwise give the stock, credit and gift card amount back twice.
    if (sale.bRejected) return 'This sale is rejected already'
    await takeOut(shop, sale, user)
    const sales_info = { ...sale.sales_info, pending_amount: 0 }
    // The mark follows takeOut, so a failure there leaves the sale unmarked. Once marked, it is
    // left out of today's list and deleted without being undone again.
    shop.maindb.save({ ...sale, bRejected: true, sales_info })
    return 'Sale rejected'
  }),
}
