import { createApp } from 'vue'
import App from './App.vue'
import { startDevice } from './frame/deviceReady'
import { startErrorHandling } from './logging/errorHandling'
import { startMappLoggerSvc } from './logging/mappLoggerSvc'
import { router } from './frame/navigation'
import { startComplaints } from './frame/widgets/complaints'
import { startFocusMark } from './frame/widgets/focusMark'
import { startServices } from './startServices'
import './theme/theme.css'

const app = createApp(App)
startErrorHandling(app)
startMappLoggerSvc()
startServices()
startComplaints()
startFocusMark()
app.use(router).mount('#app')
void startDevice()
