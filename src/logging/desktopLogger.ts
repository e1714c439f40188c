import type { DesktopFiles, DesktopShell } from '@/platform/desktopShell'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { byteLength, logLevels, maxLogFileSize, timeStamp, type Logger, type LogLevel } from './logEntry'

const maxFiles = 25
const maxRetries = 10

/** The console, an information file and an exception file, each taking the entries of its level and above. */
export function createDesktopLogger({ folder, files }: DesktopShell): Logger {
  const started = timeStamp()
  const outputs = [
    { level: 'error', write: (line: string) => console.error(line) },
    { level: APPCONFIG.logLevel ?? 'error', write: rollingFile(files, `${folder}kzdapp_info_${started}`) },
    { level: 'error', write: rollingFile(files, `${folder}kzdapp_exception_${started}`) },
  ]

  const log = (level: LogLevel) => (value: unknown) => {
    const text = typeof value === 'string' ? value : JSON.stringify(value)
    const line = `${timeStamp()} ${level}: ${text}\n`
    for (const output of outputs) {
      if (logLevels.indexOf(level) <= logLevels.indexOf(output.level as LogLevel)) output.write(line)
    }
  }
  return Object.fromEntries(logLevels.map((level) => [level, log(level)])) as Logger
}

/** The newest lines are always in the file with the plain name; a full one is put aside under the next number. */
function rollingFile(files: DesktopFiles, name: string): (line: string) => void {
  let size = 0
  let putAside = 0
  let lastWrite = Promise.resolve()

  async function write(line: string): Promise<void> {
    if (size + byteLength(line) > maxLogFileSize) {
      await files.rename(`${name}.log`, `${name}_${putAside + 1}.log`)
      putAside++
      size = 0
      const oldest = putAside - maxFiles + 1
      if (oldest > 0) await files.delete(`${name}_${oldest}.log`).catch(() => {})
    }
    await files.append(`${name}.log`, line)
    size += byteLength(line)
  }

  return (line) => {
    lastWrite = lastWrite.then(() => withRetries(() => write(line)))
  }
}

async function withRetries(write: () => Promise<void>): Promise<void> {
  for (let retry = 0; retry <= maxRetries; retry++) {
    try {
      return await write()
    } catch {
      // The next round tries again; a line that cannot be written is given up.
    }
  }
}
