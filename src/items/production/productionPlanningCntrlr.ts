/*
 * Runs the list of production plans: it narrows them by status, opens or deletes one and leads to
 * a new one. The plans are read from recipeDataSvc whenever the list is asked for, so no second
 * copy is kept here. Setup first clears the opened plan and its dishes. Opening a plan fills in
 * what the details screen needs before going there, because that screen reads it during its own
 * setup. A success flag left by the details is used up at the end.
 */
import { itemsServerApis } from '@/api/itemsServerApis'
import type { ProductionPlan } from '@/documents/item'
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { GOBACK } from '@/frame/navigation/GOBACK'
import { go } from '@/frame/navigation/navigation'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { planPrinting } from './planPrinting'
import { recipeDataSvc } from './recipeDataSvc'

/** How the list can be narrowed, and the status that is meant. */
export const planFilters = { All: '', approved: 'approved', 'not approve': 'create' } as const

const messageDuration = 3000

export type PlanListScope = ReturnType<typeof productionPlanningCntrlr>

/** What the kitchen is going to make. */
export function productionPlanningCntrlr(screen: RootState) {
  GOBACK.backButtonHandle()
  COMMONFUNC.setSelectedBomListForPP(null)
  recipeDataSvc.setExistingPpData()
  const toolkit = installCommonToolkit(screen)

  const scope = install(toolkit, {
    ...planPrinting(toolkit),
    searchBom: { filterStr: 'All' as keyof typeof planFilters, text: '' },
    msgShown: '',

    /** The newest first. */
    get plans(): ProductionPlan[] {
      // The empty string of "All" is falsy and lets each plan pass; "not approve" looks for the
      // status "create".
      const status = planFilters[scope.searchBom.filterStr]
      return recipeDataSvc
        .getAllPPs()
        .filter((plan) => !status || plan.status === status)
        .toReversed()
    },
    filterPpBy(choice: keyof typeof planFilters = 'All'): void {
      scope.searchBom.filterStr = choice
    },
    // The details screen stores an empty name as null, so such a plan is told by its date.
    nameOf: ({ name, ppTimeStamp }: ProductionPlan) => name || getFormattedDateForReportDisplay(ppTimeStamp),

    updateExistingProdPlanning(plan: ProductionPlan): void {
      recipeDataSvc.setExistingPpData(plan)
      // Only an approved plan skips the screen of its dishes, so its stored dishes are handed to
      // the details from here.
      if (plan.status !== 'approved') return void go('app.createProdPlan')
      COMMONFUNC.setSelectedBomListForPP(recipeDataSvc.loadExistingBomData(plan.bomList))
      void go('app.productionPlanningDetails')
    },
    goToCreateProductionPlanning: () => void go('app.createProdPlan'),

    confirmDeletePp(plan: ProductionPlan): void {
      if (plan.status === 'approved')
        scope.showAlert({ title: 'Alert! ', text: 'You cant delete approved Prod Plan' })
      else
        scope.confirm({ title: 'Alert! ', text: 'Are you sure want to delete' }, () => scope.deletePp(plan))
    },
    async deletePp(plan: ProductionPlan): Promise<void> {
      try {
        await itemsServerApis.deleteProductionPlan(plan)
        scope.showFlashMessage('Production Planing Deleted Successfully!', messageDuration, 'msgShown')
      } catch (error) {
        scope.handleError(error)
      }
    },
  })

  // Reset as soon as it is read, so the message appears once and not on each later visit.
  if (recipeDataSvc.getSubmitProdPlanFinalResp()) {
    recipeDataSvc.setSubmitProdPlanFinalResp(false)
    scope.showFlashMessage('Production Planning save successfully!', messageDuration, 'msgShown')
  }
  return scope
}
