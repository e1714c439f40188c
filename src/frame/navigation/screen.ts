import {
  defineComponent,
  getCurrentInstance,
  h,
  inject,
  onErrorCaptured,
  provide,
  ref,
  type Component,
  type InjectionKey,
} from 'vue'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'

/** The component that shows a screen or a dialog, loaded when it first opens. */
export type Template = () => Promise<{ default: Component }>

/** Fills the view model of one screen; runs anew on every entry, inside the screen's own effect scope. */
export type Controller = (scope: never) => RootState

const scopeKey: InjectionKey<RootState> = Symbol('scope')

/** The view model of the screen or dialog that a template is shown on. */
export const useScope = <S extends RootState>(): S => inject(scopeKey, rootState) as S

export const provideScope = (scope: RootState): void => provide(scopeKey, scope)

/** Builds for shops name a cause by its number. */
const isDrawing = (cause: string): boolean => /^(setup|render) function$|#runtime-[01]$/.test(cause)

/**
 * A screen: a new scope under the frame's, filled by its controller and bound by its template. Where either throws,
 * `broken` is shown instead of a blank window; a part of the page that fails only leaves its own place empty.
 */
export const defineScreen = (template: Component, controller: Controller, broken: Component) =>
  defineComponent({
    setup() {
      const isBroken = ref(false)
      const screen = getCurrentInstance()!.proxy
      try {
        provideScope(controller(createScope(useScope()) as never))
      } catch (error) {
        loggerSvc.error(error)
        isBroken.value = true
      }
      onErrorCaptured((_error, part, cause) => {
        // The content of a screen is drawn by its template or by the page in it.
        const isWhole = part?.$parent === screen || part?.$parent?.$parent === screen
        if (isWhole && isDrawing(cause)) isBroken.value = true
      })
      return () => (isBroken.value ? h(broken, { isBroken: true }) : h(template))
    },
  })
