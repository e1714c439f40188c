import { shallowRef } from 'vue'

/** After the last key press. Whoever scrolls earlier sees them at once. */
const pause = 300

/**
 * While somebody types, entries of a list that are out of sight wait with their changes: an element does so with
 * `v-memo="[stamp(index)]"`.
 */
export function createDrawingTurns(drawn: () => void) {
  const urgent = shallowRef<{ from: number; to: number }>()
  const stamps: object[] = []
  let waiting: ReturnType<typeof setTimeout> | undefined

  function drawAll(): void {
    urgent.value = undefined
  }

  function drawRestLater(): void {
    clearTimeout(waiting)
    waiting = setTimeout(() => {
      drawAll()
      drawn()
    }, pause)
  }

  return {
    isWaiting: () => !!urgent.value,
    drawAll,
    drawRestLater,
    drawFirst(from: number, to: number): void {
      urgent.value = { from, to }
      drawRestLater()
    },
    stop: () => clearTimeout(waiting),
    /** Stays the same as long as the entry waits. */
    stamp(index: number): object {
      const { from, to } = urgent.value ?? { from: 0, to: Infinity }
      const isWaiting = index < from || index >= to
      return (isWaiting && stamps[index]) || (stamps[index] = {})
    },
  }
}
