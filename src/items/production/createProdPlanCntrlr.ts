/*
 * Holds the dishes and quantities of a production plan before its ingredients are worked out. The
 * list starts from what was last handed over through COMMONFUNC or, if that is null, from the plan
 * kept in recipeDataSvc. Going on to the details puts a copy of the list back into COMMONFUNC, so
 * that it is there again on the way back.
 */
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go, goFromHere } from '@/frame/navigation/navigation'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createGoodsPicker } from '../goodsPicker'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { unitsOfItem } from '../itemUnits'
import { recipeDataSvc } from './recipeDataSvc'
import { recipeOf, type PlannedDish } from './recipes'

declare module '@/frame/COMMONFUNC' {
  interface BomRecord {
    bomQuantity?: number
    unitId?: number
  }
}

export type PlanCartScope = ReturnType<typeof createProdPlanCntrlr>

/** Which dishes are to be made, and how many. */
export function createProdPlanCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.productionPlanning')
  // Compares with the stored plan and not with the list the screen started from, so changes that
  // went to the details and back still count as unsaved. A changed header counts too.
  rootState.wouldLose = () =>
    JSON.stringify(scope.selectedBomList) !== stored || recipeDataSvc.isHeaderChanged()
  const plan = recipeDataSvc.getExistingPpData()
  // An approved plan can only be looked at.
  if (plan?.status === 'approved') void go('app.productionPlanning')
  // Null means that nothing was handed over. An empty list is not null, so a cleared cart stays
  // empty instead of filling up from the plan again.
  const cameBack = COMMONFUNC.getSelectedBomListForPP() as PlannedDish[] | null
  const planned = recipeDataSvc.loadExistingBomData(plan?.bomList ?? [])
  const stored = JSON.stringify(planned)
  const start = cameBack ?? planned

  const scope = install(installCommonToolkit(screen), {
    picker: createGoodsPicker((item) => !!recipeOf(item)),
    selectedBomList: start.map((dish): Partial<PlannedDish> & { _id: string } => ({ ...dish })),

    nameOf: ({ _id }: { _id: string }) =>
      itemDataSvc.getItemCollectionItemById(_id)?.name ?? 'No longer there',
    selectUnitOption: ({ _id }: { _id: string }) =>
      unitsOfItem(itemDataSvc.getItemCollectionItemById(_id) ?? { unitsInfo: {} }),
    // The text says what still has to be done, and undefined means nothing. A quantity not yet
    // typed counts as 0, which is not enough.
    get missing(): string | undefined {
      if (!scope.selectedBomList.length) return 'Choose items that have a bill of materials'
      const isTyped = ({ bomQuantity = 0 }: Partial<PlannedDish>) => bomQuantity > 0
      return scope.selectedBomList.every(isTyped) ? undefined : 'Enter a quantity'
    },

    addIngredientsToList(item: ItemRecord): void {
      const line = scope.selectedBomList.find(({ _id }) => _id === item._id)
      // The picker offers items with a recipe, which is why bomData is taken for granted for a new
      // line.
      if (line) line.bomQuantity = (line.bomQuantity ?? 0) + 1
      else scope.selectedBomList.push({ _id: item._id, bomQuantity: 1, unitId: item.bomData!.unitId })
    },
    deleteABom: (index: number) => void scope.selectedBomList.splice(index, 1),
    clearCart: () => void scope.selectedBomList.splice(0),
    goToProdPlanDetails(): void {
      COMMONFUNC.setSelectedBomListForPP(scope.selectedBomList.map((dish) => ({ ...dish })))
      void goFromHere()('app.productionPlanningDetails')
    },
  })
  return scope
}
