import { ApiError } from './api/failures'
import { endFirstCalls } from './api/send'
import App from './App.vue'
import { startClock } from './composables/clock'
import { awaitPictures } from './platform/firstPictures'
import { handleComposingEnter } from './platform/inputMethod'
import { setMapScreens } from './platform/map'
import { NavigationError, openFirstPage, setRoutes } from './platform/pages'
import { createApp, mountApp } from './platform/renderer'
import { host, os } from './platform/system'
import { watchPresses } from './platform/pages/closedByItself'
import { watchTaps } from './platform/taps'
import { routes, tabBar } from './routes'
import { importScreen, loadCommonParts, loadTable } from './screens'
import { prepareConsent } from './services/session/consent'
import { installNavigationGuard } from './services/session/pageAccess'
import { listenToSession } from './services/session/sessionEvents'
import { pinia, store } from './store'
import './styles/global.css'

setRoutes({ routes, tabBar, importScreen })
void awaitPictures().then(loadTable).then(loadCommonParts).catch(() => {})
watchTaps()
watchPresses()
handleComposingEnter()
startClock()
if (!('ontouchstart' in window)) void import('./platform/mouse')
// Keeps an iPhone from enlarging the page when the user taps a field.
if (os === 'ios') document.querySelector<HTMLMetaElement>('meta[name=viewport]')!.content += ', maximum-scale=1'
// The consent comes before a sign-in, so its guard has to be the first one.
const consentPreparation = prepareConsent()
installNavigationGuard()
listenToSession()
setMapScreens(() => import('./components/map-view/screens'))
const app = createApp(App).use(pinia)
app.config.errorHandler = (error) => {
  if (error instanceof Error && !(error instanceof NavigationError || error instanceof ApiError)) console.error(error)
}
mountApp(app, document.querySelector('#app')!)
export const ready = consentPreparation.then(() => openFirstPage(() => store.userInfo.userId ?? '')).then(async () => {
  endFirstCalls()
  // In a browser, the rest of the code waits until the pictures on the screen have loaded, because both use the network.
  if (host !== 'app') await awaitPictures()
  const { launch } = await import('./application')
  void launch()
  // Without this font the back button of the next page would be an empty box.
  void document.fonts?.load('1em vant-icon')
})
