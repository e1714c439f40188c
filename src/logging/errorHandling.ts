import type { App } from 'vue'
import { loggerSvc } from './loggerSvc'

/** What nobody caught is logged, and the app goes on. */
export function startErrorHandling(app: App): void {
  app.config.errorHandler = (error, _screen, cause) => {
    loggerSvc.error(error)
    if (cause) loggerSvc.error(cause)
  }
  addEventListener('error', (event) => loggerSvc.error(event.error ?? event.message))
  addEventListener('unhandledrejection', (event) => loggerSvc.error(event.reason))
  globalThis.desktopShell?.onUncaughtException(loggerSvc.error)
}
