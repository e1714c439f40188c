import { listen, raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { request } from '@/api/http'
import { showServers } from '@/frame/navigation/navigation'
import { kassaroSocktServr } from './kassaroSocktServr'

/** A shop server as the terminal server knows it. */
export interface TerminalServerEntry {
  txt: { serverip: string; apptype: string }
  port: number
  isLocalHost: boolean
  serverIp?: string
}

declare module '@/state/rootState' {
  interface RootState {
    kassaroServerList: TerminalServerEntry[]
  }
}

const betweenPolls = 2000
const betweenChecks = 5000

let kassaroServerList: TerminalServerEntry[] = []

async function getKassaroServersOnNetwork4TerminalDAPP(): Promise<void> {
  rootState.kassaroServerList = []
  try {
    const { data } = await request<{ serverList: TerminalServerEntry[] }>({
      method: 'GET',
      url: `${APPCONFIG.terminalServer}/terminalApp/getKassaroServers`,
      params: { bLocalServer: String(APPCONFIG.bLocalServer) },
    })
    kassaroServerList = data.serverList
    processServerList()
    void kassaroSocktServr.connect2TerminalSocketServer()
  } catch {
    setTimeout(() => void getKassaroServersOnNetwork4TerminalDAPP(), betweenPolls)
  }
}

/** The server's own client connects by itself, as long as exactly one shop runs on its machine. */
function autoSelectServer(): TerminalServerEntry | undefined {
  if (!configDataSvc.isOnHostKassaroClient()) return undefined
  const local = kassaroServerList.filter((entry) => entry.isLocalHost)
  return local.length === 1 ? local[0] : undefined
}

function processServerList(): void {
  const chosen = autoSelectServer()
  if (chosen) {
    const { txt, port } = chosen
    raise('onKassaroServerSelect', { serverIp: 'localhost', appName: txt.apptype, port })
  } else {
    const listed = kassaroServerList.map((entry) => ({ ...entry, serverIp: entry.txt.serverip }))
    rootState.kassaroServerList.splice(0, Infinity, ...listed)
    if (configDataSvc.isNonHostKassaroClient() && !rootState.isLoggedIn) void showServers()
  }
  if (rootState.kassaroServerList.length) rootState.isKassaroServerAvailable = true
}

let isListening = false

function listenToTerminalServerEvents(): void {
  if (isListening) return
  isListening = true
  if (!rootState.isKassaroServerAvailable) {
    const timer = setInterval(() => {
      if (rootState.isKassaroServerAvailable) clearInterval(timer)
      else processServerList()
    }, betweenChecks)
  }
  kassaroSocktServr.terminalSocketServer?.on('updateServersList', (list: TerminalServerEntry[]) => {
    kassaroServerList = list
  })
}

/** Desktop terminals are told by their terminal server which shops there are. */
export function startTerminalServers() {
  rootState.kassaroServerList = []
  listen('terminalKassaroSocktServr_Connctd', listenToTerminalServerEvents)
  if (configDataSvc.doSerach4LocalKassaroServers() && configDataSvc.isTerminalKassaro())
    listen('appLogOut', processServerList)
  return {
    processServerList,
    getKassaroServersOnNetwork4TerminalDAPP: () => void getKassaroServersOnNetwork4TerminalDAPP(),
  }
}
