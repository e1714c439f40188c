/*
 * Starts the application's long-lived services, one after another, in a single synchronous pass.
 * Importing the modules only makes the functions available; what each service sets up at its start
 * waits for its call in `startServices`. The calls pass nothing on and their results are dropped,
 * so services meet only through what they share elsewhere, such as events. `raise` keeps no event
 * for later: whoever is not listening by then misses it.
 */
import { startKassaroPouchSvc } from './connection/kassaroPouchSvc'
import { startKassaroServerSvc } from './connection/kassaroServerSvc'
import { startKassaroSocktServr } from './connection/kassaroSocktServr'
import { startKassaroUpdateSvc } from './connection/kassaroUpdateSvc'
import { startServerSelection } from './connection/ServerSelectCntrlr'
import { startConfigDataSvc } from './api/configDataSvc'
import { startDesktopDevices } from './devices/desktopDevices'
import { startExpensesDataSvc } from './expenses/expensesDataSvc'
import { startFigures } from './frame/writing/figures'
import { startDays } from './frame/writing/today'
import { startGOBACK } from './frame/navigation/GOBACK'
import { startDoubleTaps } from './frame/keys/doubleTap'
import { startScans } from './frame/keys/scans'
import { startNuvikSSESvc } from './intake/companion/nuvikSSESvc'
import { startAppointmentDataSvc } from './intake/salon/appointmentDataSvc'
import { startLineWatch } from './api/lineWatch'
import { startLoginServerApis } from './api/loginServerApis'
import { startLostCheckouts } from './sales/lostCheckout'
import { startOpenCart } from './sales/rememberedCart'
import { startSalesDataSvc } from './sales/salesDataSvc'
import { startCounterOrderDataSvc } from './intake/counterOrders/counterOrderDataSvc'
import { startHomeDeliveryDataSvc } from './intake/deliveries/homeDeliveryDataSvc'
import { startPushedPrintJobs } from './devices/pushedPrintJobs'
import { startRememberedReturns } from './returns/rememberedReturns'
import { startItemDataSvc } from './items/itemDataSvc'
import { startItemKitsDataSvc } from './items/kits/itemKitsDataSvc'
import { startRecipeDataSvc } from './items/production/recipeDataSvc'
import { startCustomerDataSvc } from './people/customerDataSvc'
import { startEmployeeDataSvc } from './people/employeeDataSvc'
import { startSupplierDataSvc } from './people/supplierDataSvc'
import { startReservationDSvc } from './restaurant/reservations/reservationDSvc'
import { startServedOrder } from './restaurant/takeorder/servedOrder'
import { startRestaurantDataSvc } from './restaurant/tables/restaurantDataSvc'
import { startRememberedEdit } from './purchasing/rememberedEdit'
import { startReceivingDataSvc } from './purchasing/receivingDataSvc'
import { startAppSettingDataSvc } from './settings/AppSettingDataSvc'
import { startSettingsDataSvc } from './settings/settingsDataSvc'

/** Before the first screen: they listen to each other's events before the first one is raised. */
export function startServices(): void {
  // The order counts. `raise` runs the listeners of an event in the order in which they were
  // added, so of two services that listen to the same event during their start, the one higher in
  // this list hears it first. Nothing is awaited either: if a start leaves work pending, the next
  // one begins before that work is done. An error thrown by one call ends the pass, and the
  // services below it do not start.
  startConfigDataSvc()
  startLoginServerApis()
  startLineWatch()
  startSalesDataSvc()
  startOpenCart()
  startLostCheckouts()
  startGOBACK()
  startScans()
  startDoubleTaps()
  startFigures()
  startDays()
  startKassaroPouchSvc()
  startSettingsDataSvc()
  startAppSettingDataSvc()
  startItemDataSvc()
  startItemKitsDataSvc()
  startRecipeDataSvc()
  startCustomerDataSvc()
  startSupplierDataSvc()
  startEmployeeDataSvc()
  startReceivingDataSvc()
  startRememberedEdit()
  startRememberedReturns()
  startRestaurantDataSvc()
  startReservationDSvc()
  startServedOrder()
  startExpensesDataSvc()
  startCounterOrderDataSvc()
  startHomeDeliveryDataSvc()
  startAppointmentDataSvc()
  startNuvikSSESvc()
  startDesktopDevices()
  startKassaroSocktServr()
  startKassaroUpdateSvc()
  startPushedPrintJobs()
  startServerSelection()
  // Last in the list: by now each call above has returned, so listeners that were added directly
  // in those calls are already in place for whatever this one raises.
  startKassaroServerSvc()
}
