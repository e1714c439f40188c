import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { raise } from '@/state/events'
import { endpointWithReply, restClient } from '@/api/restClient'

const withError = { rejectsWith: 'error' } as const

const { resetKassaroDbs, ...generators } = restClient({
  resetKassaroDbs: endpointWithReply<{ restart: true }>('POST', 'demoApp/resetKassaroDbs', withError),
  createTimeMachineDataApi: endpointWithReply<object>('POST', 'demoApp/runDataCreator', withError),
  createTransactionDataApi: endpointWithReply<object>('POST', 'demoApp/runTaxnsMaker', withError),
  runTimeMachineApi: endpointWithReply<object>('POST', 'demoApp/runTimeMachine', withError),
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
