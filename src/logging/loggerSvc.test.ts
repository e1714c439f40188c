import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import type { AppConfig } from '@/platform/APPCONFIG'
import type { PhoneFiles } from '@/platform/phone'

const start = new Date(2024, 2, 5, 21, 7, 9)

beforeEach(() => {
  vi.resetModules()
  vi.useFakeTimers({ now: start })
})

afterEach(() => {
  vi.useRealTimers()
  vi.doUnmock('./logEntry')
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const settled = () => vi.advanceTimersByTimeAsync(0)

function fakeFiles(contents: Record<string, string> = {}) {
  const files = {
    contents,
    list: async () => Object.keys(contents),
    async append(name: string, text: string) {
      contents[name] = (contents[name] ?? '') + text
    },
    async rename(name: string, newName: string) {
      contents[newName] = contents[name]!
      delete contents[name]
    },
    async delete(name: string) {
      delete contents[name]
    },
  }
  return files
}

async function phoneLog(files: PhoneFiles) {
  vi.stubGlobal('phoneShell', { files })
  const { startMappLoggerSvc } = await import('./mappLoggerSvc')
  const { loggerSvc } = await import('./loggerSvc')
  const { raise } = await import('@/state/events')
  startMappLoggerSvc()
  return { loggerSvc, deviceReady: () => (raise('deviceready'), settled()) }
}

async function desktopLog(files: ReturnType<typeof fakeFiles>, config: Partial<AppConfig> = {}) {
  vi.stubGlobal('desktopShell', { folder: '/shop/', files, onUncaughtException: () => {} })
  vi.stubGlobal('APPCONFIG', { runEnvironment: 'desktopShell', ...config })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  return (await import('./loggerSvc')).loggerSvc
}

it('keeps phone lines until the phone is ready, each with the time of its call', async () => {
  const files = fakeFiles()
  const { loggerSvc, deviceReady } = await phoneLog(files)
  loggerSvc.error('no server')
  loggerSvc.warn('slow')
  vi.setSystemTime(start.getTime() + 5000)
  await deviceReady()

  expect(files.contents).toEqual({
    'kz_others_20240305210714.log': '<20240305210709>:"slow"\n',
    'kz_info_20240305210714.log': expect.stringContaining('LogFilesLength<0>'),
    'kz_error_20240305210714.log':
      '<20240305210709>:"hello error"\n<20240305210709>:{"hello":"error"}\n<20240305210709>:"no server"\n',
  })
})

it('drops what waits when more than 500 lines have no file', async () => {
  const files = fakeFiles()
  const { loggerSvc, deviceReady } = await phoneLog(files)
  for (let line = 1; line <= 502; line++) loggerSvc.debug(line)
  await deviceReady()
  expect(files.contents['kz_others_20240305210709.log']).toBe('<20240305210709>:502\n')
})

it.each([
  [125, 0],
  [126, 63],
  [127, 64],
])('of %i log files found at start it deletes %i', async (found, deleted) => {
  const files = fakeFiles({ 'photo.png': '' })
  for (let file = 1; file <= found; file++) files.contents[`old${file}.log`] = ''
  await (await phoneLog(files)).deviceReady()
  const left = Object.keys(files.contents).filter((name) => name.startsWith('old'))
  expect(left).toHaveLength(found - deleted)
  expect(left[0]).toBe(`old${deleted + 1}.log`)
})

it('goes on in a new phone file when one is full, and loses nothing', async () => {
  const files = fakeFiles()
  const { loggerSvc, deviceReady } = await phoneLog(files)
  await deviceReady()
  loggerSvc.error('x'.repeat(1024 * 1024))
  await settled()
  vi.setSystemTime(start.getTime() + 1000)
  loggerSvc.error('next')
  loggerSvc.error('last')
  await settled()
  expect(files.contents['kz_error_20240305210710.log']).toBe(
    '<20240305210710>:"next"\n<20240305210710>:"last"\n',
  )
})

it('writes the hidden fields of an error one by one, and never a password', async () => {
  const written = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { loggerSvc } = await import('./loggerSvc')
  loggerSvc.error(new Error('password=hunter2'))
  loggerSvc.error([])
  loggerSvc.error({ status: 500 })
  expect(written.mock.calls.flat()).toEqual([
    'stack',
    expect.stringContaining('password=***'),
    'message',
    'password=***',
    'length',
    0,
    { status: 500 },
  ])
})

it('sends desktop entries to the outputs of their level', async () => {
  const files = fakeFiles()
  const log = await desktopLog(files, { logLevel: 'info' })
  log.info('opened')
  log.verbose('detail')
  log.error({ status: 500 })
  await settled()
  const failure = '20240305210709 error: {"status":500}\n'
  expect(files.contents).toEqual({
    '/shop/kzdapp_info_20240305210709.log': `20240305210709 info: opened\n${failure}`,
    '/shop/kzdapp_exception_20240305210709.log': failure,
  })
  expect(console.error).toHaveBeenCalledExactlyOnceWith(failure)
})

it('keeps 25 desktop files of each log, the newest under the plain name', async () => {
  vi.doMock('./logEntry', async (original) => ({ ...(await original<object>()), maxLogFileSize: 40 }))
  const files = fakeFiles()
  const log = await desktopLog(files)
  for (let file = 1; file <= 27; file++) log.error(`${file}x`)
  await vi.runAllTimersAsync()
  const exceptions = Object.keys(files.contents).filter((name) => name.includes('exception'))
  expect(exceptions).toHaveLength(25)
  expect(files.contents['/shop/kzdapp_exception_20240305210709.log']).toContain('error: 27x')
  expect(files.contents).not.toHaveProperty('/shop/kzdapp_exception_20240305210709_2.log')
})

it('tries a failed desktop write again', async () => {
  const files = fakeFiles()
  const append = files.append
  vi.spyOn(files, 'append').mockRejectedValueOnce(new Error('locked')).mockImplementation(append)
  const log = await desktopLog(files)
  log.error('kept')
  await settled()
  expect(files.contents['/shop/kzdapp_info_20240305210709.log']).toContain('kept')
})

it('logs what nobody caught and leaves the app running', async () => {
  const written = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { startErrorHandling } = await import('./errorHandling')
  const app = createApp({})
  startErrorHandling(app)
  app.config.errorHandler!('broken button', null, 'click handler')
  dispatchEvent(new ErrorEvent('error', { error: 'broken timer' }))
  dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'broken promise' }))
  expect(written.mock.calls.flat()).toEqual([
    'broken button',
    'click handler',
    'broken timer',
    'broken promise',
  ])
})
