import { rootState } from '@/state/rootState'

export const appType = (): string => (rootState.appType ?? '').toLowerCase()

/** The service behind the customers' app knows each shop by the kind of its app and its serial number. */
export const deviceId = (serialNumber: string): string => `${appType()}_${serialNumber}`
