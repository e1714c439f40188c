import { createRouter, createWebHashHistory, START_LOCATION, type RouteRecordRaw } from 'vue-router'
import { ref, type Component } from 'vue'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { hasSeveralKinds, isDemoApp } from '@/platform/build'
import { navigationStates, type StateName } from './navigationStates'
import { giveUpForms, mayLose, wouldLoseForm } from '../dialogs/askBeforeLoss'
import { loadingOverlay } from '../dialogs/loadingOverlay'
import { showPassingNotice } from '../dialogs/passingNotice'
import { openPopups } from '../dialogs/popups'
import { defineScreen, type Controller, type Template } from './screen'
import { mayOpen } from './screenRights'

declare module '@/state/rootState' {
  interface RootState {
    previousState?: StateName
    currentState?: StateName
    isLoggedIn?: boolean
    isSideMenuOpen?: boolean
    /** The header back action and that of the device; a screen with a way back of its own replaces it when it is created. */
    goBack: (byDevice?: boolean) => unknown
    /** Set by a screen whose work ends with it: tells whether something would be lost on the way to the next one. */
    wouldLose?: (next: StateName) => boolean
  }
}

/** Values for the screen that opens, outside its address. */
export interface StateParams {
  /** The screen that opened it, to which it returns. */
  from?: StateName
}

/** A screen's template, and the controller that fills its view model. */
export type ScreenFiles = readonly [template: Template, controller: () => Promise<Controller>]

let files: Partial<Record<StateName, ScreenFiles>> = {}
let frame: ScreenFiles
let notAvailable: Template

/** Screens stand above this folder: whoever starts the app brings them, the frame around them, and what replaces a broken one. */
export function bringScreens(screens: typeof files, around: ScreenFiles, instead: Template): void {
  files = screens
  frame = around
  notAvailable = instead
}

async function loadScreen([template, controller]: ScreenFiles): Promise<Component> {
  const [shown, fill, instead] = await Promise.all([template(), controller(), notAvailable()])
  return defineScreen(shown.default, fill, instead.default)
}

export const screenOfState = async (state: StateName): Promise<Component> =>
  files[state] ? loadScreen(files[state]) : (await notAvailable()).default

const addressOf = (state: string) => (state === 'app.takeAway' ? 'TakeAway' : state.slice('app.'.length))

const startOfCloud: StateName = hasSeveralKinds() ? 'app.chooseapptype' : 'app.login'
const fallbackState: StateName = APPCONFIG.appRunLocation === 'cloud' ? startOfCloud : 'app.servers'

const screens = (Object.keys(navigationStates) as StateName[]).map((name): RouteRecordRaw => ({
  name,
  path: addressOf(name),
  component: () => screenOfState(name),
}))

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [
    {
      path: '/app',
      redirect: { name: fallbackState },
      component: () => loadScreen(frame),
      children: screens,
    },
    { path: '/:unknown(.*)*', redirect: () => ({ name: fallbackState, params: {} }) },
  ],
})

const open: StateName[] = ['app.login', 'app.servers', 'app.chooseapptype']
const tillOfDemo: StateName[] = ['app.sales', 'app.abstractSales', 'app.takeAway', 'app.cart']
const needsNoLogin = (state: StateName) => open.includes(state) || (isDemoApp() && tillOfDemo.includes(state))

/** What `go` opens, and with what; everything else comes from an address or the browser's buttons. */
const askedFor = new Map<unknown, StateParams>()

let paramsOfEntry: StateParams = {}

export const stateParams = (): StateParams => paramsOfEntry

/** Set while a screen is being left for another one. */
let destination: unknown

const placeInHistory = (): number => (history.state as { position?: number } | null)?.position ?? 0
/** Of the screen that is shown. */
let place = 0

