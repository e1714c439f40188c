import { rootState } from './rootState'

/** Taken before some waiting begins: tells afterwards whether the same login lasts. Each one brings its own rights. */
export function sameLogin(): () => boolean {
  const { userEntitlements } = rootState
  return () => !!rootState.isLoggedIn && userEntitlements === rootState.userEntitlements
}
