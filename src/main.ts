import { createApp } from 'vue'
import App from './App.vue'
import { startKassaroPouchSvc } from './connection/kassaroPouchSvc'
import { startKassaroServerSvc } from './connection/kassaroServerSvc'
import { startKassaroSocktServr } from './connection/kassaroSocktServr'
import { startServerSelection } from './connection/ServerSelectCntrlr'
import { startConfigDataSvc } from './frame/configDataSvc'
import { startDevice } from './frame/deviceReady'
import { startLoginServerApis } from './frame/loginServerApis'
import { preloadScreens, router } from './frame/navigation'
import './theme/theme.css'

const app = createApp(App)

// Services first: they listen to each other's events before the first one is raised.
startConfigDataSvc()
startLoginServerApis()
startKassaroPouchSvc()
startKassaroSocktServr()
startServerSelection()
startKassaroServerSvc()

// Whatever the address names, a shop has to be chosen and entered first.
history.replaceState(null, '', '#/')
app.use(router).mount('#app')
preloadScreens()
void startDevice()
