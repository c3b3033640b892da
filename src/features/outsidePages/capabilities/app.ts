/*
 * Answers the calls an outside web page makes to the app about the app itself, its pages, the
 * user, the community, dialogs and the web view. A handler gets the page's parameters and a
 * context bound to that page, then returns a plain object or throws a bridge error. The table at
 * the end ties handlers to method names and access levels. Where a level lets untrusted sites in,
 * `openNative` and `getCommunity` check the origin themselves and narrow what they do. User and
 * community data come from the shared `store`, which may first need a load.
 */
import { quietly } from '@/api/failures'
import { appUpdate } from '@/platform/appUpdate'
import { findRoute, formatAddress, mayOpenPage, openAddress, parseAddress, push } from '@/platform/pages'
import { isAndroid, isHarmony, isIos } from '@/platform/system'
import { rejectAfter } from '@/platform/timers'
import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { loadCommunityFacts } from '@/services/session/houses'
import { needsLogin } from '@/services/session/pageAccess'
import { store } from '@/store'
import { encrypt } from '@/utils/crypto/encrypt'
import { maskPhone } from '@/utils/phoneNumber'
import { appIdentity, createBridgeError, CV_BRIDGE_VERSION, toBridgeError } from '../protocol'
import { listCapabilityMethods, type BridgeCapability, type BridgeContext, type BridgeParams } from '../registry'

const version = CV_BRIDGE_VERSION
/**
 * The spread comes last, so a `version` or `platform` key in `appIdentity` would win over the
 * values written here.
 */
const host = { version, platform: 'app', ...appIdentity }

/** A site that isn't trusted could only want to see what a signed-in user types there. */
const isNeedlessSignIn = (address: string) => Boolean(store.token) && parseAddress(address).path.startsWith('pagesSub/login/')

/** Only trusted sites may open certain pages and set certain parameters. */
async function openNative({ page }: BridgeParams, { origin }: BridgeContext) {
  if (!page) throw createBridgeError('INVALID_PARAMS', '缺少 page')
  // Both `mime/list` and `/mime/list` become `/pagesSub/mime/list`. The lookahead leaves `mime/`
  // itself in place, and other addresses pass unchanged.
  const address = String(page).replace(/^\/?(?=mime\/)/, '/pagesSub/')
  if (needsLogin(formatAddress(parseAddress(address)))) throw createBridgeError('NO_AUTH', '请先登录')
  // The trust check below must come after this wait, because it decides which pages and parameters
  // the sender gets.
  await waitForSecurityConfig()
  const sender = isTrustedPageUrl(origin) ? 'trustedSite' : undefined
  // A trusted site only has to pass `mayOpenPage`. An untrusted one is also refused a page under
  // `pagesSub/login/` while the user has a token.
  if (!mayOpenPage(sender, address) || (!sender && isNeedlessSignIn(address))) throw createBridgeError('NO_AUTH', '该页面不对外部网页开放')
  const open = () => openAddress(address, push, sender)
  if (findRoute(parseAddress(address).path)?.tab) {
    // Opening a tab closes the calling page, so we send the answer first.
    setTimeout(() => void open().catch(() => {}), 100)
    // This success means that the request was accepted. The tab opens about 100 ms later, and a
    // failure then is dropped because the page already has its answer.
    return { success: true, page: address, mode: 'switchTab' }
  }
  // Outside the tab case the page is still there to hear about a failure, so we wait for the
  // opening to finish. The generic text 内部错误 is replaced by one that names the failed step, and a
  // more specific message is kept.
  await open().catch((failure) => {
    const { msg } = toBridgeError(failure)
    throw createBridgeError('INTERNAL', msg === '内部错误' ? '打开页面失败' : msg)
  })
  return { success: true, page: address }
}

/**
 * A name added here goes to untrusted sites too, so it must not reveal the user's house.
 */
const communityFields = [
  'communityId', 'communityName', 'areaCode', 'longitude', 'latitude', 'addressLongitude', 'addressLatitude', 'emergencyPhone',
] as const

