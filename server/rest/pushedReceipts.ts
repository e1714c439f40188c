import type { RestRequest } from './request'

/** A phone's receipts come out of the printer of the server's machine; desktops print their own. */
export function printForPhone<Receipt extends { print_after_sale?: unknown }>(
  { shop, session }: RestRequest,
  event: 'printSalesReceipt' | 'printPurchaseReceipt' | 'printCreditReceipt',
  receipt: Receipt,
): void {
  if (session.clientType === 'MobileApp' && receipt.print_after_sale) shop.push(event, receipt)
}
