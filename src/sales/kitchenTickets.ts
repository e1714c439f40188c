import type { CartLine, SaleState } from '@/documents/openSale'
import { itemDataSvc } from '@/items/itemDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { rootState } from '@/state/rootState'

/** The printer of the first profile that holds the category, else the one for all tickets. */
export function getKOTPrinterByCategoryId(categoryId: number | undefined): string {
  const { kotPrinter, invoiceSettings } = rootState.mergedConfigurationsData ?? {}
  const profile = kotPrinter?.categoryProfiles?.find(({ categories }) => categories.includes(categoryId!))
  return (profile ? profile.printer : invoiceSettings?.kotPrinter) ?? ''
}

/** Each printer with its lines. Lines without a printer need no ticket. */
export function getUniqueCategoriesByItemList(lines: readonly CartLine[]): Map<string, CartLine[]> {
  const byPrinter = new Map<string, CartLine[]>()
  for (const line of lines) {
    const printer = getKOTPrinterByCategoryId(itemDataSvc.getCategoryByItemId(line.item_id))
    if (printer) byPrinter.set(printer, [...(byPrinter.get(printer) ?? []), line])
  }
  return byPrinter
}

/** A ticket for each printer of the kitchen. */
export function printKots({ cart, employee, sale_id }: SaleState): void {
  for (const [printer, lines] of getUniqueCategoriesByItemList(cart)) {
    printHelperSvc.printKot(
      { kotInfo: { kot_items: lines }, user: employee, tableNo: '', order_no: sale_id },
      printer,
    )
  }
}
