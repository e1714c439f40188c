type Log = (value: unknown) => void

export const loggerSvc: Record<'error' | 'warn' | 'info' | 'verbose' | 'debug' | 'silly', Log> = {
  error: (value) => console.error(value),
  warn: (value) => console.warn(value),
  info: (value) => console.info(value),
  verbose: (value) => console.debug(value),
  debug: (value) => console.debug(value),
  silly: (value) => console.debug(value),
}
