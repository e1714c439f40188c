import { onScopeDispose } from 'vue'
import type { RootState } from '@/state/rootState'
import { sameLogin } from '@/state/sameLogin'
import type { Template } from '../navigation/screen'
import { createModal, type Modal } from './modals'

/**
 * A dialog that tells what was done, such as a receipt: it opens wherever people have gone while the answer was on its
 * way, and stays until they close it or their login ends. It shows the record that it is opened with, not what its screen
 * shows by then.
 */
export function lastingDialog(template: Template) {
  const isSameLogin = sameLogin()
  let modal: Modal | undefined
  /** What is shown, or will be as soon as its template is there. */
  let wanted: RootState | undefined
  return {
    async open(shown: RootState): Promise<void> {
      wanted = shown
      const made = await createModal(template, shown, true)
      if (wanted !== shown || !isSameLogin()) return made.remove()
      modal?.remove()
      modal = made
      made.show()
    },
    close(): void {
      wanted = undefined
      modal?.remove()
    },
  }
}

/**
 * What is finished makes room with the screen on which that was done, or as soon as the answer comes, when that was left
 * before. A screen that is still there goes on by itself.
 */
export function makingRoom(makeRoom: () => unknown = () => {}) {
  let isLeft = false
  let isFinished = false
  const settle = () => {
    if (isLeft && isFinished) makeRoom()
  }
  onScopeDispose(() => {
    isLeft = true
    settle()
  })
  return {
    finish(): void {
      isFinished = true
      settle()
    },
    /** True for a screen that is still there. */
    goesOn(): boolean {
      isFinished = false
      return !isLeft
    },
  }
}
