import { createApp } from 'vue'
import App from './App.vue'
import { startKassaroPouchSvc } from './connection/kassaroPouchSvc'
import { startKassaroServerSvc } from './connection/kassaroServerSvc'
import { startKassaroSocktServr } from './connection/kassaroSocktServr'
import { startKassaroUpdateSvc } from './connection/kassaroUpdateSvc'
import { startServerSelection } from './connection/ServerSelectCntrlr'
import { startConfigDataSvc } from './api/configDataSvc'
import { startDevice } from './frame/deviceReady'
import { startDesktopDevices } from './devices/desktopDevices'
import { startErrorHandling } from './logging/errorHandling'
import { startExpensesDataSvc } from './expenses/expensesDataSvc'
import { startGOBACK } from './frame/GOBACK'
import { startLoginServerApis } from './api/loginServerApis'
import { startMappLoggerSvc } from './logging/mappLoggerSvc'
import { router } from './frame/navigation'
import { startSalesDataSvc } from './sales/salesDataSvc'
import { startComplaints } from './frame/widgets/complaints'
import { startFocusMark } from './frame/widgets/focusMark'
import { startPushedPrintJobs } from './printing/pushedPrintJobs'
import { startItemDataSvc } from './items/itemDataSvc'
import { startCustomerDataSvc } from './people/customerDataSvc'
import { startEmployeeDataSvc } from './people/employeeDataSvc'
import { startSupplierDataSvc } from './people/supplierDataSvc'
import { startAppSettingDataSvc } from './settings/AppSettingDataSvc'
import { startSettingsDataSvc } from './settings/settingsDataSvc'
import './theme/theme.css'

const app = createApp(App)
startErrorHandling(app)
startMappLoggerSvc()

// Services first: they listen to each other's events before the first one is raised.
startConfigDataSvc()
startLoginServerApis()
startSalesDataSvc()
startGOBACK()
startKassaroPouchSvc()
startSettingsDataSvc()
startAppSettingDataSvc()
startItemDataSvc()
startCustomerDataSvc()
startSupplierDataSvc()
startEmployeeDataSvc()
startExpensesDataSvc()
startDesktopDevices()
startKassaroSocktServr()
startKassaroUpdateSvc()
startPushedPrintJobs()
startServerSelection()
startKassaroServerSvc()

startComplaints()
startFocusMark()
app.use(router).mount('#app')
void startDevice()
