import { rootState } from '@/state/rootState'

/** Sends a request that shows no loading overlay; requests that start while it runs show theirs. */
export function inBackground<T>(send: () => Promise<T>): Promise<T> {
  const before = rootState.disableRestApiLoading
  rootState.disableRestApiLoading = true
  try {
    return send()
  } finally {
    rootState.disableRestApiLoading = before
  }
}
