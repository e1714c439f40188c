import { reactive } from 'vue'

/**
 * A view model that inherits from its parent: reads fall through to the parent and stay tracked, writes stay here.
 * Screens inherit from `rootState`.
 */
export const createScope = <P extends object>(parent: P): P => reactive(Object.create(parent)) as P

/**
 * Puts members on a scope, getters kept live. The member installed last wins, so members call each other
 * through the scope and never through a captured function.
 */
export function install<S extends object, M extends object>(scope: S, members: M): S & M {
  return Object.defineProperties(scope, Object.getOwnPropertyDescriptors(members)) as S & M
}

/** What one file brings to a large screen. It sees the whole screen, and its members have to fit the screen's type. */
export type Installer<Screen> = (screen: Screen) => Partial<Screen>

export function installAll<Screen extends object>(scope: object, installers: Installer<Screen>[]): Screen {
  const screen = scope as Screen
  for (const installer of installers) install(screen, installer(screen))
  return screen
}
