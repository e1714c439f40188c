import { ref } from 'vue'
import { lastOnly } from '@/frame/inTurn'
import { configuredSeries } from './invoiceSeries'
import type { InvoiceSeries, RecentBill, ReturnParent } from './returnKinds'
import type { ReturnScreen } from './returnScreen'
import type { ReturnData } from './salesReturnsDataSvc'

declare module './returnScreen' {
  interface ReturnScreen extends ParentMembers {}
}

/** Which bill goods come back against. */
export interface ParentMembers {
  /** As it is typed, or that of the bill that is shown. */
  saleIdForReturn: string
  salesIdNotFound: string
  /** The series of invoice numbers that is searched, and all of them. */
  t_Checkpoint: number
  invoiceCheckpointValue: InvoiceSeries[]
  readonly salesReturnData: ReturnData
  readonly parent: ReturnParent | undefined
  readonly interState: { label: string }
  recentBills: RecentBill[]

  setInvoiceCheckpoint(series: number): void
  getSaleDataByIdFunc(id: string): Promise<void>
  getRecentBills(): Promise<void>
  takeRecentBill(bill: RecentBill): void
  /** True when there is nothing in the way of another return. */
  clearCartPopup(): Promise<boolean>
  /** Back to the bills to choose from. */
  abortReturn(): Promise<void>
}

/** People type what stands on the receipt: "POS 12", "INV12" or 12. */
const numberIn = (id: string) => Number(/\d+(?=\D*$)/.exec(id)?.[0])

export function returnParent(scope: ReturnScreen): ParentMembers {
  const { current, all } = configuredSeries()
  const searched = lastOnly()
  const typedId = ref<string>()

  async function find(id: string): Promise<ReturnParent | undefined> {
    try {
      return await scope.returnKind.find(numberIn(id), scope.t_Checkpoint, scope.invoiceCheckpointValue)
    } catch {
      // Missing, rejected, or returns of it have not replicated yet: it cannot be returned against now.
      return undefined
    }
  }

  return {
    get saleIdForReturn() {
      return typedId.value ?? scope.returnObj.salesId
    },
    set saleIdForReturn(id) {
      typedId.value = id
    },
    salesIdNotFound: '',
    t_Checkpoint: current,
    invoiceCheckpointValue: all,
    get salesReturnData() {
      return scope.returnObj.returnData
    },
    get parent() {
      return scope.salesReturnData.resp[0]
    },
    get interState() {
      return { label: scope.parent?.info.interState ? '(Interstate)' : '(Intrastate/Local)' }
    },

    recentBills: [],

    setInvoiceCheckpoint(series) {
      scope.t_Checkpoint = series
    },

    async getSaleDataByIdFunc(id) {
      const typed = typedId.value
      if (!id.trim() || !(await scope.clearCartPopup())) return
      const isLast = searched()
      const parent = await find(id)
      if (!isLast()) return
      const { returnObj } = scope
      returnObj.resetData()
      scope.salesIdNotFound = parent ? '' : `${scope.returnKind.word} id ${id.trim()} doesn't exist. `
      if (!parent) return
      returnObj.salesId = id.trim()
      // The next number may have been begun meanwhile.
      if (typedId.value === typed) typedId.value = undefined
      returnObj.returnData.resp = [parent]
      returnObj.customerInfo = scope.returnKind.personById(parent.personId)
    },

    async getRecentBills() {
      scope.recentBills = await scope.returnKind.recent()
    },
    takeRecentBill({ number, series }) {
      scope.saleIdForReturn = String(number)
      scope.setInvoiceCheckpoint(series)
      void scope.getSaleDataByIdFunc(scope.saleIdForReturn)
    },

    async clearCartPopup() {
      if (!scope.salesReturnData.returnArray.length) return true
      const isMeant = await new Promise<boolean>((answer) =>
        scope.confirm(
          { title: 'Abort return', text: 'Do you want to abort this return' },
          () => answer(true),
          () => answer(false),
        ),
      )
      if (isMeant) scope.returnObj.resetData()
      else typedId.value = undefined
      return isMeant
    },

    async abortReturn() {
      if (!(await scope.clearCartPopup())) return
      // A bill that is still looked for is not wanted any more.
      searched()
      scope.returnObj.resetData()
      scope.salesIdNotFound = ''
      typedId.value = undefined
    },
  }
}
