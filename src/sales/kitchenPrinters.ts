import type { SaleState } from '@/documents/openSale'
import { itemDataSvc } from '@/items/itemDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import type { KotLine, KotPrintInfo } from '@/receipts/records'
import { rootState } from '@/state/rootState'

/** The printer of the first profile that holds the category, else the one for all tickets. */
export function getKOTPrinterByCategoryId(categoryId: number | undefined): string {
  const { kotPrinter, invoiceSettings } = rootState.mergedConfigurationsData ?? {}
  const profile = kotPrinter?.categoryProfiles?.find(({ categories }) => categories.includes(categoryId!))
  return (profile ? profile.printer : invoiceSettings?.kotPrinter) ?? ''
}

/** Each printer with its lines. Lines without a printer need no ticket. */
export function getUniqueCategoriesByItemList<Line extends KotLine>(
  lines: readonly Line[],
): Map<string, Line[]> {
  const byPrinter = new Map<string, Line[]>()
  for (const line of lines) {
    const printer = getKOTPrinterByCategoryId(itemDataSvc.getCategoryByItemId(line.item_id!))
    if (printer) byPrinter.set(printer, [...(byPrinter.get(printer) ?? []), line])
  }
  return byPrinter
}

/** A ticket for each printer of the kitchen. */
export function printTicket(whole: KotPrintInfo): void {
  if (!rootState.mergedConfigurationsData?.kotPrinter?.categoryProfiles?.length)
    return printHelperSvc.printKot(whole)
  const { kotInfo, ...ticket } = whole
  for (const [printer, kot_items] of getUniqueCategoriesByItemList(kotInfo.kot_items))
    printHelperSvc.printKot({ ...ticket, kotInfo: { kot_items } }, printer)
}

/** Of what is taken away. */
export const printKots = ({ cart, employee, sale_id }: SaleState): void =>
  printTicket({ kotInfo: { kot_items: cart }, user: employee, tableNo: '', order_no: sale_id })
