/*
 * Starts the desktop devices against a fake shell that records the opened ports, then raises the
 * login event twice. Nothing may open before the first login. The run environment and the reader
 * outlive a case, so they are reset after each one.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { raise } from '@/state/events'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { startDesktopDevices } from './desktopDevices'
import { serialPortSvc } from './serialPortSvc'

afterEach(() => {
  serialPortSvc.destroyWeighingMachineReader()
  APPCONFIG.runEnvironment = 'mobileDevice'
  vi.unstubAllGlobals()
})

it.each([
  ['desktopShell', ['COM3']],
  ['mobileDevice', []],
] as const)('in the run environment %s the first login opens the ports %j', (environment, expected) => {
  const opened: string[] = []
  const openSerialPort = ({ path }: { path: string }) => {
    opened.push(path)
    return { close: () => {} }
  }
  // The shell is there in both cases, so the empty list for mobileDevice comes from the run
  // environment alone.
  vi.stubGlobal('desktopShell', { openSerialPort })
  APPCONFIG.runEnvironment = environment
  startDesktopDevices()
  const port = { path: 'COM3', baudRate: 9600, dataBits: 8, stopBits: 1, parity: 'none' }
  rootState.mergedConfigurationsData = { ...defaultSettings(), weighingMachine: { ...port, enable: true } }
  expect(opened).toEqual([])
  raise('employeeLogginSuccess')
  // A listener that stayed after the first login could open COM3 twice.
  raise('employeeLogginSuccess')
  expect(opened).toEqual(expected)
})
