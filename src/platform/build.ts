import { APPCONFIG } from './APPCONFIG'

/** Shows several kinds of shop to people who try the app. */
export const isDemoApp = (): boolean =>
  ['combo', 'cloud'].includes(APPCONFIG.appName) || APPCONFIG.appRunLocation === 'cloud'
