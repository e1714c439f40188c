import type { SaleState } from '@/documents/openSale'
import type { Reservation } from '@/documents/table'
import { endpoint, endpointWithReply, restClient } from './restClient'

export interface OrderKey {
  table_no: number
  order_no: number
}

export interface NewTable {
  table_no?: number
  desc?: string
}

/** What a new order begins with, before its first ticket. */
export interface OrderHeader {
  table_no: number | ''
  /** Given by the server. */
  order_no: number | ''
  guests: number | ''
  reservation_id: string
  order_desc: string
}

/** The tables of a restaurant, and their orders as a whole. */
export const restaurantServerApis = restClient('text', {
  /** "exists" when the number is taken. */
  createTableApi: endpoint<NewTable, string>('POST', 'tables/createTableRestApi', {
    once: 'form',
    rejectsWith: 'error',
    part: 'status',
  }),
  deleteTableApi: endpointWithReply<{ table_no: number }>('POST', 'tables/deleteTableApiRestApi', {
    rejectsWith: 'error',
  }),
  deleteOrdersOfTableApi: endpointWithReply<OrderKey>('POST', 'sales/deleteOrdersOfTableRestApi', {
    rejectsWith: 'error',
  }),
  getMaxOrderNoApi: endpoint<{ table_no: number }, { data: { order_no: number } }>(
    'GET',
    'sales/get_max_order_numberRestApi',
  ),
  /** What stands in the way of a new order now. */
  checkAlreadyReservedApi: endpoint<OrderHeader, { data: Reservation[] }>(
    'GET',
    'tableReservations/checkAlreadyReservedRestApi',
    { rejectsWith: 'error' },
  ),
  /** Today's. */
  checkReservation4tableApi: endpoint<{ tableNo: number }, Reservation[]>(
    'GET',
    'tableReservations/checkReservation4tableRestApi',
  ),
  /** As a sale, though nothing is sold yet. */
  getBillForOrder: endpoint<OrderKey & { sale_id: '' }, SaleState>('GET', 'sales/getOrderBill'),
})
