import { isDeepStrictEqual } from 'node:util'
import { isDead } from '@/documents/appointment'
import { fullName, type Customer } from '@/documents/person'
import type { Table } from '@/documents/table'
import { saleOnCredit, type Payment } from '@/documents/trade'
import { isOnCredit } from '@/sharedRules/debts'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { OpenSale, SuspendedSale } from './openSale'

/** Money that was taken for an open order belongs to the order: all tills that have its bill show and change the same. */
interface OrderMoney {
  payments: Payment[]
  /** Who owes what was paid on credit. */
  debtor?: string
}

const moneyOf = ({ payments, customer_id }: Pick<OpenSale, 'payments' | 'customer_id'>): OrderMoney => ({
  payments,
  debtor: isOnCredit(payments, saleOnCredit) ? customer_id : undefined,
})

interface Till {
  money: OrderMoney
  keep(money: OrderMoney): Promise<void> | void
}

async function tillOfOrder({ maindb }: Shop, id: string): Promise<Till | undefined> {
  const order = await maindb.get<SuspendedSale>(id)
  if (!order || isDead(order.status)) return undefined
  const { sales_info } = order
  return {
    money: moneyOf(sales_info),
    async keep({ payments, debtor }) {
      const customer = debtor && (await maindb.get<Customer>(`customer_${debtor}`))
      const named = customer && { customer_id: debtor, customer: fullName(customer) }
      maindb.save({ ...order, sales_info: { ...sales_info, payments, ...named } })
    },
  }
}

async function tillOfTable({ maindb }: Shop, table_no: number, order_no: number): Promise<Till | undefined> {
  const table = await maindb.get<Table>(`table_${table_no}`)
  const order = table?.orders.find((order) => order.order_no === order_no)
  if (!table || !order) return undefined
  const { payments = [], debtor } = order
  return {
    money: { payments, debtor: debtor || undefined },
    keep({ payments, debtor }) {
      Object.assign(order, { payments, debtor })
      maindb.save(table)
    },
  }
}

const isBill = ({ order, tickets }: OpenSale) => !!(order || tickets?.isBill)

const tillOf = (shop: Shop, { order, tickets }: OpenSale) =>
  order ? tillOfOrder(shop, order._id) : tillOfTable(shop, tickets!.table_no, tickets!.order_no)

/** The sale with what was taken for its order meanwhile; none when that is no longer open. */
export async function withOrderMoney(shop: Shop, sale: OpenSale): Promise<OpenSale | undefined> {
  if (!isBill(sale)) return sale
  const till = await tillOf(shop, sale)
  if (!till) return undefined
  const { payments, debtor = sale.customer_id } = till.money
  return { ...sale, payments, customer_id: debtor }
}

/** To be called with each change of a sale. */
export async function keepOrderMoney(shop: Shop, sale: OpenSale): Promise<void> {
  if (!isBill(sale)) return
  const till = await tillOf(shop, sale)
  const money = moneyOf(sale)
  if (till && !isDeepStrictEqual(till.money, money)) await till.keep(money)
}

/** Nobody completes a bill without having seen what another till took for it. */
export async function checkOrderMoney(shop: Shop, sale: OpenSale): Promise<void> {
  const now = await withOrderMoney(shop, sale)
  if (now && !isDeepStrictEqual(now.payments, sale.payments)) {
    throw new Refusal('The payments for this order have changed meanwhile: please look at them again')
  }
}
