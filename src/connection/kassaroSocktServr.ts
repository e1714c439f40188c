import { io, type Socket } from 'socket.io-client'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { endWaiting, endWaitingSoon, request, type HttpReply } from '@/api/http'
import { inBackground } from '@/api/inBackground'
import { loginServerApis, whyLoginAgain } from '@/api/loginServerApis'
import { hasNewerBuild } from './newerBuild'
import { showLogin, showLoginAgain } from '@/frame/navigation/navigation'

declare module '@/state/events' {
  interface AppEvents {
    /** True when the server was away. */
    kassaroSocktServr_Connctd: boolean
    /** The server was away, and the login has outlived it. */
    backInTouch: void
    terminalKassaroSocktServr_Connctd: void
  }
}

let isSelfUpdateEnabled = false

/** The push channels. Both only deliver events; whoever reads them binds its listeners at each new connection. */
export const kassaroSocktServr = {
  socketServer: undefined as Socket | undefined,
  terminalSocketServer: undefined as Socket | undefined,

  isTerminalUpdateEnabled: () => isSelfUpdateEnabled,

  async connect2TerminalSocketServer(): Promise<void> {
    if (APPCONFIG.appName === 'cloud' || !configDataSvc.isTerminalKassaro()) return
    if (kassaroSocktServr.terminalSocketServer) return
    try {
      const { data } = await request<{ bSelfUpdate: boolean }>({
        method: 'GET',
        url: `${APPCONFIG.terminalServer}/kassaroUpdate/isSelfUpdateEnabled`,
      })
      isSelfUpdateEnabled = data.bSelfUpdate
      kassaroSocktServr.terminalSocketServer ??= io(APPCONFIG.terminalServer!).on('connect', () =>
        raise('terminalKassaroSocktServr_Connctd'),
      )
    } catch {
      // The terminal server is asked again when its server list has arrived.
    }
  },
}

/** The question may meet a connection that died meanwhile. */
const patienceWithAnswer = 10_000

/** A second without Wi-Fi ends no login; a restart of the server does. */
async function isStillLoggedIn(): Promise<boolean> {
  const url = configDataSvc.from('EmployeesRestApiCntrlr/getEmployeeIdRestApi')
  try {
    await inBackground(() => request({ method: 'GET', url, timeout: patienceWithAnswer }))
    return true
  } catch (failure) {
    // Gone again: the next connection asks anew.
    return !!url && (failure as HttpReply).status === 0
  }
}

function connect(serverUrl: string): void {
  // A forgotten connection would send the user to the login screen whenever the old server comes back.
  kassaroSocktServr.socketServer?.disconnect()
  rootState.whyLoginAgain = undefined
  const socket = io(serverUrl, { forceNew: true })
  kassaroSocktServr.socketServer = socket
  let isReconnect = false
  socket.on('connect', async () => {
    const wasAway = isReconnect
    isReconnect = true
    rootState.isKassaroServerAvailable = true
    if (wasAway) endWaitingSoon()
    raise('kassaroSocktServr_Connctd', wasAway)
    const { isLoggedIn, userEntitlements } = rootState
    // The first connect can come after a quick login to this very server.
    if (isLoggedIn && !wasAway) return
    if (isLoggedIn && (await isStillLoggedIn())) return raise('backInTouch')
    if (kassaroSocktServr.socketServer !== socket || userEntitlements !== rootState.userEntitlements) return
    await loginServerApis.enterAgain(whyLoginAgain.lost)
    if (!isLoggedIn) await (wasAway ? showLoginAgain : showLogin)()
    // Somebody may have logged in meanwhile.
    if (wasAway && (await hasNewerBuild(serverUrl)) && !rootState.isLoggedIn) location.reload()
  })
  socket.on('disconnect', (reason) => {
    if (reason === 'io client disconnect') return
    rootState.isKassaroServerAvailable = false
    if (reason === 'ping timeout') endWaiting()
    // A server that closes properly says goodbye, after which the client would not try again by itself.
    if (reason === 'io server disconnect') socket.connect()
  })
  socket.on('connect_error', ({ message }) => message === 'timeout' && endWaiting())
}

export function startKassaroSocktServr(): void {
  listen('kassaroServerInitDone', ({ kassaroServerUrl }) => {
    if (APPCONFIG.appName === 'cloud') return
    connect(kassaroServerUrl!)
    void kassaroSocktServr.connect2TerminalSocketServer()
  })
  // The server of another shop must not call the user away from the one that is viewed.
  listen('offSitePouchSvcInitDone', () => {
    kassaroSocktServr.socketServer?.disconnect()
    rootState.isKassaroServerAvailable = false
  })
}
