/*
 * Drives the weighing machine reader through a fake desktop shell, with no hardware. `plugIn` must
 * run before the reader starts, because settings and shell are read at that moment; the tests then
 * play the device by calling the recorded port events themselves.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { SerialPortEvents, SerialPortSettings } from '@/platform/desktopShell'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import { loggerSvc } from '@/logging/loggerSvc'
import { openPopups } from '@/frame/dialogs/popups'
import { serialPortSvc } from './serialPortSvc'

const settings = { path: 'COM3', baudRate: 9600, dataBits: 8, stopBits: 1, parity: 'none' }

const openPorts: { settings: SerialPortSettings; events: SerialPortEvents }[] = []

function plugIn(enable: boolean): void {
  vi.stubGlobal('desktopShell', {
    openSerialPort(settings: SerialPortSettings, events: SerialPortEvents) {
      const port = { settings, events }
      openPorts.push(port)
      // Closing takes the port out of the list, so `openPorts` holds just those still open.
      return { close: () => openPorts.splice(openPorts.indexOf(port), 1) }
    },
  })
  rootState.mergedConfigurationsData = { ...defaultSettings(), weighingMachine: { ...settings, enable } }
}

afterEach(() => {
  // The service keeps its port and reading in module variables that outlive a test. Closing leaves
  // the reading, so it is cleared separately.
  serialPortSvc.destroyWeighingMachineReader()
  serialPortSvc.clearWeighingMachineReading()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('keeps the number of the last line until a new one, a failure or a clearing', () => {
  const logged = vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})
  plugIn(true)
  serialPortSvc.startWeighingMachineReader()
  const readingOf = (line: string) => {
    openPorts[0]!.events.line(line)
    return serialPortSvc.getLastReadingOfWeighingMachine()
  }
  expect(serialPortSvc.getLastReadingOfWeighingMachine()).toBeUndefined()
  // `parseFloat` skips leading blanks and ignores what follows the number: "  1.250 kg" gives
  // 1.25. "ERR 7" starts with no number, so it gives NaN, which `toEqual` counts as equal to NaN.
  expect(['  1.250 kg', '-0.5\r', 'ERR 7'].map(readingOf)).toEqual([1.25, -0.5, NaN])
  openPorts[0]!.events.failed('unplugged')
  expect(serialPortSvc.getLastReadingOfWeighingMachine()).toBeUndefined()
  expect(logged).toHaveBeenCalledWith('unplugged')
})

it('opens the port anew with the settings in force, and keeps the reading', () => {
  plugIn(true)
  serialPortSvc.startWeighingMachineReader()
  openPorts[0]!.events.line('2')
  rootState.mergedConfigurationsData!.weighingMachine!.path = 'COM4'
  serialPortSvc.refreshWeighingMachineReader()
  expect(openPorts.map((port) => port.settings.path)).toEqual(['COM4'])
  expect(serialPortSvc.getLastReadingOfWeighingMachine()).toBe(2)
  // The fake never reports success by itself, so the popup appears only after this call.
  openPorts[0]!.events.opened()
  expect(openPopups.at(-1)).toMatchObject({ title: 'Success', text: 'Weighing Machine Connected!' })
  // The shared cleanup leaves popups alone.
  openPopups.at(-1)!.close()
})

it('opens nothing while the shop has none', () => {
  plugIn(false)
  serialPortSvc.startWeighingMachineReader()
  expect(openPorts).toEqual([])
})
