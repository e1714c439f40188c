/*
 * Turns the planned dishes into ingredient rows with quantities and costs, and sends the plan to
 * be saved, approved or set back. The rows come from the stored plan while its dishes are
 * unchanged, otherwise from the recipes. Costs, total and the hint about missing input are derived
 * from those rows, and planWith gathers everything into one document. Requests go through send,
 * which lets one run at a time and then leads to the list. Name and day outlive the screen in
 * recipeDataSvc; typed quantities do not.
 */
import { onScopeDispose } from 'vue'
import { itemsServerApis, type SentPlan } from '@/api/itemsServerApis'
import type { ProductionPlan } from '@/documents/item'
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go, goFromHere } from '@/frame/navigation/navigation'
import { shopClock } from '@/frame/writing/shopClock'
import { money } from '@/sharedRules/roundOff'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { costed, rowOfNeed, rowOfStored, type CostedRow, type IngredientRow } from './planRows'
import { planPrinting } from './planPrinting'
import { recipeDataSvc } from './recipeDataSvc'
import { needsOf, RecipeProblem, type PlannedDish } from './recipes'

/** The stored quantities stay as long as the same is planned. */
function isSamePlan({ bomList }: ProductionPlan, dishes: readonly PlannedDish[]): boolean {
  // Order does not matter, but unit and quantity do: 2 stored against 3 planned means the
  // ingredients are counted from the recipes. A dish that is gone has no unit to match, so the
  // check stops before its quantity is read.
  return (
    bomList.length === dishes.length &&
    bomList.every(({ item_id, unitId, quantity }) => {
      const dish = dishes.find(({ _id }) => _id === item_id)
      return dish?.unitId === unitId && dish.bomQuantity === quantity
    })
  )
}

export type PlanDetailsScope = ReturnType<typeof productionPlanningDetailsCntrlr>

