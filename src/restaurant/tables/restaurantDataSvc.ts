/*
 * Holds the live list of tables and passes requests to create, delete and bill to the server.
 * These calls leave the list alone: it is filled by the listener that startRestaurantDataSvc
 * registers, so that has to run first.
 */
import { restaurantServerApis, type NewTable } from '@/api/restaurantServerApis'
import { applyChange, createLiveCollection, documentOf, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { Table } from '@/documents/table'
import { TableRecord } from './tableRecord'

const tables = createLiveCollection<TableRecord>()

/** The tables with their open orders, in the order in which they were made. The list changes in place. */
export const restaurantDataSvc = {
  gettablesData: () => tables.collection,
  /** By document id. */
  getItemCollectionItemById: (id: string) => documentOf(tables, id),
  // Gives undefined for a number that no table has, which callers must allow for.
  getTable: (table_no: number) => tables.collection.find((table) => table.table_no === table_no),

  createNewTable: (table: NewTable) => restaurantServerApis.createTableApi(table),
  deleteTable: (table_no: number) => restaurantServerApis.deleteTableApi({ table_no }),
  deleteOrdersOfTable: (table_no: number, order_no: number) =>
    restaurantServerApis.deleteOrdersOfTableApi({ table_no, order_no }),
  getBillForOrder: (table_no: number, order_no: number) =>
    restaurantServerApis.getBillForOrder({ table_no, order_no, sale_id: '' }),
}

export function startRestaurantDataSvc(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents<Table>({
    dbSufix: 'maindb',
    view: 'all_tables_orders_data/all_tables_orders_data',
    // The change is wrapped in a new TableRecord, whose constructor derives guests and first
    // ticket from the orders. They are thus worked out afresh with each change and need no upkeep
    // elsewhere.
    handlePouchChangesEvent: (change) => applyChange({ ...change, doc: new TableRecord(change.doc) }, tables),
    forgetDocuments: () => emptyCollection(tables),
  })
}
