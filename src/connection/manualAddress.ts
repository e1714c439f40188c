import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { withScreen } from '@/frame/dialogs/screenDialog'
import { createModal } from '@/frame/dialogs/modals'
import { kassaroPouchSvc } from './kassaroPouchSvc'
import { manualKassaroIpDetails } from './manualKassaroIpDetails'
import type { ServerConfig, ServerSelection } from '@/api/serverRecords'

/** The dialog in which the address of a shop server is typed. */
export function installManualAddress<S extends RootState>(
  screen: S,
  select: (server: ServerSelection) => void,
) {
  const toolkit = installCommonToolkit(screen)
  const dialog = withScreen(createModal(() => import('@/screens/kassaroServer/manualIPEntry.vue'), toolkit))

  const scope = install(toolkit, {
    manualKassaroIpDetails: manualKassaroIpDetails(),

    async showManualIPEnter() {
      scope.manualKassaroIpDetails.serverIp = (await kassaroPouchSvc.getCloudIp()).ip ?? ''
      ;(await dialog).show()
    },
    closeManualIPEnter: async () => (await dialog).hide(),

    async sendIP(ip: string) {
      const record = withAddress(manualKassaroIpDetails(), ip)
      scope.manualKassaroIpDetails = record
      await scope.closeManualIPEnter()
      select(record)
      // Only offered again the next time the dialog opens.
      await kassaroPouchSvc.saveCloudIp(ip).catch(() => undefined)
    },
  })
  return scope
}

/** The address goes into text that is parsed again, so it is written as JSON writes it. */
function withAddress(record: ServerConfig, ip: string): ServerConfig {
  const written = JSON.stringify(ip).slice(1, -1)
  const text = JSON.stringify(record).replaceAll('localhost', () => written)
  return { ...(JSON.parse(text) as ServerConfig), serverIp: ip }
}
