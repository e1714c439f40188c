import { APPCONFIG } from '@/platform/APPCONFIG'
import { createDesktopLogger } from './desktopLogger'
import type { Logger, LogLevel } from './logEntry'
import { mappLoggerSvc } from './mappLoggerSvc'
import { withoutSecrets } from './withoutSecrets'

const consoleLogger: Logger = {
  error: (value) => console.error(value),
  warn: (value) => console.warn(value),
  info: (value) => console.info(value),
  verbose: (value) => console.debug(value),
  debug: (value) => console.debug(value),
  silly: (value) => console.debug(value),
}

let backEnd: Logger | undefined

function chooseBackEnd(): Logger {
  const { desktopShell, phoneShell } = globalThis
  if (APPCONFIG.runEnvironment === 'desktopShell' && desktopShell) return createDesktopLogger(desktopShell)
  if (APPCONFIG.runEnvironment === 'mobileDevice' && phoneShell?.files) return mappLoggerSvc
  return consoleLogger
}

/** An error object shows none of its fields to a plain enumeration: they are written one by one. */
function partsOf(value: unknown): unknown[] {
  if (typeof value !== 'object' || value === null || Object.keys(value).length) return [value]
  const names = Object.getOwnPropertyNames(value)
  return names.length ? names.flatMap((name) => [name, Reflect.get(value, name)]) : [value]
}

/** Logging must never be what breaks the caller. */
const log =
  (level: LogLevel, entriesOf = (value: unknown): unknown[] => [value]) =>
  (value: unknown): void => {
    try {
      backEnd ??= chooseBackEnd()
      for (const entry of entriesOf(value)) backEnd[level](withoutSecrets(entry))
    } catch {
      // Nowhere left to report it.
    }
  }

export const loggerSvc: Logger = {
  error: log('error', partsOf),
  warn: log('warn'),
  info: log('info', partsOf),
  verbose: log('verbose'),
  debug: log('debug'),
  silly: log('silly'),
}
