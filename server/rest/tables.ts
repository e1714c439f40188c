/*
 * Creates and deletes the tables of a shop and clears empty orders off them. A table is one maindb
 * document whose _id is built from its number, and its open orders lie inside it. Deletion
 * therefore looks at the document for orders, but has to ask the reservations separately.
 */
import type { Table } from '@/documents/table'
import { findTable } from '../carts/tableOrders'
import { Refusal } from '../failures'
import { always, reservationsIn } from '../reservations'
import { readSettings } from '../settings'
import type { Handlers } from './request'
import { localTime } from '../shopTime'

interface TableParams {
  table_no?: number | string
  order_no?: number | string
  desc?: string
}

export const tables: Handlers = {
  async 'tables/createTableRestApi'({ shop: { maindb }, params }) {
    const { table_no: given, desc } = params as TableParams
    const table_no = Number(given)
    // Text such as '07' becomes 7 and so leads to table_7; an empty text gives 0 and 2.5 is no
    // integer, so both are refused.
    if (!(Number.isSafeInteger(table_no) && table_no > 0))
      throw new Refusal('Please enter a table number above 0')
    const table: Table = { _id: `table_${table_no}`, table_no, desc: String(desc ?? ''), orders: [] }
    // Saving over an existing table would replace its orders with an empty list.
    if (await maindb.get(table._id)) return { status: 'exists' }
    maindb.save(table)
    return { status: 'created' }
  },

  async 'tables/deleteTableApiRestApi'({ shop, params }) {
    const { _id, orders, table_no } = await findTable(shop, (params as TableParams).table_no)
    if (orders.length) throw new Refusal('This table has open orders')
    const now = localTime(Date.now(), await readSettings(shop))
    // The search starts now, so reservations that are over do not keep a table from being deleted.
    const ahead = await reservationsIn(shop, { from: now, until: always.until })
    if (ahead.some((reservation) => reservation.table_no === table_no)) {
      throw new Refusal('This table has reservations ahead')
    }
    shop.maindb.remove(_id)
    return { message: 'Table deleted' }
  },

  /** Asked whenever somebody leaves an order, so it never complains. */
  async 'tables/deletePresentOrderApiRestApi'({ shop: { maindb }, params }) {
    const { table_no, order_no } = params as TableParams
    const table = await maindb.get<Table>(`table_${Number(table_no)}`)
    // An order with Kots stays, even when its number is the one sent.
    const isEmptyOne = ({ order_no: number, Kots }: Table['orders'][number]) =>
      number === Number(order_no) && !Kots.length
    // A table that does not exist ends here too, through the optional chaining.
    if (!table?.orders.some(isEmptyOne)) return { message: 'Nothing to delete' }
    maindb.save({ ...table, orders: table.orders.filter((order) => !isEmptyOne(order)) })
    return { message: 'Order deleted' }
  },
}
