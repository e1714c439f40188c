/*
 * Turns a bare screen scope into one that sells. The toolkit and the shared records go on first,
 * then the installers add their members to that same scope, where they find each other. The
 * finished screen is also made the receiver of scans.
 */
import { installCommonToolkit } from '@/frame/commonToolkit'
import { onScan } from '@/frame/keys/scans'
import type { RootState } from '@/state/rootState'
import { install, installAll, type Installer } from '@/state/scope'
import { cartLines } from './cartLines'
import { checkout } from './checkout'
import { checkoutDetails } from './checkoutDetails'
import { currentSale } from './currentSale'
import { dispatch } from './dispatch'
import { itemEntry } from './itemEntry'
import { loyalty } from './loyalty'
import { orderVariants } from './orderVariants'
import { payments } from './payments'
import { people } from './people'
import { prescriptions } from './prescriptions'
import { receiptDialogs } from './receiptDialogs'
import type { SaleScreen, SharedRecords } from './saleScreen'
import { salesHistory } from './salesHistory'
import { spotDiscount } from './spotDiscount'
import { stockLine } from './stockLine'
import { suspendedSales } from './suspendedSales'
import { uniqueUnits } from './uniqueUnits'

const installers: Installer<SaleScreen>[] = [
  currentSale,
  checkoutDetails,
  itemEntry,
  stockLine,
  uniqueUnits,
  cartLines,
  people,
  loyalty,
  dispatch,
  payments,
  spotDiscount,
  prescriptions,
  checkout,
  suspendedSales,
  orderVariants,
  receiptDialogs,
  salesHistory,
]

export const salesControllerCommonSvc = {
  /** Makes a screen one that sells; what it installs afterwards stands in place of these members. */
  getSalesCartfunctions(screen: RootState, records: SharedRecords): SaleScreen {
    // The records must be there before the next line, since the search text that it empties is one
    // of them; it is shared, and may still hold what the last screen left.
    const scope = install(installCommonToolkit(screen), records)
    scope.cleanSearchBox()
    const sale = installAll(scope, installers)
    // takeScan is looked up at each scan, so one that is put on this object later gets the code.
    onScan((code) => sale.takeScan(code))
    return sale
  },
}
