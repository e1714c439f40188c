import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { raise } from '@/state/events'
import { endpointWithReply, restClient } from '@/api/restClient'

const { resetKassaroDbs, ...generators } = restClient('error', {
  resetKassaroDbs: endpointWithReply<{ restart: true }>('POST', 'demoApp/resetKassaroDbs'),
  createTimeMachineDataApi: endpointWithReply<object>('POST', 'demoApp/runDataCreator'),
  createTransactionDataApi: endpointWithReply<object>('POST', 'demoApp/runTaxnsMaker'),
  runTimeMachineApi: endpointWithReply<object>('POST', 'demoApp/runTimeMachine'),
})

/** Empties and fills the databases of a demonstration shop. */
export const dbManagersAndTimeMachineApis = {
  ...generators,

  /** One after the other: local copies that are opened before the server is empty would bring the old documents back. */
  async resetDataBaseApi() {
    const reset = await resetKassaroDbs({ restart: true })
    const cleared = await kassaroPouchSvc.clearLocalPouchDBStorage()
    raise('appLogOut')
    return [reset, cleared] as const
  },
}
