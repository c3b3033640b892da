/*
 * Opens an order or its payment in the mall's web page, inside the app. The address needs the
 * user's phone number, so it is built only after that has arrived.
 */
import { ApiError } from '@/api/failures'
import { envConfig } from '@/envConfig'
import { toast } from '@/platform/dialogs'
import { push, createPageCheck } from '@/platform/pages'
import { loadModule } from '@/platform/release'
import { userPhone } from '@/services/session/userPhone'
import { storeEntrance } from '@/services/links/entrance'

const { MALL_URL, MALL_ORDER_PAY_URL, MALL_ORDER_DETAIL_URL, MALL_MERCHANT_CODE: merchantCode } = envConfig

async function openMallPage(path: string, title: string, order: { orderNo?: string, payPrice?: number | string }) {
  // Created before anything is awaited, so that a user who has gone to another page meanwhile
  // isn't pulled into the mall.
  const isOnTop = createPageCheck()
  try {
    const { buildMerchantMallUrl } = await loadModule(() => import('@/services/links/thirdPartyAuth'))
    // Without MALL_URL the base stays empty; adding the path to undefined would give an address
    // that starts with "undefined".
    const url = buildMerchantMallUrl({ baseUrl: MALL_URL && MALL_URL + path, uid: await userPhone(), merchantCode, ...order })
    storeEntrance(url, { merchant: { merchantCode } })
    if (isOnTop()) await push('/pagesSub/webview/commonwebview', { url, title, orderNo: order.orderNo })
  } catch (error) {
    console.error(`跳转${title}失败:`, error)
    // If a file or a page doesn't load, the user already has a message.
    if (error instanceof ApiError) toast(error.msg)
  }
}

export const openMallOrder = (orderNo?: string) => openMallPage(MALL_ORDER_DETAIL_URL, '商城订单', { orderNo })
export const openMallPayment = (orderNo: string, payPrice?: number | string) =>
  openMallPage(MALL_ORDER_PAY_URL, '订单支付', { orderNo, payPrice })
