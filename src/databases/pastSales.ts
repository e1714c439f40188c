import { rootState } from '@/state/rootState'

declare module '@/state/rootState' {
  interface RootState {
    /** On a new device past sales and purchases arrive last, the newest first, while it is in use already. */
    areSalesArriving: boolean
  }
}

/** For credit and reports: empty once their figures are complete. */
export const incompleteText = (): string =>
  rootState.areSalesArriving ? 'Not all past sales are on this device yet: the figures are not complete' : ''
