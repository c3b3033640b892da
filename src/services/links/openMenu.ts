/** The functions in this file never reject, because they report failures themselves. */
import { ApiError } from '@/api/failures'
import { jumpTypes } from '@/api/homePage'
import { envConfig } from '@/envConfig'
import { appEvents } from '@/platform/appEvents'
import { pageDialogs, toast } from '@/platform/dialogs'
import { homePath, openAddress, push, createPageCheck, switchTab } from '@/platform/pages'
import { dial } from '@/platform/phone'
import { loadModule } from '@/platform/release'
import { getStorage } from '@/platform/storage'
import { store } from '@/store'
import { userKey } from '@/store/userKey'
import { encrypt } from '@/utils/crypto/encrypt'
import { appendUrlQuery, getQueryValue, parseUrl } from '@/utils/urlQuery'
import { emergencyPhone, userPhone } from '../session/userPhone'
import { askGuestToSignIn } from '../session/wantedPage'
import { storeEntrance, type Entrance } from './entrance'
import { launchMiniProgram } from './wechat'

export interface MenuJump {
  /** One of `jumpTypes`. */
  jumpType?: string
  /** A route, an outside address, a mini-program's page or an action's name. */
  menuRoute?: string
  enabled?: string
  id?: string
  /** WeChat's "original id" of the mini-program, which begins with "gh_". */
  originalId?: string
  /** The app id of the mini-program, or of the outside site for single sign-on. */
  appId?: string
  menuName?: string
}

/** The app has already told the user about the failure. */
const ignoreFailure = () => {}

export async function openRoute(address: string, openPage?: (address: string) => Promise<unknown>) {
  await openAddress(address, openPage).catch(ignoreFailure)
}

/** Shared links are web addresses that lead to the app itself. */
export function toAppAddress(address: string) {
  const { origin, pathname, hash } = parseUrl(address) ?? {}
  const isOwn = [`${envConfig.SITE_URL}/`, location.origin + location.pathname].includes(`${origin}${pathname}`)
  return isOwn ? hash!.slice(1) || homePath : undefined
}

/** `entrance` says how to renew an address that signs the user in and soon expires. */
export async function openInWebview(address: string, title?: string, entrance?: Entrance) {
  const page = toAppAddress(address)
  if (page) return openRoute(page)
  if (entrance) storeEntrance(address, entrance)
  await push('/pagesSub/webview/commonwebview', { url: address, title: title || undefined }).catch(ignoreFailure)
}

export async function openSsoPage({ appId, redirect, title }: { appId: string, redirect: string, title?: string }) {
  const isOnTop = createPageCheck()
  const hideLoading = pageDialogs().showLoading('跳转中...')
  try {
    const { requestSsoAddress } = await loadModule(() => import('./thirdPartyAuth'))
    const { data } = await requestSsoAddress({ appId, redirect })
    if (!data) toast('未获取到跳转地址')
    else if (isOnTop()) await openInWebview(data, title, { appId, redirect })
  } catch (error) {
    console.warn('[外链SSO] 跳转失败:', error)
    if (!(error instanceof ApiError)) toast('SSO 跳转失败，请稍后重试')
  } finally {
    hideLoading()
  }
}

/** The token must stand at the very end of the address, even after a "#". */
async function openPhoneTokenLink({ menuName }: MenuJump, address: string) {
  const isOnTop = createPageCheck()
  const phonenumber = await userPhone()
  if (!phonenumber) return toast('无法获取用户信息，请重新登录')
  if (!address) return toast('第三方平台URL未配置')
  try {
    const { encryptPhoneToken } = await loadModule(() => import('./thirdPartyAuth'))
    const token = encodeURIComponent(encryptPhoneToken(phonenumber))
    if (isOnTop()) await openInWebview(`${address}${address.includes('?') ? '&' : '?'}token=${token}`, menuName, 'phone')
  } catch (error) {
    console.error('[外链] 构建跳转 URL 失败:', error)
    toast('跳转失败，请稍后重试')
  }
}

async function openExternalMenu(jump: MenuJump) {
  const { menuRoute, menuName } = jump
  if (!menuRoute) return toast('未配置菜单路由')
  if (!menuRoute.includes('/pages/auth/sso-login')) return openPhoneTokenLink(jump, menuRoute)
  const appId = jump.appId || getQueryValue(menuRoute, 'appId')
  if (!appId) return toast('未配置 APP ID，无法 SSO 跳转')
  await openSsoPage({ appId, redirect: menuRoute, title: menuName })
}

async function openMiniProgram({ appId, originalId, menuRoute = '' }: MenuJump) {
  const isOnTop = createPageCheck()
  const phonenumber = await userPhone()
  const path = appendUrlQuery(menuRoute, { userPhone: phonenumber && await encrypt(phonenumber) })
  if (isOnTop()) await launchMiniProgram({ appId, id: originalId, path }).catch(ignoreFailure)
}

async function runAction({ menuRoute }: MenuJump) {
  if (!menuRoute) return
  const action = menuRoute.trim()
  if (action === 'personalQRCode') {
    await switchTab(`/${homePath}`)
    return appEvents.emit('openPersonalQrCode')
  }
  const number = action === 'call'
    ? await emergencyPhone()
    : action.startsWith('call?') && getQueryValue(action, 'phoneNumber')
  // Who calls for help gets the call, even if another page has opened meanwhile.
  if (number) await dial(number)
  else toast('未获取到联系电话')
}

async function openAppPage({ enabled, menuRoute, id, menuName }: MenuJump) {
  if (enabled === 'N') toast('该服务暂未开放')
  else if (enabled === 'Y' && menuRoute) await openRoute(menuRoute)
  else await push('/pagesSub/service/service-list/service-list', { menuId: id, menuName }).catch(ignoreFailure)
}

const openers = new Map<string, (jump: MenuJump) => Promise<unknown>>([
  [jumpTypes.nothing, async () => {}],
  [jumpTypes.miniProgram, openMiniProgram],
  [jumpTypes.outsidePage, openExternalMenu],
  [jumpTypes.action, runAction],
])

/** Pages of the app check by themselves whether a guest has to sign in. */
const needsUser = ({ jumpType, menuRoute = '' }: MenuJump) =>
  jumpType === jumpTypes.outsidePage || (jumpType === jumpTypes.action && !menuRoute.trim().startsWith('call?'))

export async function handleMenuJump(jump: MenuJump): Promise<void> {
  const open = openers.get(jump.jumpType ?? '') ?? openAppPage
  if (!store.token && needsUser(jump)) return askGuestToSignIn(() => handleMenuJump(jump))
  await open(jump).catch((error) => {
    console.error('跳转失败', error)
    toast('跳转失败，请稍后重试')
  })
}

export const getLastWebviewUrl = (): string =>
  Object(getStorage(userKey('mp-pay-bridge:last-webview-url'))).url ?? ''
