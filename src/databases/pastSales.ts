import { watch } from 'vue'
import { isShopArriving } from '@/frame/copyProgress'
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

const whole = 2

/** How far a new device has got: without its lists, without all past sales, or whole. */
export function copyStage(): number {
  if (isShopArriving()) return 0
  return rootState.areSalesArriving ? 1 : whole
}

/** For a controller that shows figures: renews those that were worked out at an earlier stage. */
export function renewWithCopy(stageOfFigures: () => number | undefined, renew: () => void): void {
  const dueStage = () => ((stageOfFigures() ?? whole) < copyStage() ? copyStage() : undefined)
  watch(dueStage, (stage) => stage && renew(), { immediate: true })
}
