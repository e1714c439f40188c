import dayjs from 'dayjs'

/** Most severe first. */
export const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const
export type LogLevel = (typeof logLevels)[number]

export type Logger = Record<LogLevel, (value: unknown) => void>

export const maxLogFileSize = 1024 * 1024

export const timeStamp = (): string => dayjs().format('YYYYMMDDHHmmss')

export const byteLength = (text: string): number => new TextEncoder().encode(text).length
