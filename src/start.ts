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
// An iPhone would enlarge the page for each field. With this it doesn't, and fingers can still zoom.
if (os === 'ios') document.querySelector<HTMLMetaElement>('meta[name=viewport]')!.content += ', maximum-scale=1'
installNavigationGuard()
listenToSession()
useMapScreens(() => import('./components/map-view/screens'))
const app = createApp(App).use(pinia)
// The user already knows of these failures: a call to the service, a form, a page that isn't open to them.
app.config.errorHandler = (error) => {
  if (error instanceof Error && !(error instanceof NavigationError || error instanceof ApiError)) console.error(error)
}
app.mount('#app')
/** Settles when the first page is open and the rest of the start-up has begun. */
export const ready = openFirstPage(() => store.userInfo.userId ?? '').then(async () => {
  endFirstCalls()
  // In a browser the rest loads over the network, so it waits for the pictures in view.
  if (host !== 'app') await picturesInView()
  const { launch } = await import('./application')
  launch()
  // Without this font the back button of the next page would be an empty box.
  void document.fonts?.load('1em vant-icon')
})
