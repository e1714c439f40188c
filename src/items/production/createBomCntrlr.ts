/*
 * Edits the recipe of one dish, whose _id is taken from COMMONFUNC when the screen opens. The
 * scope holds a working copy of the recipe, and the add, delete and clear methods change its
 * ingredient list in place, while the cost texts are worked out from it on reading. Saving and
 * deleting both end in send, which returns to app.bom on success. A snapshot taken at the end of
 * the setup tells whether leaving would lose changes.
 */
import { itemsServerApis } from '@/api/itemsServerApis'
import type { BillOfMaterials, Ingredient } from '@/documents/item'
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { messageOf } from '@/frame/writing/errorMessage'
import { go, goFromHere } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { utilsSvc } from '@/frame/utilsSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createGoodsPicker } from '../goodsPicker'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { unitsOfItem } from '../itemUnits'
import { costOfIngredient, costOfIngredients, leadsTo, recipeOf, RecipeProblem } from './recipes'

declare module '@/frame/COMMONFUNC' {
  interface BomRecord {
    /** Document id of the item that is made. */
    _id: string
  }
}

/**
 * Both ids come from one clock reading, so a now of 5000 gives bom_id 5000 and _id bom_5000. A
 * factor of 1 means that the listed quantities make one unit.
 */
const newBom = ({ _id, defaultSellingUnitId }: ItemRecord): BillOfMaterials => {
  const now = Date.now()
  return {
    bom_id: now,
    _id: `bom_${now}`,
    prepared_item_id: _id,
    unitId: defaultSellingUnitId,
    factor: 1,
    ingredient_info: [],
    recipe: null,
    avgTime: null,
    selectedDifficultyLevel: 0,
    nutrition: [],
    created_date: new Date(now).toISOString(),
    created_by: rootState.loggedInEmployeeId ?? null,
    updated_date: null,
    updated_by: null,
    status: 'active',
    dirty: true,
  }
}

/** A cost, or what keeps it from being known. */
function costText(cost: () => number): string {
  try {
    return utilsSvc.to_currency2(cost())
  } catch (error) {
    // A RecipeProblem is an expected state while a recipe is edited, so its message stands where
    // the cost would. Other errors are passed on.
    if (error instanceof RecipeProblem) return error.message
    throw error
  }
}

export type BomScope = ReturnType<typeof createBomCntrlr>

