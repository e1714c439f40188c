/*
 * Keeps a live, sorted list of open orders by following one view of the main database, and empties
 * it when the documents are to be forgotten.
 */
import { computed } from 'vue'
import type { feedViews } from '@/sharedRules/feedViews'
import { applyChange, createLiveCollection, documentOf, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { OpenOrder } from '@/documents/openOrder'

/** The orders of one kind that wait for their bill, at every counter the same. */
export function liveOrders(view: keyof (typeof feedViews)['maindb']) {
  const orders = createLiveCollection<OpenOrder>()
  // Sorts a copy, so the collection keeps its own order. Equal names compare as 0 and stay as they
  // were.
  const inOrder = computed(() =>
    orders.collection.toSorted((a, b) => Number(a.name > b.name) - Number(a.name < b.name)),
  )
  return {
    /** The oldest first. */
    all: () => inOrder.value,
    byId: (id: string) => documentOf(orders, id),
    follow: () =>
      pouchChangesEventHelper.listenToPouchDbChangesEvents<OpenOrder>({
        dbSufix: 'maindb',
        view,
        handlePouchChangesEvent: (change) => applyChange(change, orders),
        forgetDocuments: () => emptyCollection(orders),
      }),
  }
}
