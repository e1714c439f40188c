import { markRaw, reactive, type Component } from 'vue'
import type { RootState } from '@/state/rootState'
import { entryNumber } from '../navigation/navigation'
import type { Template } from '../navigation/screen'

/** A template shown above the screen, on the screen's own scope: what is typed there is the screen's. */
export interface Modal {
  readonly id: number
  readonly template: Component
  readonly scope: RootState
  /** It outlives its screen, but not the login. */
  readonly isLasting: boolean
  shown: boolean
  /** Grows with every dialog that opens. */
  opening: number
  isShown: () => boolean
  show: () => void
  hide: () => void
  remove: () => void
}

export const modals: Modal[] = reactive([])

let made = 0
let opened = 0

/** The dialog that was opened last stands on top. */
export const topModal = (): Modal | undefined =>
  modals.filter(({ shown }) => shown).sort((a, b) => b.opening - a.opening)[0]

/** Changes when a form is opened anew, be it a screen or a dialog; popups above it don't count. */
export const formInFront = (): string => `${entryNumber.value}/${topModal()?.opening ?? 0}`

/**
 * Taken before a request: tells afterwards whether the form that asked still is in front. Its answer closes or empties no
 * other one, which may be the next record's, with what was typed there.
 */
export function stillInFront(): () => boolean {
  const form = formInFront()
  return () => form === formInFront()
}

/** Made hidden: the caller shows it, and removes it when its screen is left. */
export async function createModal(template: Template, scope: RootState, isLasting = false): Promise<Modal> {
  const modal: Modal = reactive({
    id: ++made,
    template: markRaw((await template()).default),
    scope,
    isLasting,
    shown: false,
    opening: 0,
    isShown: () => modal.shown,
    show: () => {
      // The screen may have been left while its dialog was being prepared.
      if (!modals.includes(modal)) return
      // It keeps its place in the list: a browser no longer shows an open dialog that is moved in the page.
      modal.shown = true
      modal.opening = ++opened
    },
    hide: () => {
      modal.shown = false
    },
    remove: () => {
      modal.hide()
      if (modals.includes(modal)) modals.splice(modals.indexOf(modal), 1)
    },
  })
  modals.push(modal)
  return modal
}

export const removeModal = (modal?: Modal): void => modal?.remove()
