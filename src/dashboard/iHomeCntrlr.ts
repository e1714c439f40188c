import { io, type Socket } from 'socket.io-client'
import { onScopeDispose, watch } from 'vue'
import { serverInUse } from '@/api/kassaroServerDetails'
import { startOfToday } from '@/frame/writing/today'
import { loggerSvc } from '@/logging/loggerSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { HomeScope } from './iotHomeCntrlr'
import { summaryCommand, type SalesSummary } from './todaysSales'

/** The owner's home in the shop's own network, where the shop server answers without a broker. */
export function iHomeCntrlr(screen: RootState): HomeScope {
  const scope = install(screen, {
    salesSummary: undefined as SalesSummary | undefined,
    isShopMissing: false,
    /** No broker is asked, and the tiles stay as they are. */
    question: undefined,
    flipped: false,
  })
  const ownShop = serverInUse.details?.kassaroServerUrl
  let socket: Socket
  const ask = () => socket.emit('toKassaro', JSON.stringify(summaryCommand))

  function connect(address: string): void {
    socket = io(address, { forceNew: true, auth: { shop: ownShop } })
    // Also after each interruption: the figures have moved on meanwhile.
    socket.on('connect', () => {
      scope.isShopMissing = false
      ask()
    })
    socket.on('connect_error', ({ message }) => {
      // The port for all shops of a machine belongs to one of them.
      if (message === 'another shop' && ownShop && address !== ownShop) {
        socket.disconnect()
        return connect(ownShop)
      }
      scope.isShopMissing = true
    })
    socket.on('disconnect', () => (scope.isShopMissing = true))
    socket.on(summaryCommand.path, (text: string) => {
      try {
        scope.salesSummary = JSON.parse(text)[0]
      } catch (error) {
        loggerSvc.error(error)
      }
    })
  }
  connect(screen.KassaroSvc_ip ?? '')
  watch(startOfToday, ask)
  onScopeDispose(() => socket.disconnect())
  return scope
}
