import { shallowReactive } from 'vue'
import { copyStage } from '@/databases/pastSales'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { goFromHere } from '@/frame/navigation/navigation'
import type { BillPeriod } from './openBills'
import type { OpenCredit } from './openCredit'
import { viewElements, type CreditBill, type CreditSide } from './creditSides'

export type PersonsCredit = OpenCredit<CreditBill>

/** The last report: what somebody sees who comes back to it. */
export const creditReport = shallowReactive({
  side: viewElements.customer as CreditSide,
  reportTitle: '',
  period: undefined as BillPeriod | undefined,
  stage: undefined as number | undefined,
  /** Who has most open stands first. */
  allCreditDetails: [] as readonly PersonsCredit[],
})

/**
 * Of all times, or of the bills of a period. Names and terms of credit stand in the registers: while these are loading,
 * the screen opens without figures, and asks again.
 */
export async function openCreditReport(side: CreditSide, period?: BillPeriod): Promise<void> {
  const go = goFromHere()
  const stage = copyStage()
  if (!stage) {
    Object.assign(creditReport, { side, period, stage, reportTitle: '', allCreditDetails: [] })
    return go('app.creditReceivableReport')
  }
  loadingOverlay.showNotice('Loading...')
  try {
    const { people = {}, start_date, end_date } = (await side.allOpenCredit(period)) ?? {}
    const ofPeriod = start_date ? `From ${start_date} To ${end_date}` : ''
    Object.assign(creditReport, {
      side,
      period,
      stage,
      reportTitle: period ? ofPeriod : 'Overall Pending Payments',
      allCreditDetails: Object.values(people).sort((a, b) => b.pendingAmount - a.pendingAmount),
    })
    await go('app.creditReceivableReport')
  } finally {
    loadingOverlay.hideNotice()
  }
}
