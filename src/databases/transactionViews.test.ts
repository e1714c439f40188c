/*
 * Runs view names and key ranges twice, through queryTransactions on the local databases and
 * through the server's design documents in an in-memory PouchDB, and expects the same rows in the
 * same order. Both sides are filled with the same transactions once, before the first case, and
 * the cases only read them. The second side is the reference, so a changed design document shows
 * up here as a difference.
 */
import memoryAdapter from 'pouchdb-adapter-memory'
import PouchDB from 'pouchdb-core'
import mapreduce from 'pouchdb-mapreduce'
import { beforeAll, expect, it } from 'vitest'
import { openLocalDatabases } from '@/testing/localDatabases'
import { designDocuments } from '../../server/seed/designDocuments'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { queryTransactions, type ViewKey } from './transactionViews'

const people = { customer_id: '3', employee_id: 'till-1' }

/**
 * The type comes from the id, so so_1 is in no view although it has a sales_info. Customer 33
 * tests the edge of customer 3: 33-300 sorts after 3-z, because a digit follows a hyphen.
 */
const transactions = [
  { _id: 'sale_1', sales_info: { sale_time: 500, ...people } },
  { _id: 'sale_2', sales_info: { sale_time: 100, ...people, customer_id: '' } },
  { _id: 'sale_3', sales_info: { sale_time: 300, ...people, customer_id: '33' } },
  { _id: 'sale_10', sales_info: { sale_time: 900, ...people, employee_id: 'ravi' } },
  { _id: 'so_1', sales_info: { sale_time: 400, ...people } },
  { _id: 'saleReturn_1', info: { time: 400, ...people } },
  { _id: 'receiving_1', receivings_info: { receiving_time: 200, supplier_id: '4' } },
  { _id: 'receivingReturn_1', info: { time: 350, supplier_id: '4' } },
  { _id: 'item_1', info: { name: 'Soap' } },
]

const views = new (PouchDB.plugin(memoryAdapter).plugin(mapreduce))('views', { adapter: 'memory' })

beforeAll(async () => {
  await openLocalDatabases({ maindb: transactions })
  await views.bulkDocs([...designDocuments.maindb, ...transactions])
})

// Both ends belong to a range: 300 to 500 takes sale_3 at 300, saleReturn_1 at 400 and sale_1 at
// 500, which makes three.
it.each<[view: string, from: ViewKey, to: ViewKey, ids: number]>([
  ['all_sales_info/all_time', 1, 'z', 5],
  ['all_sales_info/all_time', 300, 500, 3],
  ['all_sales_info/all_sale_time', 400, 'z', 2],
  ['all_sales_info/all_sale_return_time', 300, 500, 1],
  ['all_sales_info/all_sale_employee_time', 'till-1-200', 'till-1-600', 2],
  ['all_sales_info/all_customer_time', '3-1', '3-z', 3],
  ['all_sales_info/all_sale_customer_time', '3-200', '3-600', 1],
  ['all_sales_info/all_employee_customer_time', '3-till-1-300', '3-till-1-z', 2],
  ['all_sales_info/all_sale_return_customer_time', 1, 'z', 1],
  ['all_receivings_info/all_time', 1, 'z', 2],
  ['all_receivings_info/all_recv_supplier_time', '4-1', '4-z', 1],
  ['all_receivings_info/all_recv_return_supplier_time', 1, 'z', 1],
])("answers %s from %s to %s as the server's own view does", async (path, startkey, endkey, count) => {
  const db = kassaroPouchSvc.getThisLocalPouchDB('maindb')!
  const [designDocument = '', view = ''] = path.split('/')
  const rows = await queryTransactions(designDocument, view, { startkey, endkey }, db)
  const expected = await views.query(path, { startkey, endkey, include_docs: true })
  // toEqual takes an undefined property for an absent one, which keeps the reference's revision
  // out of the comparison.
  expect(rows).toEqual(
    expected.rows.map(({ id, key, doc }) => ({ id, key, doc: { ...doc, _rev: undefined } })),
  )
  // Two empty lists would be equal as well, so the count proves that the range met documents.
  expect(rows).toHaveLength(count)
})
