import { rootState } from './rootState'

/** Taken before some waiting begins: tells afterwards whether the same login lasts. Each one brings its own rights. */
export function sameLogin(): () => boolean {
  const { userEntitlements, isLoggedIn } = rootState
  return () => userEntitlements === rootState.userEntitlements && isLoggedIn === rootState.isLoggedIn
}
