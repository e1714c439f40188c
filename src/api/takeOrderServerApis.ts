import type { SaleState } from '@/documents/openSale'
import type { Completion, SaleReply } from './salesServerApis'
import type { OrderKey } from './restaurantServerApis'
import { endpoint, endpointWithReply, restClient } from './restClient'

/** Longer than any answer takes where there is a connection. */
const patience = 10_000

/** It carries no dishes: a kitchen order ticket is made of what the cart holds. */
export interface KotRequest {
  request_id: string
  table_no: number
  /** None for an order that begins with this ticket. */
  order_no?: number
  guests?: number
  reservation_id?: string
  order_desc?: string
  isNewOrder: boolean
  isItEditKot: boolean
  /** The ticket that is changed. */
  sales_id4kot?: number
  kotSaleTime?: string
  /** How many the order has. */
  noOfKos?: number
  /** Nothing is left of it. */
  deleteKOT?: true
}

/** A line of a ticket, as the bill is split by. */
export interface TicketLine {
  item_id: number
  name: string
  item_unit_price: number
  quantity_purchased: number
}

/** One for each ticket of the order, in the order of sending. */
export interface TicketRow {
  doc: { sale_id: number; sales_items: (TicketLine & { otg_price?: number })[] }
  eachKotsBill: number
}

/** Units of a line that move to the new bill. */
export interface SplitLine extends TicketLine {
  /** The ticket's position, and the line's in it. */
  index: number
  indx: number
}

export interface SplitBill {
  tableno4split: number
  order_no4split: number
  guest_no?: number
  reservation?: string
  order_desc: 'splitBill'
  /** What stays: the lines of each ticket, as JSON. */
  mainSplitBill: string
  /** By item. */
  newSplitBill: Record<number, SplitLine>
}

export interface TableCheckout extends OrderKey, Completion {
  reservation_id?: string
  state_name?: string
  /** Of a cheque. */
  checkNo: string
  comment: string
}

/** What is done with one order of a table. */
export const takeOrderServerApis = restClient('text', {
  saveTableOrderApi: endpoint<KotRequest>('POST', 'sales/saveTableOrderRestApi', {
    rejectsWith: 'error',
    timeout: patience,
  }),
  loadKotToCartApi: endpoint<{ sale_id: number }, SaleReply>('POST', 'sales/loadKotToCartRestApi', {
    once: 'cart',
    rejectsWith: 'error',
  }),
  getItemsForTableOrderApi: endpointWithReply<OrderKey, { orderItems: TicketRow[] }>(
    'POST',
    'sales/getItemsForTableOrderRestApi',
    { operation: 'getItemsForTableOrderApiError', isRepeatable: true },
  ),
  loadAllOrderItemBeforeCheckOutApi: endpoint<OrderKey, SaleReply>(
    'POST',
    'sales/loadAllOrderItemBeforeCheckOutRestApi',
    { once: 'cart' },
  ),
  completeTakeOrderApi: endpoint<TableCheckout, SaleState>('POST', 'sales/completeTakeOrderRestApi', {
    once: 'cart',
    rejectsWith: 'error',
  }),
  splitBillApi: endpoint<SplitBill>('GET', 'sales/splitBillRestApi', {
    operation: 'splitBillError',
    once: 'form',
  }),
  /** Puts the open sale aside as a delivery to this customer. */
  saveDeliveryApi: endpoint<{ customer_id: string }>('GET', 'sales/saveDeliveryRestApi', {
    once: 'cart',
    rejectsWith: 'error',
  }),
  /** Removes an order that has no ticket. */
  deletePresentOrderApi: endpoint<OrderKey>('GET', 'tables/deletePresentOrderApiRestApi'),
  /** Takes back one ticket, without loading it first. */
  deleteKotForOrderApi: endpoint<{ sale_id: number }, { message: string }>(
    'GET',
    'sales/deleteKotForOrderRestApi',
    { once: 'form' },
  ),
  /** Whether who asks may look after the loyalty cards. */
  getEmployeeGrantDetails4loyalityApi: endpoint<void, { loyality: boolean }>(
    'GET',
    'EmployeesRestApiCntrlr/getEmployeeGrantDetails4loyalityRestApi',
    { operation: 'EmployeeGrantDetailsError' },
  ),
})