/** What a plan takes from the stock, what it costs, and whether it is approved. */
export function productionPlanningDetailsCntrlr(screen: RootState) {
  const stored = recipeDataSvc.getExistingPpData()
  const opened = shopClock.now()
  rootState.goBack = () => go(stored?.status === 'approved' ? 'app.productionPlanning' : 'app.createProdPlan')
  // The screen of the dishes keeps them, with name and day. What is needed for them is counted anew.
  onScopeDispose(() => recipeDataSvc.keepHeader(scope))
  // A new plan has nothing stored, so it counts as changed from the start.
  const isChanged = () => !isUnchanged || recipeDataSvc.isHeaderChanged(scope)
  // Changed quantities are lost wherever one goes; dishes, name and day only when going elsewhere
  // than back to the dishes. Nothing is held up while sending, since send itself leaves the
  // screen.
  rootState.wouldLose = (next) =>
    !scope.isSending && (quantities() !== counted || (next !== 'app.createProdPlan' && isChanged()))
  const bomList = (COMMONFUNC.getSelectedBomListForPP() ?? []) as PlannedDish[]
  const toolkit = installCommonToolkit(screen)

  /** A recipe that cannot be followed is told, and the plan has no ingredients then. */
  function rowsOf(list: () => IngredientRow[]): IngredientRow[] {
    // The list has to be built inside the try, which is why a function is passed and not finished
    // rows. Other errors than a RecipeProblem go on to the caller.
    try {
      return list()
    } catch (problem) {
      if (!(problem instanceof RecipeProblem)) throw problem
      toolkit.showAlert({ title: 'Alert!', text: problem.message })
      return []
    }
  }
  const fromRecipes = () => needsOf(bomList).map(rowOfNeed)
  const isUnchanged = !!stored && isSamePlan(stored, bomList)

  const scope = install(toolkit, {
    ...planPrinting(toolkit),
    bomList,
    name: stored?.name ?? '',
    /** When it is made. */
    ppTimeStamp: new Date(stored?.ppTimeStamp ?? opened) as Date | undefined,
    ...recipeDataSvc.getKeptHeader(),
    bApproved: stored?.status === 'approved',
    allIngredientsitem: rowsOf(isUnchanged ? () => stored.ingredientList.map(rowOfStored) : fromRecipes),
    isSending: false,

    get costedRows(): CostedRow[] {
      return scope.allIngredientsitem.map(costed)
    },
    get total(): number {
      return money(scope.costedRows.reduce((sum, { totalCost }) => sum + totalCost, 0))
    },
    get missing(): string | undefined {
      if (!scope.allIngredientsitem.length) return 'Nothing can be made yet'
      // A quantity that is undefined counts as -1 and fails; 0 is accepted.
      const isTyped = ({ orderQuantity = -1 }: IngredientRow) => orderQuantity >= 0
      return scope.allIngredientsitem.every(isTyped) ? undefined : 'Enter a quantity'
    },
    getUnitName: AppSettingDataSvc.getUnitName,

    resetToPreviousState(): void {
      scope.allIngredientsitem = rowsOf(fromRecipes)
    },

    planWith(status: ProductionPlan['status']): SentPlan {
      // Read at the moment of the call, so the plan holds what is typed by then. A new plan gets a
      // null id, and the time of opening stands in for a missing day.
      const { ppTimeStamp, costedRows, total, name } = scope
      return {
        _id: stored?._id ?? null,
        name: name || null,
        bomList: recipeDataSvc.filterAttrofBomList(bomList),
        ingredientList: costedRows.map(({ row, batchList }) => ({
          item_id: row.item._id,
          unitId: row.unitId,
          quantity: row.orderQuantity ?? 0,
          baseUnitId: row.item.baseUnitId,
          batchList,
        })),
        ppTimeStamp: ppTimeStamp?.getTime() ?? opened,
        createdTs: stored?.createdTs ?? opened,
        createdBy: stored?.createdBy ?? null,
        lastUpdatedTs: stored?.lastUpdatedTS ?? null,
        updatedBy: stored?.lastUpdatedBy ?? null,
        status,
        total,
      }
    },
    async send(request: () => Promise<unknown>, isSubmission = false): Promise<void> {
      if (scope.isSending) return
      scope.isSending = true
      const go = goFromHere()
      try {
        await request()
        // Set before leaving, since the list reads it during its setup. Approving and reverting
        // leave it false, so no save message appears for them.
        recipeDataSvc.setSubmitProdPlanFinalResp(isSubmission)
        await go('app.productionPlanning')
      } catch (error) {
        scope.handleError(error)
      } finally {
        scope.isSending = false
      }
    },

    submitProPlaning: () =>
      scope.send(() => itemsServerApis.updateProductionPlan(scope.planWith('create')), true),
    approveProdPlan(): void {
      const approve = () =>
        scope.send(() => itemsServerApis.approveProductionPlan(scope.planWith('approved')))
      // With shortages of 0 and 2 only the second ingredient is named; with none short the plan is
      // approved without asking.
      const short = scope.costedRows.filter(({ deficiencyStock }) => deficiencyStock > 0)
      const names = short.map(({ row }) => row.item.name).join(', ')
      if (!names) return void approve()
      scope.confirm(
        { title: 'Stock is Less.', text: `${names} donot have enought stock. Proceed further.` },
        approve,
      )
    },
    // The same request as for approving: the status inside the plan tells the two apart.
    revertApprovedProdPlan: () =>
      scope.send(() => itemsServerApis.approveProductionPlan(scope.planWith('create'))),
    printPpReceipt: () => scope.showReceiptModal(scope.planWith(stored?.status ?? 'create')),
  })
  const quantities = () => scope.allIngredientsitem.map(({ orderQuantity }) => orderQuantity).join()
  // Taken last, because quantities reads the finished scope. Rows of 2, nothing and 5 give "2,,5",
  // so emptying a field counts as a change too.
  const counted = quantities()
  return scope
}
