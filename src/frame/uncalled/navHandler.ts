import { rootState } from '@/state/rootState'
import { go, type StateParams } from '../navigation/navigation'
import type { StateName } from '../navigation/navigationStates'

declare module '@/state/rootState' {
  interface RootState {
    /** A step back exists on the stack of `navHandler`. */
    enableBack?: boolean
  }
}

interface NavOptions extends StateParams {
  /** False changes the stack without opening a screen. */
  changeState?: boolean
}

/** The first is the root, from which back leads nowhere; the last is the current screen. */
let navStack: StateName[] = []
let checkPoint: StateName | undefined

function open(state: StateName | undefined, options: NavOptions = {}): void {
  if (state && options.changeState !== false) void go(state, options)
}

function clearDownToRoot(): void {
  navStack = navStack.slice(0, 1)
  checkPoint = undefined
  rootState.enableBack = false
}

/**
 * Screens that move forward and back among themselves, independently of how else they are
 * opened.
 */
export const navHandler = {
  setRoot(state: StateName): void {
    navStack = [state]
    rootState.enableBack = false
  },
  setRootAndGo(state: StateName): void {
    navHandler.setRoot(state)
    open(state)
  },

  push(state: StateName, options?: NavOptions): void {
    navStack.push(state)
    rootState.enableBack = true
    open(state, options)
  },
  pop(options?: NavOptions): void {
    const canGoBack = navStack.length > 1
    if (canGoBack) navStack.pop()
    if (navStack.length < 2) rootState.enableBack = false
    if (canGoBack) open(navStack.at(-1), options)
  },
  goForward: (state: StateName, options?: NavOptions): void => navHandler.push(state, options),
  goBack: (options?: NavOptions): void => navHandler.pop(options),

  popAndPush(state: StateName, options?: NavOptions): void {
    navHandler.pop({ changeState: false })
    navHandler.push(state, options)
  },
  /** With `exclude` the state popped to stays on the stack. */
  popTillAndPush(popTo: StateName, state: StateName, options: NavOptions & { exclude?: boolean }): void {
    if (navStack.includes(popTo)) navStack.length = navStack.lastIndexOf(popTo)
    if (options.exclude) navStack.push(popTo)
    navHandler.push(state, options)
  },
  popAllAndPush(state: StateName, options?: NavOptions): void {
    clearDownToRoot()
    navHandler.push(state, options)
  },
  goToRoot(): void {
    clearDownToRoot()
    open(navStack[0])
  },
  goBackTo(state: StateName): void {
    if (navStack.includes(state)) navStack.length = navStack.indexOf(state) + 1
    open(navStack.at(-1))
  },

  getCurrentState: () => navStack.at(-1),
  getPreviousState: () => navStack.at(-2),

  setCheckPoint(state?: StateName): void {
    checkPoint = state
  },
  getCheckPoint: () => checkPoint,
  goBackToCheckPoint(): void {
    if (checkPoint) navHandler.goBackTo(checkPoint)
    else console.error('no checkpoint set yet')
  },
}
