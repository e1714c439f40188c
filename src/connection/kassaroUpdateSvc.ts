/*
 * Tells users about newer versions of the shop server and the terminal server. Both are described
 * as a Source and take the same path: a notice pushed over the socket, or a check after login that
 * finds an update, ends in announce, which records it and asks whoever may install it. A source is
 * checked after login only once its socket is being followed, so the connection has to come first.
 */
import type { Socket } from 'socket.io-client'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { isAllowed } from '@/documents/entitlements'
import { request } from '@/api/http'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { go } from '@/frame/navigation/navigation'
import { mayOpen } from '@/frame/navigation/screenRights'
import { showPopup } from '@/frame/dialogs/popups'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { kassaroSocktServr } from './kassaroSocktServr'

interface UpdateInfo {
  available: boolean
  /** Names the source. */
  myself: string
  /**
   * Stored in APPCONFIG under the source's versionField, so the terminal server's reply ends up as
   * terminalVersion.
   */
  currentServerVersion: string
}

declare module '@/state/rootState' {
  interface RootState {
    /**
     * Set by pushed notices, by checks that find an update, and once more when a restart is due.
     */
    isUpdateAvailable: boolean
    /** An update check found one, in difference to a pushed notice. */
    updateAvailable: boolean
    /**
     * By the sender's myself; a later notice from the same sender replaces the earlier one.
     */
    kassaroUpdateInfo: Record<string, UpdateInfo>
  }
}

/** A server that announces updates over its push channel and tells its version after each login. */
interface Source {
  versionField: 'currentServerVersion' | 'terminalVersion'
  /**
   * Worked out anew for each check, because the address can change with the shop.
   */
  checkUrl: () => string | undefined
  question: string
  /**
   * Asked at each notice, since the rights change with the login.
   */
  mayInstall: () => boolean
  install: () => unknown
  /**
   * The connection followed last; while it is unset, a login triggers no check of this source.
   */
  socket?: Socket
}

const maySeeUpdates = () => isAllowed(rootState.userEntitlements, 'applicationSettings', 'installUpdate')

const shopServer: Source = {
  versionField: 'currentServerVersion',
  checkUrl: () => configDataSvc.from('kassaroUpdate/isUpdateAvailable'),
  question: 'Kassaro Server Update Available!!, Do you want to Install it Now?',
  // Installing means opening the store settings, so the right to that screen is needed as well.
  mayInstall: () => maySeeUpdates() && mayOpen('app.storeConfig', rootState.userEntitlements, false),
  install: () => go('app.storeConfig'),
}

const terminalUpdate = (call: string) => `${APPCONFIG.terminalServer}/terminalKassaroUpdate/${call}`

const terminalServer: Source = {
  versionField: 'terminalVersion',
  checkUrl: () => terminalUpdate('isUpdateAvailable'),
  question: 'Kassaro DAPP Update Available!!, Do you want to Install it Now?',
  mayInstall: maySeeUpdates,
  // A failed request is dropped without a message; progress is shown by the events bound in
  // follow.
  install: () => request({ method: 'GET', url: terminalUpdate('installUpdate') }).catch(() => undefined),
}

async function announce({ question, mayInstall, install }: Source, info: UpdateInfo): Promise<void> {
  // Recorded before the rights are looked at, so the state is right even for users who are not
  // asked.
  rootState.kassaroUpdateInfo[info.myself] = info
  rootState.isUpdateAvailable = true
  if (!mayInstall()) return
  if (await showPopup({ title: 'Message', text: question })) await install()
}

async function check(source: Source): Promise<void> {
  // If the request fails, version and flags stay as they were.
  const reply = await request<UpdateInfo>({ method: 'GET', url: source.checkUrl() }).catch(() => undefined)
  if (!reply) return
  // Comes before the next check, as the version is wanted even when no update is available.
  APPCONFIG[source.versionField] = reply.data.currentServerVersion
  if (!reply.data.available) return
  rootState.updateAvailable = true
  await announce(source, reply.data)
}

async function askForRestart(): Promise<void> {
  // The notice from updateStarted stays up until it is taken away here, before the popup needs an
  // answer.
  loadingOverlay.hideNotice()
  rootState.isUpdateAvailable = true
  const text = 'Update is Succesful Please Retsart The Application !!!'
  await showPopup({ title: 'Message', text })
  // Reached once the popup is closed, whatever the answer was.
  if (configDataSvc.isAppRunOnNW()) globalThis.desktopShell?.quit()
}

/** Every shop that is chosen brings a connection of its own; a reconnect keeps the one it was. */
function follow(source: Source, socket: Socket | undefined): void {
  // A reconnect raises the same event with the same socket; binding again would show each question
  // twice.
  if (!socket || socket === source.socket) return
  source.socket = socket
    .on('updateAvailable', (info: UpdateInfo) => void announce(source, info))
    .on('updateStarted', () => loadingOverlay.showNotice('Update Started...'))
    .on('prepare2Restart', () => void askForRestart())
}

/** Notices of newer versions. */
export function startKassaroUpdateSvc(): void {
  // Set before the cloud build returns, so that there too the fields have values and not
  // undefined.
  Object.assign(rootState, { isUpdateAvailable: false, updateAvailable: false, kassaroUpdateInfo: {} })
  if (APPCONFIG.appName === 'cloud') return

  listen('kassaroSocktServr_Connctd', () => {
    // Read when the event comes, because each newly chosen server replaces the socket.
    follow(shopServer, kassaroSocktServr.socketServer)
  })
  listen('terminalKassaroSocktServr_Connctd', () => {
    // The answer is fetched before the terminal socket is created, so it is known by the time this
    // event arrives.
    if (kassaroSocktServr.isTerminalUpdateEnabled())
      follow(terminalServer, kassaroSocktServr.terminalSocketServer)
  })
  listen('employeeLogginSuccess', () => {
    // Not awaited: the two checks run side by side, and a slow server does not delay the other.
    for (const source of [shopServer, terminalServer]) if (source.socket) void check(source)
  })
}
