import { APPCONFIG } from './APPCONFIG'

/** Whoever opens it chooses the kind of shop. */
export const hasSeveralKinds = (): boolean => ['combo', 'cloud'].includes(APPCONFIG.appName)

/** Shows several kinds of shop to people who try the app. */
export const isDemoApp = (): boolean => hasSeveralKinds() || APPCONFIG.appRunLocation === 'cloud'
