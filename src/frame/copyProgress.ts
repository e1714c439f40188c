import { computed } from 'vue'
import { rootState } from '@/state/rootState'

/**
 * How much of the first copy of the shop's databases is here: the till works, but its lists are not complete yet. The
 * one that is least complete tells when.
 */
export const copyProgress = computed(() => {
  const copies = Object.values(rootState.databaseProgress ?? {})
  return copies.length ? Math.min(...copies.map(({ done, total }) => done / total)) : undefined
})

/** What an empty list says. One that is still loading must not look as if there were nothing. */
export const emptyText = (text: string): string =>
  copyProgress.value === undefined ? text : "Loading the shop's data"

/** Until the items and people of the shop are here, nobody can say that one is missing. */
export const isShopArriving = (): boolean => !!rootState.databaseProgress?.maindb
