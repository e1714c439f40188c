/*
 * Builds the scope of the settings screen by stacking the common toolkit, the settings service and
 * the housekeeping functions, then adding the page dialogs, the menu and the save. The draft and
 * the list of changes come with that toolkit, and updateApplicationSettings checks the rows of one
 * page against them before it sends anything. A request that ends without an error lets the pages
 * close; an error leaves them open. Where the user came from is read once, while the scope is
 * built, and settles both the menu and the way back.
 */
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go, stateParams } from '@/frame/navigation/navigation'
import { AppSettingDataSvc } from './AppSettingDataSvc'
import { installHousekeeping } from './housekeeping'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { settingsPage } from './settingsPage'
import { settingsDataSvc } from './settingsDataSvc'
import { settingsServerApis } from '@/api/settingsServerApis'
import { complaintAbout, refusalOf, type SettingGroup } from './settingRows'
import { applyChanges } from './settingsDraft'

export type StoreconfigScope = ReturnType<typeof StoreconfigCntrlr>

const allMenus = [
  'general',
  'locale',
  'adminProfile',
  'backUp',
  'receipt',
  'reset',
  'barcode',
  'stock',
  'terminal',
]
/**
 * A subset of allMenus, shown when the screen was entered from app.promo.
 */
const menusOfCrm = ['general', 'adminProfile']

const messageDuration = 2000

export function StoreconfigCntrlr(screen: RootState) {
  // The innermost call runs first and each installer extends what the one before returned. The
  // dialogs below receive the finished toolkit, so it has to exist before them.
  const toolkit = installHousekeeping(settingsDataSvc.settingsCommonSvcFunc(installCommonToolkit(screen)))
  const general = settingsPage(() => import('@/screens/Settings/generalSettings.vue'), toolkit)
  const locale = settingsPage(() => import('@/screens/Settings/localeSettings.vue'), toolkit)
  const receipt = settingsPage(() => import('@/screens/Settings/receiptSettings.vue'), toolkit)
  const barcode = settingsPage(() => import('@/screens/Settings/barcodeSettings.vue'), toolkit)
  const stock = screenDialog(() => import('@/screens/Settings/stockSettings.vue'), toolkit)
  const about = screenDialog(() => import('@/screens/Settings/aboutMe.vue'), toolkit)
  const isFromCrm = stateParams().from === 'app.promo'

  const scope = install(toolkit, {
    menus: isFromCrm ? menusOfCrm : allMenus,
    goBackTo: isFromCrm ? ('app.promo' as const) : undefined,
    profileList: AppSettingDataSvc.getAllProfiles(),
    configSaveResult: '',
    configSaveResultMsg: '',
    /** Room on this device, where the browser tells it. */
    storage: undefined as StorageEstimate | undefined,

    // goBackTo is undefined unless the user came from app.promo, and then the permitted modules
    // are the way out. It is read at the call, so a later change to it counts.
    changeState: () => go(scope.goBackTo ?? 'app.permitted_modules'),

    generalConfModal: general.open,
    closegeneralConfModal: general.close,
    localeConfModal: locale.open,
    closelocaleConfModal: locale.close,
    printerConfModal: receipt.open,
    closeprinterConfModal: receipt.close,
    barcodeConfModal: barcode.open,
    closebarcodeConfModal: barcode.close,
    stockConfModal: stock.open,
    closestockConfModal: stock.close,
    // The estimate is awaited before the dialog opens, so storage is settled by then. Where the
    // browser lacks the function it becomes undefined and the dialog opens all the same.
    async showAboutMe() {
      // Over plain HTTP browsers have none of it, and older iPhones no estimate.
      scope.storage = await navigator.storage?.estimate?.()
      await about.open()
    },
    closeAboutMeModal: about.close,

    /** For callers to come: a row for one more tax. */
    addNewTax: () => scope.changeSetting(['tax', 'taxes', ''], 0),

    StockData: { stock_location: '' },
    addStockLocation: () => scope.showError({ text: 'Stock locations cannot be stored in this shop yet' }),

    /** Saves what has been typed on the page with these rows. What it holds wrong is saved as not set. */
    async updateApplicationSettings(page: SettingGroup[]) {
      // Whatever this save ends with, the last one's success is no news any more.
      scope.configSaveResult = scope.configSaveResultMsg = ''
      // Taken before the first await, so the callback below works on these objects even if the
      // scope holds others by the time it runs.
      const { draft, settingsChanges } = scope
      const rows = page.flatMap((group) => group.rows)
      // Has to be called before the request: the function it returns is asked again after the
      // save.
      const isInFront = stillInFront()
      // The first refusal in row order ends the save before anything is sent. A complaint, in
      // contrast, costs only the value of its row.
      const refusal = rows.map((row) => refusalOf(draft!, row)).find(Boolean)
      if (refusal) return scope.handleError(refusal)

      const wrong = rows.filter((row) => complaintAbout(draft, row))
      // A row without a field yields nothing here. The others are put behind the typed changes, so
      // for one field the list can hold the typed value first and undefined after it.
      const emptied = wrong.flatMap(({ field }) => (field ? { field, value: undefined } : []))
      try {
        const { statusText } = await settingsDataSvc.updateSettings((settings) =>
          applyChanges(settings, [...settingsChanges, ...emptied]),
        )
        // With another status text the result stays empty and no message flashes, but the steps
        // after it still run.
        if (statusText === 'OK') scope.configSaveResult = 'Successfully Updated Application Settings'
      } catch (error) {
        return scope.handleError(error)
      }
      if (scope.configSaveResult)
        scope.showFlashMessage(JSON.stringify(scope.configSaveResult), messageDuration, 'configSaveResultMsg')
      // A server that cannot hand them out again says so now and not at the next start.
      settingsServerApis.getApplicationSettingsApi().catch(scope.handleError)
      // The inner page hides the parameter of the same name. The closings are started without
      // waiting for one another.
      if (isInFront()) for (const page of [general, locale, receipt, barcode, stock]) void page.close()
    },
  })
  // Set on the shared root state and not on this screen, so building another settings scope
  // replaces it.
  rootState.goBack = scope.changeState
  return scope
}
