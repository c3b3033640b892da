import { createApp } from 'vue'
import { ApiError } from './api/request'
import { endFirstCalls } from './api/send'
import App from './App.vue'
import { startClock } from './composables/clock'
import { picturesInView } from './platform/firstPictures'
import { watchInputMethod } from './platform/inputMethod'
import { useMapScreens } from './platform/map'
import { NavigationError, openFirstPage, setPages } from './platform/pages'
import { host, os } from './platform/system'
import { watchTaps } from './platform/taps'
import { routes, tabBar } from './routes'
import { importScreen, loadCommonParts, loadTable } from './screens'
import { installNavigationGuard } from './services/session/pageAccess'
import { listenToSession } from './services/session/sessionEvents'
import { pinia, store } from './store'
import './styles/global.css'

setPages({ routes, tabBar, importScreen })
void picturesInView().then(loadTable).then(loadCommonParts).catch(() => {})
watchTaps()
watchInputMethod()
startClock()
if (!('ontouchstart' in window)) void import('./platform/mouse')
// Fingers may zoom. An iPhone lets them all the same, and would enlarge the page for each field that is typed into.
if (os === 'ios') document.querySelector<HTMLMetaElement>('meta[name=viewport]')!.content += ', maximum-scale=1'
installNavigationGuard()
listenToSession()
useMapScreens(() => import('./components/map-view/screens'))
const app = createApp(App).use(pinia)
// What fails for good reason (a call to the service, a form, a page that isn't open to the user) has told them itself.
app.config.errorHandler = (error) => {
  if (error instanceof Error && !(error instanceof NavigationError || error instanceof ApiError)) console.error(error)
}
app.mount('#app')
/** Settles when the first page is open and the rest of the start-up has begun. */
export const ready = openFirstPage(() => store.userInfo.userId ?? '').then(async () => {
  endFirstCalls()
  // In a browser the rest comes over the network too: behind what the user looks at.
  if (host !== 'app') await picturesInView()
  const { launch } = await import('./application')
  launch()
  // Before a page with a way back is opened, which would show an empty box for it.
  void document.fonts?.load('1em vant-icon')
})
