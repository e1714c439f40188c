import { APPCONFIG, type AppType } from '@/platform/APPCONFIG'
import { ACCESS_TYPE, type KassaroServerDetails } from './serverRecords'

/** The one shop server of the run. Every listener holds this very record. */
export const kassaroServerDetails: KassaroServerDetails = {
  appName: APPCONFIG.appName as AppType,
  serverIp: APPCONFIG.server,
  port: APPCONFIG.PORT[APPCONFIG.appName as AppType],
  connectionType: ACCESS_TYPE.ONSITE,
}

/** Set as soon as its addresses are asked for. */
export const serverInUse: { details?: KassaroServerDetails } = {}
