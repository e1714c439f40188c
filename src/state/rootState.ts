import { reactive } from 'vue'

/**
 * The values that every screen reads by name. Each folder declares the ones it owns beside its own code:
 *
 *   declare module './rootState' { interface RootState { isLoggedIn?: boolean } }
 */
export interface RootState {}

export const rootState = reactive({}) as RootState
