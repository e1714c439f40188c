import { createApp } from 'vue'
import App from './App.vue'
import { startDevice } from './frame/deviceReady'
import { startErrorHandling } from './logging/errorHandling'
import { startMappLoggerSvc } from './logging/mappLoggerSvc'
import { bringScreens, router } from './frame/navigation/navigation'
import { startFocusReturn } from './frame/keys/focusReturn'
import { startListKeys } from './frame/keys/listKeys'
import { startComplaints } from './frame/widgets/complaints'
import { startFocusMark } from './frame/widgets/focusMark'
import { frame, notAvailable, screens } from './screens/screens'
import { startServices } from './startServices'
import './theme/theme.css'

bringScreens(screens, frame, notAvailable)
const app = createApp(App)
startErrorHandling(app)
startMappLoggerSvc()
startServices()
startComplaints()
startFocusMark()
startListKeys()
startFocusReturn()
app.use(router).mount('#app')
void startDevice()
