import type { BillOfMaterials, Ingredient } from '@/documents/item'
import { getFactor, getFactorAB } from './unitFactors'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import { getTotalCostIngredientItem } from './costs'

/** Why a recipe cannot be followed, as it is told to the user. */
export class RecipeProblem extends Error {}

const itemOf = (id: string): ItemRecord | undefined => itemDataSvc.getItemCollectionItemById(id)

/** An ingredient, or a dish that goes into another one and has a recipe of its own. */
function ingredientOf(id: string, path: readonly ItemRecord[]): ItemRecord {
  const item = itemOf(id)
  const names = path.map(({ name }) => name).join(', ')
  if (!item) throw new RecipeProblem(`An ingredient of ${names} is no longer there`)
  if (path.includes(item)) throw new RecipeProblem(`${item.name} is made of itself: ${names}`)
  return item
}

/** The recipe of what is made here; none of what is bought. */
export const recipeOf = ({ ItemType, bomData }: ItemRecord): BillOfMaterials | undefined =>
  ItemType === 'Prepared' ? bomData : undefined

/** What one unit of a dish costs: the recipe's ingredients make as many as its factor says. */
export function costOfIngredients(
  ingredients: readonly Ingredient[],
  factor: number | undefined,
  path: readonly ItemRecord[] = [],
): number {
  const costs = ingredients.map((ingredient) => costOfIngredient(ingredient, path))
  return costs.reduce((sum, cost) => sum + cost, 0) / (Number(factor) || 1)
}

export function costOfIngredient(
  { ingredientsId, unitId, orderQuantity }: Ingredient,
  path: readonly ItemRecord[] = [],
): number {
  const item = ingredientOf(ingredientsId, path)
  const recipe = recipeOf(item)
  if (!recipe) return getTotalCostIngredientItem(item, unitId, orderQuantity)
  const { ingredient_info, factor } = recipe
  const inRecipeUnit = getFactorAB(unitId, recipe.unitId, item.baseUnitId, item.unitsInfo)
  return costOfIngredients(ingredient_info, factor, [...path, item]) * inRecipeUnit * orderQuantity
}

/** How much of a dish is to be made. */
export interface PlannedDish {
  /** Document id of the item. */
  _id: string
  bomQuantity: number
  unitId: number
}

/** What a kitchen needs of something that is bought, in its base unit. */
export interface Need {
  item: ItemRecord
  quantity: number
}

/** Everything that has to be there for these dishes, down to what is bought, each thing once. */
export function needsOf(dishes: readonly PlannedDish[]): Need[] {
  const needs = new Map<string, Need>()

  function add(dish: ItemRecord, { bomQuantity, unitId }: PlannedDish, path: readonly ItemRecord[]): void {
    const recipe = recipeOf(dish)
    if (!recipe) throw new RecipeProblem(`${dish.name} has no bill of materials`)
    const made = bomQuantity * getFactorAB(unitId, recipe.unitId, dish.baseUnitId, dish.unitsInfo)
    for (const { ingredientsId, unitId: unit, orderQuantity } of recipe.ingredient_info) {
      const item = ingredientOf(ingredientsId, [...path, dish])
      const { _id, baseUnitId, unitsInfo } = item
      const quantity = (orderQuantity * getFactor(unit, baseUnitId, unitsInfo) * made) / recipe.factor
      if (item.ItemType === 'Prepared')
        add(item, { _id, bomQuantity: quantity, unitId: baseUnitId }, [...path, dish])
      else needs.set(_id, { item, quantity: (needs.get(_id)?.quantity ?? 0) + quantity })
    }
  }

  for (const dish of dishes) {
    const item = itemOf(dish._id)
    if (!item) throw new RecipeProblem('A planned item is no longer there')
    add(item, dish, [])
  }
  return [...needs.values()]
}

/** Whether a recipe leads to that item, at any depth. */
export function leadsTo(item: ItemRecord, wanted: string, seen = new Set<string>()): boolean {
  if (seen.has(item._id)) return false
  seen.add(item._id)
  return !!recipeOf(item)?.ingredient_info.some(({ ingredientsId }) => {
    const ingredient = itemOf(ingredientsId)
    return ingredientsId === wanted || (!!ingredient && leadsTo(ingredient, wanted, seen))
  })
}
