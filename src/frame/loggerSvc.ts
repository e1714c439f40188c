/*
 * Offers the app one logger and hands its entries to the desktop shell, the phone logger or the
 * console. Each call goes through `write`, which passes every entry through `withoutSecrets`
 * before the chosen back end gets it; `partsOf` first splits what comes in as an error or info.
 */
import { APPCONFIG } from './APPCONFIG'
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

/**
 * Chosen at the first write and then kept; if choosing throws, it stays unset and the next write
 * tries again.
 */
let backEnd: Logger | undefined

function chooseBackEnd(): Logger {
  const { desktopShell, phoneShell } = globalThis
  if (APPCONFIG.runEnvironment === 'desktopShell' && desktopShell) return createDesktopLogger(desktopShell)
  if (APPCONFIG.runEnvironment === 'mobileDevice' && phoneShell?.files) return mappLoggerSvc
  return consoleLogger
}

/** Logging must never be what breaks the caller. */
function write(level: LogLevel, entries: unknown[]): void {
  try {
    backEnd ??= chooseBackEnd()
    for (const entry of entries) backEnd[level](withoutSecrets(entry))
  } catch {
    // Nowhere left to report it.
  }
}

/** An error object shows none of its fields to a plain enumeration: they are written one by one. */
function partsOf(value: unknown): unknown[] {
  // `new Error('x')` has no enumerable keys, so it becomes names and values in turn, such as
  // 'message', 'x'. An error with an enumerable field of its own goes on whole, as one entry.
  if (typeof value !== 'object' || value === null || Object.keys(value).length) return [value]
  const names = Object.getOwnPropertyNames(value)
  return names.length ? names.flatMap((name) => [name, Reflect.get(value, name)]) : [value]
}

export const loggerSvc: Logger = {
  error: (value) => write('error', partsOf(value)),
  warn: (value) => write('warn', [value]),
  info: (value) => write('info', partsOf(value)),
  verbose: (value) => write('verbose', [value]),
  debug: (value) => write('debug', [value]),
  silly: (value) => write('silly', [value]),
}