/** What goes into one dish, and how it is made. */
export function createBomCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.bom')
  // The flag isSending is still set while send goes to app.bom, so leaving after a save does not
  // count as a loss, although the data differs from the snapshot.
  rootState.wouldLose = () => !scope.isSending && JSON.stringify(scope.completeBomData) !== opened
  const item = itemDataSvc.getItemCollectionItemById(COMMONFUNC.getSelectedBom()?._id ?? '')
  if (!item) void go('app.bom')
  const stored = item?.bomData

  // Edits go to a clone of the stored recipe, so that leaving without saving does not change
  // item.bomData.
  const scope = install(installCommonToolkit(screen), {
    item,
    picker: createGoodsPicker(),
    completeBomData: (stored ? utilsSvc.clone(stored) : item && newBom(item)) as BillOfMaterials,
    isBomExist: !!stored,
    isSending: false,

    // Hands out the recipe's own array, not a copy: pushing to it or splicing it changes what is
    // sent.
    get allIngredients(): Ingredient[] {
      return scope.completeBomData.ingredient_info
    },
    /** The cost of one line, and of all. */
    costOf: (ingredient: Ingredient) => costText(() => costOfIngredient(ingredient, item && [item])),
    // The sum is divided by the factor: ingredients for 10 and 5 with a factor of 2 cost 7.5.
    get totalIngredientsCost(): string {
      const { ingredient_info, factor } = scope.completeBomData
      return costText(() => costOfIngredients(ingredient_info, factor, item && [item]))
    },
    // A stored recipe can name an item that has since been deleted; its line still gets a name, so
    // it can be recognised and removed.
    nameOf: ({ ingredientsId }: Ingredient) =>
      itemDataSvc.getItemCollectionItemById(ingredientsId)?.name ?? 'No longer there',
    unitsOf: (id: string) => unitsOfItem(itemDataSvc.getItemCollectionItemById(id) ?? { unitsInfo: {} }),

    addBomIngredients(ingredient: ItemRecord): void {
      const refusal = refusalOf(ingredient, item!)
      if (refusal) return scope.showAlert({ title: 'Alert!', text: refusal })
      const { _id: ingredientsId, defaultPurchaseUnitId: unitId } = ingredient
      // Adding an item again raises its line by one instead of making a second line. Number keeps
      // a typed '2' from becoming '21', and an emptied field counts as 0.
      const line = scope.allIngredients.find((other) => other.ingredientsId === ingredientsId)
      if (line) line.orderQuantity = (Number(line.orderQuantity) || 0) + 1
      else scope.allIngredients.push({ unitId, orderQuantity: 1, ingredientsId })
    },
    deleteIngredients: (index: number) => void scope.allIngredients.splice(index, 1),
    clearBomCart: () => void scope.allIngredients.splice(0),

    showIBomInfoModal: () => info.open(),
    closeIBomInfoModal: () => info.close(),

    async createBom(): Promise<void> {
      const { factor, ingredient_info } = scope.completeBomData
      // The negated comparison also refuses NaN: an empty field gives 0 and 'abc' gives NaN, and
      // neither is above 0.
      if (!(Number(factor) > 0))
        return scope.showAlert({ title: 'Alert!', text: 'Factor should not be 0 or empty' })
      // Zero is accepted here, unlike in the factor; negative numbers and a missing quantity,
      // which becomes NaN, are refused.
      if (ingredient_info.some(({ orderQuantity }) => !(Number(orderQuantity) >= 0)))
        return scope.showAlert({ title: 'Alert!', text: 'Enter a quantity for each ingredient' })
      try {
        // Run for its exceptions alone, the result being dropped: a recipe whose cost cannot be
        // worked out is not sent.
        costOfIngredients(ingredient_info, factor, [item!])
      } catch (problem) {
        return scope.showAlert({ title: 'Alert!', text: messageOf(problem) })
      }
      await scope.send(scope.completeBomData)
    },
    async deleteBom(): Promise<void> {
      const question = `Delete the bill of materials of ${item!.name}?`
      if (await showPopup({ title: 'DELETE', text: question }))
        await scope.send({ prepared_item_id: item!._id })
    },
    // A whole recipe is sent to save it, and just the prepared_item_id to delete it. A second call
    // during a running one returns at once. After a failure the screen stays open with its data.
    async send(bom: BillOfMaterials | Pick<BillOfMaterials, 'prepared_item_id'>): Promise<void> {
      if (scope.isSending) return
      scope.isSending = true
      const go = goFromHere()
      try {
        await itemsServerApis.getAitemByDoc(bom)
        await go('app.bom')
      } catch (error) {
        scope.handleError(error)
      } finally {
        scope.isSending = false
      }
    },
  })
  // The dialog needs the finished scope, so it is made after it; the methods above read info when
  // they are called.
  const info = screenDialog(() => import('@/screens/Bom/templates/modal/iCreateBomInfoModal.vue'), scope)
  const opened = JSON.stringify(scope.completeBomData)
  return scope
}

/** Why something cannot go into a dish; none when it can. */
function refusalOf(ingredient: ItemRecord, dish: ItemRecord): string | undefined {
  const { name, ItemType, _id } = ingredient
  // The order matters: bought goods have no recipe to check, and leadsTo is asked last, when the
  // ingredient is known to have one.
  if (_id === dish._id) return 'You cannot add same item.'
  if (ItemType !== 'Prepared') return undefined
  if (!recipeOf(ingredient)) return `Please create bom first for ${name} then add.`
  return leadsTo(ingredient, dish._id) ? `${name} depends on ${dish.name}. So you cannot add.` : undefined
}
