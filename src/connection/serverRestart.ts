import { configDataSvc } from '@/api/configDataSvc'
import { request } from '@/api/http'
import { rootState } from '@/state/rootState'

declare module '@/state/rootState' {
  interface RootState {
    serverRestartMessage: { message: string | null }
  }
}

const aSecond = 1000
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

function show(message: string | null): void {
  rootState.serverRestartMessage.message = message
}

const ping = (params?: object) =>
  request({ method: 'GET', url: configDataSvc.from('licence/pingTestApi'), params })

async function waitForServer(): Promise<void> {
  for (let attempt = 0; attempt < 10; attempt++) {
    try {
      await ping()
      return show(null)
    } catch {
      await pause(aSecond)
    }
  }
  show('Wait for few more seconds.')
  setTimeout(() => show(null), 2 * aSecond)
  throw new Error('The server did not come back')
}

export const serverRestart = {
  /**
   * For callers to come: resolves once the server is back. A server that took the order is not reported when it stays
   * away.
   */
  async restartKZServer(): Promise<void> {
    try {
      await ping({ restart: true, time: String(Date.now()) })
    } catch {
      show('Server restart failed')
      return waitForServer()
    }
    show('Restart successful.. wait till server starts back')
    await waitForServer().catch(() => undefined)
  },
}

export const startServerRestart = (): void => void (rootState.serverRestartMessage = { message: '' })
