/** The mall is an outside site with the goods of several merchants. */
import { ApiError } from '@/api/failures'
import { envConfig } from '@/envConfig'
import { toast } from '@/platform/dialogs'
import { push, createPageCheck } from '@/platform/pages'
import { loadModule } from '@/platform/release'
import { wait } from '@/platform/timers'
import { openInWebview } from '@/services/links/openMenu'
import { scanQrCode, type MallShareLink } from '@/services/scan/scan'
import { userPhone } from '@/services/session/userPhone'
import { store } from '@/store'
import { appendUrlQuery, buildQueryString, parseUrl } from '@/utils/urlQuery'

const { MALL_URL, MALL_MERCHANT_CODE } = envConfig
const title = 'Corvi商城'

/**
 * The page check is created before `open` does any waiting, so `open` can ask later whether the
 * page it started from is still on top. An error ends here: it is logged, and the caller gets a
 * promise that resolves.
 */
async function withFailureToast(logTag: string, open: (isOnTop: () => boolean) => Promise<unknown>) {
  try {
    await open(createPageCheck())
  } catch (error) {
    console.error(`[${logTag}] 处理失败:`, error)
    // If a file or a page doesn't load, the user already has a message.
    if (error instanceof ApiError) toast(error.msg)
  }
}

export const openMall = (detailId?: string) => withFailureToast('多租户商城', async (isOnTop) => {
  const uid = await userPhone()
  // A stored token with no phone number gets a different message from a missing token.
  if (!uid) return toast(store.token ? '无法获取用户信息' : '请先登录')
  const { buildMerchantMallUrl } = await loadModule(() => import('@/services/links/thirdPartyAuth'))
  const merchant = { merchantCode: MALL_MERCHANT_CODE, detailId }
  // The phone number and the module may take a while, so nothing opens if the user has moved to
  // another page by then.
  if (isOnTop()) await openInWebview(buildMerchantMallUrl({ baseUrl: MALL_URL, uid, ...merchant }), title, { merchant })
})

export function openMallEntry() {
  console.info('[多租户商城] 用户点击商城入口')
  // A guest's URL carries the merchant code but no user id.
  return store.token ? openMall() : openInWebview(appendUrlQuery(MALL_URL, { merId: MALL_MERCHANT_CODE }), title)
}

function openScannedProduct({ detailId, code }: { detailId?: string, code?: string }) {
  console.info('扫码返回给首页的数据：', { detailId, code })
  if (!detailId || !code) return toast('二维码无效')
  // This comes before the merchant check, so a guest lands at the mall's entry and the scanned
  // product is dropped.
  if (!store.token) return openMallEntry()
  // Both sides become strings, so a code 12 from one source equals '12' from the other.
  return String(code) === String(MALL_MERCHANT_CODE) ? openMall(detailId) : toast('二维码无效！')
}

/**
 * `keys` lists the scanned parameters that are passed on to the mall; others in the QR code are
 * left out.
 */
const sharedPages = {
  groupBuy: { path: '/pages/activity/status/index', keys: ['gt', 'pt', 'rd', 'sd', 'orderNo'] },
  statusPage: { path: '/pages/activity/status/index', keys: ['gt', 'pt', 'rd', 'sd', 'orderNo'] },
  productShare: { path: '/pages/goods/goods_details/index', keys: ['id', 'sd', 'mt', 'gd'] },
}

/** Anybody can make a QR code, and the site gets the user's token, so only the mall's own host is allowed. */
function findMallOrigin(origin: string) {
  const mall = new URL(MALL_URL)
  // A link that names no origin uses the configured mall. The empty string below means refusal,
  // and the caller turns it into a message.
  if (!origin) return mall.origin
  const site = parseUrl(origin)
  return site?.hostname === mall.hostname && site.protocol === mall.protocol ? site.origin : ''
}

const openMallShareLink = ({ type, params, origin }: MallShareLink) => withFailureToast('多租户商城-拼团', async (isOnTop) => {
  if (!store.token) {
    toast('请先登录')
    await wait(1500)
    return isOnTop() ? push('/pagesSub/login/login') : undefined
  }
  const uid = await userPhone()
  if (!uid) return toast('无法获取用户信息')
  const site = findMallOrigin(origin)
  if (!site) return toast('二维码无效')
  const { generateMerchantToken } = await loadModule(() => import('@/services/links/thirdPartyAuth'))
  const merchant = { merchantCode: MALL_MERCHANT_CODE }
  const token = generateMerchantToken({ uid, ...merchant })
  const { path, keys } = sharedPages[type]
  const query = buildQueryString([['token', token], ...keys.map((key): [string, unknown] => [key, params[key]])])
  // This check follows the last wait before opening, so it also covers the time spent loading the
  // module.
  if (!isOnTop()) return
  // The query is left out of the log because it contains the user's token.
  console.info('[多租户商城-拼团] webview URL:', site + path)
  await openInWebview(`${site}${path}?${query}`, title, { merchant })
})

export const scanFromHome = () => scanQrCode({ scanDetailResult: openScannedProduct, scanGroupBuyResult: openMallShareLink })
