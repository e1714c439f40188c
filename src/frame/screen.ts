import { defineComponent, h, inject, provide, type Component, type InjectionKey } from 'vue'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'

/** Fills the view model of one screen; runs anew on every entry, inside the screen's own effect scope. */
export type Controller = (scope: never) => RootState

const scopeKey: InjectionKey<RootState> = Symbol('scope')

/** The view model of the screen or dialog that a template is shown on. */
export const useScope = <S extends RootState>(): S => inject(scopeKey, rootState) as S

export const provideScope = (scope: RootState): void => provide(scopeKey, scope)

/** A screen: a new scope under the frame's, filled by its controller and bound by its template. */
export const defineScreen = (template: Component, controller: Controller) =>
  defineComponent({
    setup() {
      provideScope(controller(createScope(useScope()) as never))
      return () => h(template)
    },
  })
