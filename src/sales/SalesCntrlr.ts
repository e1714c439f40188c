import { nextTick, onScopeDispose } from 'vue'
import { salesServerApis } from '@/api/salesServerApis'
import { go, stateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { passingNotice } from '@/frame/dialogs/passingNotice'
import { moduleOf } from '@/frame/navigation/screenGroups'
import { phone } from '@/platform/phone'
import { listen } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { installAll } from '@/state/scope'
import { cartUse, isAtTable, setCartUse } from './cartUse'
import { choose } from './chosenSwitches'
import { claimCart } from './openCart'
import type { SaleScreen } from './saleScreen'
import { salesControllerCommonSvc } from './salesControllerCommonSvc'
import { hasGoods, salesDataSvc } from './salesDataSvc'
import { tillCheckout, type TillCheckout } from './tillCheckout'

/** One step back on the way from the goods to the checkout. */
const stepBack: Partial<Record<StateName, StateName>> = {
  'app.cart': 'app.sales',
  'app.payment': 'app.cart',
  'app.checkOut': 'app.payment',
}

/** What only the till's screens have, besides its checkout. */
interface Till {
  hasScan: boolean
  scan(): Promise<void>
  setPrintOfSale(isPrinted: boolean): Promise<void>
  gotoSalesCart(): void
  /** For callers to come: the phone's own composer opens with an order of these goods. */
  orderLowOrderItems(items: readonly { name: string }[]): Promise<void>
}

export interface SalesScope extends SaleScreen, TillCheckout, Till {}

function till(scope: SalesScope): Till & Pick<SaleScreen, 'showBasic' | 'removeCustomer'> {
  return {
    showBasic: true,
    hasScan: rootState.appType === 'retail' || rootState.appType === 'pharmacy',

    /** Every scanner but a phone's camera types into the search box. */
    async scan() {
      if (!phone.hasScanner()) return document.getElementById('serchItemEle')?.focus()
      const text = await phone.scanBarcode()
      if (text) scope.takeScan(text)
    },

    setPrintOfSale: (sales_print_after_sale) =>
      choose(scope, 'print_after_sale', sales_print_after_sale, () =>
        salesServerApis.setPrintAfterSaleApi({ sales_print_after_sale }),
      ),

    removeCustomer() {
      const { sale } = scope
      delete sale.customer
      delete sale.customer_id
      void scope.changeSale(
        () => salesServerApis.addCustomer2SaleApi({}),
        () => {},
      )
    },

    gotoSalesCart() {
      const { totalItems, underWay } = scope.serverSalesDataClone
      if (!totalItems && !underWay.length) return
      passingNotice.value = undefined
      void go('app.cart')
    },

    async orderLowOrderItems(items) {
      const number = rootState.ConfigurationsData?.itemSettings.lowStockOrderNumber ?? ''
      const text = `Take Order of ${items.map(({ name }) => name).join(',')}`
      await globalThis.phoneShell?.composeSms?.(number, text).catch(() => {})
    },
  }
}

/** Every screen of the till. What lasts from one to the next stands in `salesDataSvc` and on `rootState`. */
export function SalesCntrlr(screen: RootState): SalesScope {
  const selling = salesControllerCommonSvc.getSalesCartfunctions(screen, {
    serverSalesDataClone: salesDataSvc.getAllSaleData(),
    searchText: salesDataSvc.getSeachText(),
  })
  const scope = installAll<SalesScope>(selling, [tillCheckout, till])

  const init = () => void scope.initSalesCntlr()

  rootState.goBack = () => go(stepBack[rootState.currentState!] ?? 'app.permitted_modules')
  onScopeDispose(leave)

  if (isAtTable(cartUse())) void claimCart({ is: 'counterSale' }).then((isFree) => isFree && init())
  else init()
  scope.addingItemFromSales()
  if (rootState.currentState === 'app.managesales') void scope.getTakings()
  // Whatever was asked for as the connection broke may have been done.
  onScopeDispose(listen('backInTouch', () => scope.isReceiptMode || void scope.initSalesCntlr()))
  return scope
}

/** A customer or a day lasts over all screens of the till, and while something is picked elsewhere; later only with goods. */
async function leave(): Promise<void> {
  const use = cartUse()
  await nextTick()
  const { pick, itemRequest } = stateParams()
  if (moduleOf(rootState.currentState) === 'Sales' || itemRequest || pick) return
  const isBegun = hasGoods(salesDataSvc.getAllSaleData())
  if ((use.is === 'order' || use.is === 'booking') && !isBegun && use === cartUse()) setCartUse()
}
