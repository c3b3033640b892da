/** Everything here can wait until the first page shows. */
import { watchKeys } from '@/platform/keys'
import { lifecycle } from '@/platform/lifecycle'
import { outsidePages } from '@/platform/outsidePage'
import { push } from '@/platform/pages'
import { fixVantAccessibility } from '@/platform/vantAccessibility'
import { permissionNotice } from '@/platform/permissions'
import { tellUnsentForms } from './components/form/waitingForms'
import { forgetClosedPages } from './composables/keepOverReload'
import { loadBridgeSecurityConfig, refreshBridgeSecurityConfig } from './services/links/trustedSites'
import { announceAtHome } from './services/payment/announceAtHome'
import { askStaffForNotifications } from './services/push/askForNotifications'
import { pushService } from './services/push/pushService'
import { voiceAnnouncer } from './services/push/voiceAnnouncement'
import { consent } from './services/session/consent'
import { fetchNavigationConfig, loadNavigationConfig } from './services/session/pageAccess'
import { VerifyLogin } from './services/session/verifyLogin'

/**
 * Makes a handler for `catch`, so that one failed start is logged and the others go on. It prints
 * the error's code, and its message if the code is null or undefined.
 */
const logFailure = (what: string) => (error: { code?: unknown, message?: string }) =>
  console.warn(what, error.code ?? error.message)

async function startPush() {
  await pushService.init()
  console.info('推送初始化成功')
  // An ID that is already there ends the start here. Without one, the callback logs the
  // registration when it comes later.
  if (await pushService.getRegistrationID()) return
  console.warn('RegistrationID 为空，等待注册')
  pushService.onRegisterCallback(() => console.info('推送注册完成'))
}

/**
 * Nothing here is awaited, so a slow or failing push service doesn't hold up the voice or the
 * early login.
 */
function initSDKs() {
  startPush().catch(logFailure('推送初始化失败'))
  voiceAnnouncer.init()
  new VerifyLogin().preLogin().then(() => console.info('预登录成功'), logFailure('预登录失败'))
}

function onShow() {
  void fetchNavigationConfig(false, true)
  void refreshBridgeSecurityConfig(true)
  pushService.resetBadge().catch(logFailure('角标清零失败'))
  void pushService.handleLaunchIntent()
}

export async function launch() {
  fixVantAccessibility()
  watchKeys()
  // Whatever touches the services below waits until `consent` has settled. The two calls above run
  // before that.
  await consent
  void forgetClosedPages()
  void tellUnsentForms()
  void outsidePages() // The first call closes the outside pages that are still open from an earlier start.
  void loadNavigationConfig(true)
  void loadBridgeSecurityConfig()
  // `permissionNotice` may be missing, and the optional chain then skips the `catch` as well.
  permissionNotice?.start().catch(logFailure('权限说明服务启动失败'))
  lifecycle.on('exit', () => void permissionNotice?.stop())
  void pushService.handleLaunchIntent()
  lifecycle.on('newIntent', pushService.handleNewIntent)
  lifecycle.on('tabBarMidButton', () => void push('/pagesSub/aiCorvi/aiCorvi'))
  initSDKs()
  askStaffForNotifications()
  announceAtHome().catch(logFailure('支付结果未告知'))
  // The listener hears later `show` events only, so `onShow` is also called once by hand for the
  // start itself.
  lifecycle.on('show', onShow)
  onShow()
}
