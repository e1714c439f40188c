import { raise } from '@/state/events'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { AppType } from '@/platform/APPCONFIG'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'

export type DemoLoginScope = ReturnType<typeof DemoLoginCntrlr>

/** A demo build serves several kinds of shop. The login follows when the chosen one's databases are open. */
export function DemoLoginCntrlr(screen: RootState) {
  rootState.OrderItems = []
  rootState.goBack = () => go('app.servers')
  return install(installCommonToolkit(screen), {
    applicationType(appName: AppType) {
      rootState.setType = rootState.appType = appName
      raise('DemoLoginCntrlr_onAppSelect', appName)
    },
  })
}