/** The one place that keeps a logged-out user, a typed address or the back button from a screen. */
router.beforeEach((to, from) => {
  const state = to.name as StateName
  destination = to
  // Screens are asked for through `go`, which closes the menu: this is the browser's own back button.
  if (rootState.isSideMenuOpen) {
    rootState.isSideMenuOpen = false
    return false
  }
  // After a reload the address still names a screen, but a shop has to be chosen and entered first.
  if (from === START_LOCATION && state !== fallbackState) return { name: fallbackState }
  if (rootState.isLoggedIn) {
    const next = state === 'app.login' ? 'app.permitted_modules' : state
    const isAskedFor = askedFor.has(next)
    if (!mayOpen(next, rootState.userEntitlements, !isAskedFor)) {
      showPassingNotice('You are not allowed to open this screen')
      return false
    }
    // Led on only after the question: from a redirection the browser does not go back to where it was.
    if (!rootState.wouldLose?.(next) && (isAskedFor || !wouldLoseForm()))
      return next === state || { name: next }
    void askFirst(next, askedFor.get(next), placeInHistory() - place)
    return false
  }
  return needsNoLogin(state) || { name: 'app.login' }
})

/** Screen and address stay meanwhile. Whoever came with the browser's buttons, some `steps` far, goes on with them. */
async function askFirst(state: StateName, params: StateParams | undefined, steps: number): Promise<void> {
  const isHere = stillHere()
  if (!(await mayLoseWork()) || !isHere()) return
  rootState.wouldLose = undefined
  giveUpForms()
  if (steps) router.go(steps)
  else await go(state, params)
}

/** The browser's button can be pressed again below the question. */
const mayLoseWork = async (): Promise<boolean> => !openPopups.length && mayLose(true)

/** For whoever does something else before the next screen opens: people are asked first whether their work may be lost. */
export const mayLeaveFor = async (next: StateName): Promise<boolean> =>
  !rootState.wouldLose?.(next) || mayLoseWork()

/** Changes with every entry, so that no screen outlives the next one, even of the same state. */
export const entryNumber = ref(0)

router.afterEach((to, from, failure) => {
  const params = askedFor.get(to.name)
  askedFor.delete(to.name)
  if (destination === to) destination = undefined
  if (failure) return
  place = placeInHistory()
  paramsOfEntry = params ?? {}
  entryNumber.value += 1
  // Nobody waits for it any more.
  loadingOverlay.opening = undefined
  rootState.goBack = () => go('app.permitted_modules')
  rootState.wouldLose = undefined
  rootState.previousState = from.name as StateName | undefined
  rootState.currentState = to.name as StateName
})

let lastWay: Promise<unknown> = Promise.resolve()

/** Once the screen that was asked for last is there. */
export const arrived = (): Promise<unknown> => lastWay.catch(() => {})

/** Opens a screen anew, also the one that is shown. Of several requests in one step the last one counts. */
export async function go(state: StateName, params: StateParams = {}): Promise<void> {
  if (!router.hasRoute(state)) throw new Error(`No screen is named ${state}`)
  askedFor.set(state, params)
  rootState.isSideMenuOpen = false
  const way = router.push({ name: state, force: true })
  lastWay = way
  await way
}

/** Taken before some waiting begins: tells afterwards whether the screen that is shown now still is. */
export function stillHere(): () => boolean {
  const entry = entryNumber.value
  return () => entry === entryNumber.value && !destination
}

/**
 * What a screen waits for ends with it. Taken before the waiting begins, by a controller or by what a button calls: it
 * leads on from the screen that is shown now, without a question, and nowhere once that was left.
 */
export function goFromHere(): typeof go {
  const isHere = stillHere()
  return async (state, params) => {
    if (!isHere()) return
    rootState.wouldLose = undefined
    await go(state, params)
  }
}

const show = (state: StateName) => async (): Promise<void> => {
  if (rootState.currentState !== state) await go(state)
}

/** Connecting and searching ask for these two again and again; opening them anew would lose what was typed. */
export const showLogin = show('app.login')
export const showServers = show('app.servers')

/** A shop that is back after a while calls nobody away from here. */
export const isChoosingShop = (): boolean => rootState.currentState === 'app.servers'

export async function showLoginAgain(): Promise<void> {
  if (!isChoosingShop()) await showLogin()
}