/** Returns the current community without the user's house. Untrusted sites get only the `communityFields`. */
async function getCommunity(_params: BridgeParams, { origin }: BridgeContext) {
  const current = store.curSelectedCommunity
  const isTrusted = isTrustedPageUrl(origin)
  // The stored record may contain the user's house. A newly loaded one never does.
  const mustLoad = !current.emergencyPhone || (isTrusted && current.houseId)
  // Some pages stay empty until they get this answer, so we wait at most 1.5 s.
  const loaded = mustLoad ? await rejectAfter(1500, quietly(loadCommunityFacts)).catch(() => undefined) : undefined
  // Fresh values win over stored ones. After a timeout or a failed load, `loaded` is undefined and
  // spreads to nothing, so the stored values remain.
  const community = { ...current, ...loaded }
  const publicFields = Object.fromEntries(communityFields.map(field => [field, community[field]]))
  // With a `houseId` in the stored record, a trusted site gets the fresh record alone. If that
  // load failed, this is undefined and the site is left with the public fields.
  const allFields = current.houseId ? loaded : community
  // For an untrusted site the first spread is `false`, which adds no keys.
  return { community: { ...(isTrusted && allFields), ...publicFields, id: current.communityId } }
}

/**
 * `getUser` copies only these names. The phone number is missing here because it needs masking and
 * encryption first.
 */
const userFields = ['userId', 'userName', 'nickName', 'avatar', 'sex'] as const

async function getUser() {
  await store.ensureAccount() // right after its start, the app knows only the user's token
  const { phonenumber, ...user } = store.userInfo
  // Falsy values are left out, so a user with `userId` 7 and an empty `nickName` yields just
  // `userId`.
  const known = userFields.flatMap(name => user[name] ? [[name, user[name]]] : [])
  if (!phonenumber) return Object.fromEntries(known)
  // The page gets the number masked for display and encrypted for further use, but not in plain
  // form.
  return { ...Object.fromEntries(known), phonenumber: maskPhone(phonenumber), phonenumberEncrypted: await encrypt(phonenumber) }
}

async function showModal(
  { title, content, showCancel, confirmText = '确定', cancelText = '取消' }: BridgeParams, { modal, origin }: BridgeContext,
) {
  // The dialog takes the site's host from the context and not from the parameters, so a page can't
  // pass itself off as another site. Only a literal `false` hides the cancel button; a missing
  // value or 0 keeps it.
  const { confirm } = await modal({
    site: new URL(origin).host, title: String(title ?? ''), text: String(content ?? ''), showCancel: showCancel !== false,
    confirmText: String(confirmText), cancelText: String(cancelText),
  })
  return { confirm, cancel: !confirm }
}

function showToast({ title, icon, duration, mask }: BridgeParams, { toast }: BridgeContext) {
  // Any other icon name falls back to no icon instead of failing the call.
  const shownIcon = icon === 'success' || icon === 'fail' ? icon : 'none'
  // A duration that is missing, 0 or not a number becomes 2000, while '3500' becomes 3500.
  toast({ text: String(title ?? ''), icon: shownIcon, duration: Number(duration) || 2000, mask: Boolean(mask) })
  return { success: true }
}

/**
 * `community.getCurrent` can be open at the `login` level because its handler trims the answer by
 * origin, whereas `getUser` has no such check and relies on `trusted`. The method list is built
 * when a page asks for it, not when this table is created.
 */
export const appCapabilities: BridgeCapability[] = [
  { method: 'bridge.handshake', level: 'public', evenCovered: true, handler: () => ({ ok: true, ...host }) },
  {
    method: 'app.getEnv', level: 'public', evenCovered: true,
    handler: () => ({ ...host, android: isAndroid, ios: isIos, harmony: isHarmony }),
  },
  { method: 'app.getSupportedMethods', level: 'public', evenCovered: true, handler: () => ({ version, methods: listCapabilityMethods() }) },
  { method: 'route.openNative', level: 'public', covers: true, handler: openNative },
  { method: 'user.getInfo', level: 'trusted', evenCovered: true, handler: getUser },
  { method: 'community.getCurrent', level: 'login', evenCovered: true, handler: getCommunity },
  { method: 'ui.showToast', level: 'public', evenCovered: true, handler: showToast },
  { method: 'ui.showModal', level: 'public', evenCovered: true, handler: showModal },
  {
    method: 'ui.setNavigationBarTitle',
    level: 'public',
    evenCovered: true,
    handler({ title }, { setNavbarTitle }) {
      if (!title) throw createBridgeError('INVALID_PARAMS', '缺少 title')
      setNavbarTitle(String(title))
      // The page gets back the title as it sent it: for the number 12 the bar shows '12' and the
      // answer holds 12.
      return { success: true, title }
    },
  },
  {
    method: 'app.checkVersion', level: 'public', covers: true,
    handler: async () => ({ success: true, result: await (await appUpdate()).check() }),
  },
  ...(['getState', 'back', 'forward', 'reload', 'close'] as const).map((name): BridgeCapability => ({
    method: `webview.${name}`, level: 'public', evenCovered: name === 'getState', handler: (_params, context) => context.nav[name](context),
  })),
]
