/*
 * Offers the open sales orders from openDocuments, together with a store through which screens
 * pass values on.
 */
import { openDocuments } from './openDocuments'

/**
 * One object for the whole module. Reading does not clear a value: it stays until its setter runs
 * again, and is undefined before the first time.
 */
const handOver: { bSalesOrder?: boolean; deliveryInfo?: unknown; bCheckOut?: boolean; soData?: unknown } = {}

/** The open sales orders, and what one screen leaves for the next. */
export const salesOrderDataSvc = {
  ...openDocuments('so', {
    closed: ['completed', 'cancelled'],
    date: 'dlvDate',
    dateText: 'dlvDateObj',
  }),

  setbIsSaleOrder: (isOrder: boolean) => void (handOver.bSalesOrder = isOrder),
  getbIsSaleOrder: () => handOver.bSalesOrder,
  setDeliveryInfo: (info: unknown) => void (handOver.deliveryInfo = info),
  getDeliveryInfo: () => handOver.deliveryInfo,
  setSOComing4CheckOut: (isComing: boolean) => void (handOver.bCheckOut = isComing),
  getSOComing4CheckOut: () => handOver.bCheckOut,
  setSOData: (order: unknown) => void (handOver.soData = order),
  getSOData: () => handOver.soData,
}
