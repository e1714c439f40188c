import { computed } from 'vue'
import { rootState } from '@/state/rootState'

/** How much of the first copy of the shop's databases is here: the till works, but its lists are not complete yet. */
export const copyProgress = computed(() => {
  const copies = Object.values(rootState.databaseProgress ?? {})
  const done = copies.reduce((sum, copy) => sum + copy.done, 0)
  return copies.length ? done / copies.reduce((sum, copy) => sum + copy.total, 0) : undefined
})

/** Until the items and people of the shop are here, nobody can say that one is missing. */
export const isShopArriving = (): boolean => !!rootState.databaseProgress?.maindb
