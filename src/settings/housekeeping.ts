/*
 * Adds to a settings screen the taking, listing and restoring of backups, the reset of the shop
 * and the clearing of the copies on this device. The backup actions report through one shared
 * line, backupResult, which each empties before it starts. The reset of the databases and the
 * clearing of local copies follow a fixed order: questions first, then the work, then a question
 * about restarting, and only after a yes the home screen. The dialogs are loaded by dynamic import
 * and share the screen passed in.
 */
import { raise } from '@/state/events'
import { install } from '@/state/scope'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { dbManagersAndTimeMachineApis } from './dbManagersAndTimeMachineApis'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loggerSvc } from '@/logging/loggerSvc'
import { loginServerApis } from '@/api/loginServerApis'
import { showPopup } from '@/frame/dialogs/popups'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { settingsPage } from './settingsPage'
import { applyChanges, type SettingsDraft } from './settingsDraft'
import { settingsDataSvc } from './settingsDataSvc'

/** Asked in Easy Mode too: what is lost here does not come back. */
const ask = ({ title = 'Message', text }: { title?: string; text: string }) => showPopup({ title, text })

const warnings = 5

async function isWarnedOften(): Promise<boolean> {
  const text = 'You will loose the data permanently. There is no way to recover. Are you Sure?'
  // Counts down in the title, from 'Warning 5' to 'Warning 1'. The first refusal ends the
  // questions, and only five agreements in a row give true.
  for (let left = warnings; left > 0; left--)
    if (!(await ask({ title: `Warning ${left}`, text }))) return false
  return true
}

const isReadyToRestart = () => ask({ text: 'Please Restart The Application After DB-RESET!!' })
const restartNow = () => ask({ text: 'Please Restart The Application NOW!!!' })

/** Backups of the shop, its reset, and the copies on this device. */
export function installHousekeeping<S extends SettingsDraft & CommonToolkit>(screen: S) {
  const backupSetting = settingsPage(() => import('@/screens/Settings/backupSetting.vue'), screen)
  const backupList = screenDialog(() => import('@/screens/Settings/backupList.vue'), screen)
  const factoryReset = screenDialog(() => import('@/screens/Settings/factoryReset.vue'), screen)

  const scope = install(screen, {
    backupList: [] as string[],
    /** The list is only looked at; otherwise a tap restores. */
    backupview: true,

    /** What the server said of the backup taken or restored last. */
    backupResult: '',

    openBackupSettingModal() {
      scope.backupResult = ''
      return backupSetting.open()
    },
    closeBackupSettingModal: backupSetting.close,
    closeBackupListModal: backupList.close,
    openFactoryResetModal: factoryReset.open,
    closeFactoryResetModal: factoryReset.close,

    openBackupListModal(list: string[]) {
      scope.backupList = list
      return backupList.open()
    },

    async saveBackupDir() {
      // Held before the request begins, so the update function uses this set of changes even if
      // the scope has been given another one by the time it runs.
      const changes = scope.settingsChanges
      // Emptied first, so that the success text of an earlier action does not stand there when
      // this one fails.
      scope.backupResult = ''
      try {
        await settingsDataSvc.updateSettings((settings) => applyChanges(settings, changes))
        scope.backupResult = 'Backup folder saved'
      } catch (error) {
        scope.handleError(error)
      }
    },

    async takeBackUp() {
      // The folder is read from the draft; without one the request carries an empty text.
      const backUpLocation = scope.draft?.backUpLocation?.windows ?? ''
      scope.backupResult = ''
      try {
        const { data } = await settingsDataSvc.takeBackUp({ reason: 'casual', backUpLocation })
        scope.backupResult = data?.message ?? 'Backup taken'
      } catch (error) {
        scope.handleError(error)
      }
    },

    async listBackUps(isOnlyView: boolean) {
      try {
        const list = await settingsDataSvc.listBackUps()
        // Set after the list has arrived, so a failed request leaves the mode as it was, and
        // before the dialog opens, so that it opens in the right one.
        scope.backupview = isOnlyView
        await scope.openBackupListModal(list)
      } catch (error) {
        scope.handleError(error)
      }
    },

    async ConformForBackup(name: string) {
      // restoreBackUp handles its own failure, so the list is closed after a failed restore and
      // after a refusal as well.
      if (await ask({ text: `Do you really want to restore to${name}` })) await scope.restoreBackUp(name)
      await scope.closeBackupListModal()
    },

    async restoreBackUp(name: string) {
      scope.backupResult = ''
      try {
        const { data } = await settingsDataSvc.restoreBackUp({ reason: 'casual', restoreLocation: name })
        scope.backupResult = data?.message ?? 'Restored'
      } catch (error) {
        loggerSvc.error(error)
        // The shop sees a short text only; the cause goes to the log.
        scope.showError({ text: 'failed to restore' })
      }
    },

    BackupDB: () => settingsDataSvc.BackupDB().then(loggerSvc.info).catch(scope.handleError),
    resetSales: () => settingsDataSvc.resetSales().then(loggerSvc.info).catch(scope.handleError),

    async resetDatabase() {
      // Six agreements in all: five warnings and then the restart question, which is not asked
      // once a warning was refused.
      if (!(await isWarnedOften()) || !(await isReadyToRestart())) return
      loadingOverlay.showNotice('Droping Dbs...')
      try {
        await dbManagersAndTimeMachineApis.resetDataBaseApi()
      } catch (error) {
        // Leaves the method, so no restart is asked for after a failure; the finally block still
        // takes the notice away.
        return scope.handleError(error)
      } finally {
        loadingOverlay.hideNotice()
      }
      // A refusal here does not undo the reset. It only leaves the dialog open and the screen
      // where it is.
      if (!(await restartNow())) return
      await scope.closeFactoryResetModal()
      await loginServerApis.go2HomeScreen()
    },

    async clearLocalPouchDBStorage() {
      if (!(await isReadyToRestart())) return
      try {
        await kassaroPouchSvc.clearLocalPouchDBStorage()
      } catch (error) {
        return loggerSvc.error(error)
      }
      // Raised here because the local copies are cleared directly; resetDataBaseApi raises the
      // same event itself. It comes before the question, so the log-out does not depend on the
      // answer.
      raise('appLogOut')
      if (await restartNow()) await loginServerApis.go2HomeScreen()
    },
  })
  return scope
}
