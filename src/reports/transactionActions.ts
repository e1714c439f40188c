import { onScopeDispose } from 'vue'
import { configDataSvc } from '@/api/configDataSvc'
import { receivingsServerApis } from '@/api/receivingsServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { mayOpen } from '@/frame/navigation/screenRights'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { showingErrors } from '@/frame/dialogs/showingErrors'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { printHelperSvc } from '@/printing/printHelperSvc'
import { installStoredReceipts } from '@/receipts/storedReceipts'
import { correctSale } from '@/sales/openCart'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { TransactionRow } from '@/sharedRules/reports/billLists'
import { installHeaderEdits } from './headerEdits'

const isPurchase = ({ _id }: TransactionRow) => _id.startsWith('receiving')
const isSale = ({ _id }: TransactionRow) => _id.startsWith('sale_')

/** Where a stored bill is edited. */
const editorOf = (row: TransactionRow) => (isPurchase(row) ? 'app.receivings' : 'app.sales')

async function printSales(ids: string[]): Promise<void> {
  if (configDataSvc.isAppRunOnNW()) {
    const sales = await salesServerApis.multipleReprint({ ...ids })
    for (const sale of sales) printHelperSvc.print({ ...sale, print_after_sale: true })
  } else for (const saleid of ids) await salesServerApis.printReceiptApi({ saleid })
}

/** What a screen that lists stored sales and purchases can do with one of them. The server makes every change. */
export function installTransactionActions<S extends RootState & CommonToolkit>(
  screen: S,
  listed: () => readonly TransactionRow[],
) {
  const host = installHeaderEdits(installStoredReceipts(screen))
  const dialog = screenDialog(() => import('@/screens/Reports/transaction.vue'), host)

  const orError = showingErrors(() => scope)
  const scope = install(host, {
    transaction: undefined as TransactionRow | undefined,
    /** Document ids of sales, in the order in which they were marked. */
    saleIdsArray: [] as string[],

    async openTransaction(row: TransactionRow): Promise<void> {
      scope.transaction = row
      await dialog.open()
    },
    closeTransaction: () => void dialog.close(),

    showTransactionReceipt: (row: TransactionRow) =>
      isPurchase(row) ? scope.reprintPurchase(row._id) : scope.rePrintThisSaleReceipt(row._id),

    editHeader(row: TransactionRow): Promise<void> {
      scope.closeTransaction()
      return isPurchase(row) ? scope.openRecvEdit(row.number) : scope.openSalesEdit(row.number)
    },

    /** On this machine's printer, or else on that of the shop's own. */
    async printTransaction(row: TransactionRow): Promise<void> {
      try {
        if (isPurchase(row)) {
          // Phones have no printer: the server sends it to that of the shop.
          const print_after_sale = !configDataSvc.isAppRunOnNW() || undefined
          const purchase = await receivingsServerApis.rePrintPurchase({
            purchaseId: row._id,
            print_after_sale,
          })
          printHelperSvc.printReceiveReciept({ ...purchase, print_after_sale: true })
        } else await printSales([row._id])
      } catch (error) {
        scope.handleError(error)
      }
    },

    /** For callers to come: marks a sale for `multipleReprint`, or takes the mark away. */
    checkThisRow(isChecked: boolean, row: TransactionRow): void {
      const others = scope.saleIdsArray.filter((id) => id !== row._id)
      scope.saleIdsArray = isChecked && isSale(row) ? [...others, row._id] : others
    },

    /** For callers to come: the box that marks all listed sales, or none. */
    get selectAll(): boolean {
      const marked = new Set(scope.saleIdsArray)
      return marked.size > 0 && listed().every((row) => !isSale(row) || marked.has(row._id))
    },
    set selectAll(isChecked) {
      scope.saleIdsArray = isChecked
        ? listed()
            .filter(isSale)
            .map(({ _id }) => _id)
        : []
    },

    /** For callers to come: prints all marked sales. */
    async multipleReprint(): Promise<void> {
      try {
        await printSales(scope.saleIdsArray)
        scope.saleIdsArray = []
      } catch (error) {
        scope.handleError(error)
      }
    },

    async rejectTransaction(row: TransactionRow): Promise<void> {
      const question = `Reject ${row.id}? Its goods and payments are taken back.`
      if (!(await showPopup({ title: 'Reject', text: question }))) return
      const isInFront = stillInFront()
      try {
        const reply = await (isPurchase(row)
          ? receivingsServerApis.rejectPurchaseByIdApi({ receiving_id: row.number })
          : salesServerApis.rejectSaleByIdApi({ sale_id: row.number }))
        if (typeof reply !== 'string') throw reply.error
        if (isInFront()) scope.closeTransaction()
        scope.showAlert({ title: 'Success', text: reply })
      } catch (error) {
        scope.handleError(error)
      }
    },

    /** Somebody who sees the reports need not sell or buy. */
    mayEdit: (row: TransactionRow) => mayOpen(editorOf(row), rootState.userEntitlements, false),

    /** The till or the purchase screen takes it up, and returns to the report. */
    editTransaction: orError(async (row: TransactionRow) => {
      const { number: sale_id, num, prefix, invoiceCheckpoint } = row
      if (isPurchase(row)) Object.assign(rootState, { editSales: true, receiving_id: sale_id })
      else if (
        !(await correctSale({ sale_id, num, prefix, invoiceCheckpoint, report: rootState.currentState }))
      )
        return
      await go(editorOf(row))
    }),
  })
  return scope
}

/** Calls when one of the listed documents has changed in the shop: edited, rejected or deleted. */
export function onChangeOf(listed: () => readonly { _id: string }[], renew: () => void): void {
  const stop = kassaroPouchSvc.getThisLocalPouchDB('maindb')?.listen((news) => {
    if ('changedIds' in news && listed().some(({ _id }) => news.changedIds.includes(_id))) renew()
  })
  if (stop) onScopeDispose(stop)
}
