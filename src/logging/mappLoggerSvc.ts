import { listen } from '@/state/events'
import type { PhoneFiles } from '@/platform/phone'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { byteLength, maxLogFileSize, timeStamp, type Logger } from './logEntry'

const maxLogFiles = 125
const maxLinesWithoutFile = 500

interface Channel {
  fileNameExt: string
  lines: string[]
  /** None until the phone is ready, and while a full file is being replaced. */
  file?: string
  size: number
  writing: boolean
}

const channel = (fileNameExt: string): Channel => ({ fileNameExt, lines: [], size: 0, writing: false })
const others = channel('others')
const info = channel('info')
const error = channel('error')

const phoneFiles = () => globalThis.phoneShell?.files

const logTo = (target: Channel) => (value: unknown) => {
  target.lines.push(`<${timeStamp()}>:${JSON.stringify(value)}\n`)
  if (!target.file && target.lines.length > maxLinesWithoutFile) target.lines = []
  void writeLines(target)
}

/** Three log files for each start, in the app's folder on the phone's external storage. */
export const mappLoggerSvc: Logger = {
  error: logTo(error),
  info: logTo(info),
  warn: logTo(others),
  verbose: logTo(others),
  debug: logTo(others),
  silly: logTo(others),
}

/** A file that cannot be opened leaves the channel waiting. */
async function openFile(target: Channel, files: PhoneFiles): Promise<void> {
  const file = `kz_${target.fileNameExt}_${timeStamp()}.log`
  target.file = undefined
  try {
    await files.append(file, '')
    target.file = file
    target.size = 0
  } catch {
    // Logging reports nothing about itself.
  }
}

async function writeLines(target: Channel): Promise<void> {
  const files = phoneFiles()
  if (target.writing || !files) return
  target.writing = true
  while (target.file && target.lines.length) {
    if (target.size > maxLogFileSize) {
      await openFile(target, files)
      continue
    }
    const line = target.lines[0]!
    await files.append(target.file, line).catch(() => {})
    target.size += byteLength(line)
    target.lines.shift()
  }
  target.writing = false
}

async function removeOldFiles(files: PhoneFiles): Promise<void> {
  const logFiles = (await files.list()).filter((name) => name.includes('.log'))
  mappLoggerSvc.info(`LogFilesLength<${logFiles.length}>`)
  if (logFiles.length <= maxLogFiles) return
  mappLoggerSvc.info('cleaning log files')
  for (const name of logFiles.slice(0, Math.ceil(logFiles.length / 2))) {
    mappLoggerSvc.info(`${name} deleting`)
    const outcome = await files.delete(name).then(
      () => 'success',
      () => 'failed',
    )
    mappLoggerSvc.info(`${name} deleting ${outcome}`)
  }
}

function openLogFiles(): void {
  const files = phoneFiles()
  if (APPCONFIG.runEnvironment !== 'mobileDevice' || !files) return
  removeOldFiles(files).catch(() => {})
  for (const target of [others, info, error]) void openFile(target, files).then(() => writeLines(target))
}

/** The first lines wait in their channels until the phone is ready. */
export function startMappLoggerSvc(): void {
  listen('deviceready', openLogFiles)
  for (const level of ['info', 'error'] as const) {
    mappLoggerSvc[level](`hello ${level}`)
    mappLoggerSvc[level]({ hello: level })
  }
}
