import { createLiveCollection, documentOf } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { PlannedItem, ProductionPlan } from '@/documents/item'
import { utilsSvc } from '@/frame/utilsSvc'
import { itemDataSvc } from '../itemDataSvc'
import type { PlannedDish } from './recipes'

const plans = createLiveCollection<ProductionPlan>()

interface PlanHeader {
  name?: string
  ppTimeStamp?: Date
}

/** The plan that is opened, on its way through the cart and the details. */
let ppData: ProductionPlan | undefined
/** What was typed about it, while somebody goes back to its dishes. */
let typedHeader: PlanHeader = {}
let isComingFromPPDetails = false

/** The shop's production plans, and what their three screens hand to each other. */
export const recipeDataSvc = {
  getAllPPs: () => plans.collection,
  /** For callers to come: a production plan by its document's id. */
  getPPById: (id: string) => documentOf(plans, id),

  /** A copy: what is changed on the screens reaches the list only through the shop. */
  setExistingPpData(plan?: ProductionPlan): void {
    ppData = plan && utilsSvc.clone(plan)
    typedHeader = {}
  },
  keepHeader: ({ name, ppTimeStamp }: PlanHeader): void => void (typedHeader = { name, ppTimeStamp }),
  getKeptHeader: () => typedHeader,
  /** A stored plan got another name or day. */
  isHeaderChanged(header = typedHeader): boolean {
    const { name, ppTimeStamp } = { ...ppData, ...header }
    return !!ppData && ((name || null) !== ppData.name || Number(ppTimeStamp) !== ppData.ppTimeStamp)
  },
  getExistingPpData: () => ppData,
  setSubmitProdPlanFinalResp: (isDone: boolean): void => void (isComingFromPPDetails = isDone),
  getSubmitProdPlanFinalResp: () => isComingFromPPDetails,

  filterAttrofBomList: (dishes: readonly PlannedDish[]): PlannedItem[] =>
    dishes.map(({ _id, bomQuantity, unitId }) => {
      const baseUnitId = itemDataSvc.getItemCollectionItemById(_id)?.baseUnitId ?? unitId
      return { item_id: _id, quantity: bomQuantity, baseUnitId, unitId }
    }),
  loadExistingBomData: (entries: readonly PlannedItem[]): PlannedDish[] =>
    entries.map(({ item_id, quantity, unitId }) => ({ _id: item_id, bomQuantity: quantity, unitId })),
}

export function startRecipeDataSvc(): void {
  pouchChangesEventHelper.initCollection({ allConfigs: { pp: plans } })
}
