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

/** Counted since the screens last heard of it: at each start items come by the thousand. */
const counted = new Map<number, CategoryCounter>()

/** Read without being followed. */
const counterOf = (id: number): CategoryCounter | undefined => counted.get(id) ?? toRaw(categoryList)[id]

function tellCounts(): void {
  for (const [id, counter] of counted) {
    if (counter.itemCount || counter.doc) categoryList[id] = counter
    else delete categoryList[id]
  }
  counted.clear()
}

/** A deleted category takes its counts along, even while items still name it. */
export function updateCategoryName(id: number, name: string, doc: NamedMaster, bDeleted: boolean): void {
  const counter = counterOf(id)
  counted.delete(id)
  if (bDeleted) delete categoryList[id]
  else categoryList[id] = { ...noItems, ...counter, name, doc }
}

const soldTypes = ['Normal', 'Liquor', 'Prepared']
const boughtTypes = ['Normal', 'Liquor', 'Ingredient']

/** Counts an item in or out. */
export function countItem({ categoryId, ItemType }: CountedItem, step: 1 | -1): void {
  const known = counterOf(categoryId)
  if (step < 0 && !known) return
  let counter = counted.get(categoryId)
  if (!counter) {
    if (!counted.size) queueMicrotask(tellCounts)
    counted.set(categoryId, (counter = { ...noItems, ...known }))
  }
  counter.itemCount += step
  if (soldTypes.includes(ItemType)) counter.salesItemCount += step
  if (boughtTypes.includes(ItemType)) counter.purchaseItemCount += step
}
