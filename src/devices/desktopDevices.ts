import { listen } from '@/state/events'
import { configDataSvc } from '@/api/configDataSvc'
import { startGoogleDriveSvc } from './googleDriveSvc'
import { loggerSvc } from '@/logging/loggerSvc'
import { serialPortSvc } from './serialPortSvc'

/** The pictures on disk and the weighing machine, once: the shop's settings that name them are there from login on. */
export function startDesktopDevices(): void {
  if (!configDataSvc.isDesktopShellApp()) return
  const stopListening = listen('employeeLogginSuccess', () => {
    stopListening()
    serialPortSvc.startWeighingMachineReader()
    startGoogleDriveSvc().catch(loggerSvc.error)
  })
}
