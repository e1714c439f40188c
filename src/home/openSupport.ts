import { rootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { createModal, type Modal } from '@/frame/dialogs/modals'
import { supportCntlr } from './supportCntlr'

let dialog: Promise<Modal> | undefined

const makeScope = () =>
  install(supportCntlr(createScope(rootState)), {
    closeSupport: async () => (await dialog)?.hide(),
  })

export type SupportScope = ReturnType<typeof makeScope>

/** A computer places no calls, and not every build names somebody to call. */
export const hasSupport = (): boolean => !!APPCONFIG.support && !!globalThis.phoneShell?.call

/** One dialog for the whole run, so that the next call goes to the next number. */
export async function openSupport(): Promise<void> {
  dialog ??= createModal(() => import('@/screens/Common/support.vue'), makeScope())
  ;(await dialog).show()
}
