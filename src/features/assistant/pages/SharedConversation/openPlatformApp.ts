import { envConfig } from '@/envConfig'
import { isInWeixin } from '@/platform/system'

const isIos = (agent: string) => /\(i[^;]+;( U;)? CPU.+Mac OS X/.test(agent)

/** Returns false in WeChat's browser, which can't open apps. */
export function openPlatformApp() {
  if (isInWeixin) return false
  const agent = navigator.userAgent
  const start = performance.now()
  // The link opens in a hidden frame, so this page stays if the other app isn't installed.
  const frame = Object.assign(document.createElement('iframe'), { src: envConfig.PLATFORM_APP_URL, hidden: true })
  document.body.append(frame)
  setTimeout(() => frame.remove(), 1000)

  const timer = setTimeout(() => {
    stopWaiting()
    // If the partner's app has opened, this page sleeps, so the timer runs late and doesn't open the app store.
    if (performance.now() - start < 3000) location.href = isIos(agent) ? envConfig.APP_STORE_PAGE_URL : envConfig.APP_MARKET_PAGE_URL
  }, 2000)
  function stopWaiting() {
    clearTimeout(timer)
    for (const name of ['pagehide', 'blur']) window.removeEventListener(name, stopWaiting)
  }
  for (const name of ['pagehide', 'blur']) window.addEventListener(name, stopWaiting)
  return true
}
