import { io, type Socket } from 'socket.io-client'
import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { request } from '@/api/http'
import { showLogin } from '@/frame/navigation'

declare module '@/state/rootState' {
  interface RootState {
    /** The connection broke off while an employee was logged in; told until the next login. */
    wasConnectionLost?: boolean
  }
}

declare module '@/state/events' {
  interface AppEvents {
    /** True when the server was away. */
    kassaroSocktServr_Connctd: boolean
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

function connect(serverUrl: string): void {
  // A forgotten connection would send the user to the login screen whenever the old server comes back.
  kassaroSocktServr.socketServer?.disconnect()
  rootState.wasConnectionLost = false
  const socket = io(serverUrl, { forceNew: true })
  kassaroSocktServr.socketServer = socket
  let isReconnect = false
  socket.on('connect', () => {
    rootState.isKassaroServerAvailable = true
    raise('kassaroSocktServr_Connctd', isReconnect)
    // The first connect can come after a quick login to this very server.
    if (isReconnect) {
      rootState.wasConnectionLost ||= rootState.isLoggedIn
      rootState.isLoggedIn = false
    }
    if (!rootState.isLoggedIn) void showLogin()
    isReconnect = true
  })
  socket.on('disconnect', (reason) => {
    if (reason === 'io client disconnect') return
    rootState.isKassaroServerAvailable = false
    // A server that closes properly says goodbye, after which the client would not try again by itself.
    if (reason === 'io server disconnect') socket.connect()
  })
}

export function startKassaroSocktServr(): void {
  listen('kassaroServerInitDone', ({ kassaroServerUrl }) => {
    if (APPCONFIG.appName === 'cloud') return
    connect(kassaroServerUrl!)
    void kassaroSocktServr.connect2TerminalSocketServer()
  })
  listen('employeeLogginSuccess', () => {
    rootState.wasConnectionLost = false
  })
  // The server of another shop must not call the user away from the one that is viewed.
  listen('offSitePouchSvcInitDone', () => {
    kassaroSocktServr.socketServer?.disconnect()
    rootState.isKassaroServerAvailable = false
  })
}
