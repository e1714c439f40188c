import type { Table } from '@/documents/table'
import { go } from '@/frame/navigation/navigation'
import { rootState } from '@/state/rootState'
import { mainDb, open, timed, until, type Measurements } from '../till'

/** Every second one of a hundred is taken. */
const table = (table_no: number, guests: number): Table => {
  const kot_items = Array.from({ length: 6 }, (_, dish) => ({
    name: `Dish ${dish}`,
    quantity_purchased: 1,
    item_unit_price: 80,
  }))
  const Kots = [{ sale_id: table_no, sale_time: '2026-05-14 14:05:09', KOT_bill: 480, kot_items }]
  const orders = table_no % 2 ? [{ order_no: 1, guests, Kots }] : []
  return { _id: `table_${table_no}`, _rev: `${guests}-x`, table_no, orders }
}

const places = Array.from({ length: 100 }, (_, index) => index + 1)

/** The floor as other waiters leave it: this shop has no server that knows its tables, nor anybody who may see them. */
const openFloor = async () => {
  rootState.userEntitlements!.tables = { desc: '', allowAll: true, allowNone: false, viewOnMenu: true }
  await mainDb().write(places.map((place) => table(place, 2)))
  await open('app.restaurant', '.table-tile.taken')
}

export default {
  'The floor of a hundred tables': {
    limit: 100,
    run: async () => {
      await openFloor()
      await go('app.permitted_modules')
      return timed(() => open('app.restaurant', '.table-tile.taken'))
    },
  },
  // Most of it is the way through the local copy.
  'An order that another waiter changed, until the floor shows it': {
    limit: 100,
    run: async () => {
      await openFloor()
      const shows = () => document.querySelector('.table-tile.taken')!.textContent?.includes('Guests: 7')
      return timed(async () => {
        await mainDb().write([table(1, 7)])
        await until(shows)
      })
    },
  },
} satisfies Measurements
