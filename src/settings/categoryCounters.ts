import { computed, reactive, toRaw } from 'vue'
import type { NamedMaster } from '@/documents/masters'

export interface CategoryCounter {
  itemCount: number
  salesItemCount: number
  purchaseItemCount: number
  name: string
  /** Absent while only items of the category have arrived. */
  doc?: NamedMaster
}

interface CountedItem {
  categoryId: number
  ItemType: string
}

/**
 * How many items each category holds, by category id. The masters bring the names and the items the counts; whichever
 * comes first makes the entry.
 */
export const allCategories = { categoryList: reactive<Record<number, CategoryCounter>>({}) }

const { categoryList } = allCategories

/** The categories that have something to sell. */
export const soldCategories = computed(() =>
  Object.entries(categoryList)
    .filter(([, { salesItemCount }]) => salesItemCount)
    .map(([id, { name, salesItemCount }]) => ({ id: Number(id), name, count: salesItemCount })),
)

const noItems: CategoryCounter = { itemCount: 0, salesItemCount: 0, purchaseItemCount: 0, name: '' }

/** Read without being followed, and written as a whole: at each start thousands of items are counted. */
const counterOf = (id: number): CategoryCounter => ({ ...(toRaw(categoryList)[id] ?? noItems) })

/** A deleted category takes its counts along, even while items still name it. */
export function updateCategoryName(id: number, name: string, doc: NamedMaster, bDeleted: boolean): void {
  if (bDeleted) delete categoryList[id]
  else categoryList[id] = { ...counterOf(id), name, doc }
}

const soldTypes = ['Normal', 'Liquor', 'Prepared']
const boughtTypes = ['Normal', 'Liquor', 'Ingredient']

/** Counts an item in or out. */
export function countItem({ categoryId, ItemType }: CountedItem, step: 1 | -1): void {
  if (step < 0 && !toRaw(categoryList)[categoryId]) return
  const counter = counterOf(categoryId)
  counter.itemCount += step
  if (soldTypes.includes(ItemType)) counter.salesItemCount += step
  if (boughtTypes.includes(ItemType)) counter.purchaseItemCount += step
  if (counter.itemCount || counter.doc) categoryList[categoryId] = counter
  else delete categoryList[categoryId]
}
