/**
 * Opens the payment apps through the payment provider. Their answers don't prove a payment: only the order's state shows whether the user
 * has paid.
 */
import { envConfig } from '@/envConfig'
import { appLinks } from '@/platform/appLinks'
import { cloudPay, type CloudPayAnswer } from '@/platform/cloudPay'
import { wechat } from '@/platform/wechat'
import { asRecord } from '@/utils/shapes'
import { firstText } from './answers'
import { parsePaymentPayload } from './createAnswer'
import { cancelledText, isCancellation } from './weixin'

type Params = Record<string, unknown>

function readParams(params: unknown, otherwise: string): Params {
  const record = parsePaymentPayload(params)
  if (!record) throw new Error(otherwise)
  return record
}

/** Plug-ins also report codes and English texts, which the user doesn't read. */
const chineseText = (text: string, otherwise: string) => /[一-龥]/.test(text) ? text : otherwise

/** The values aren't encoded, because the mini-program doesn't decode them. */
function miniProgramPath(params: Params) {
  const pairs = Object.entries(params).filter(([, value]) => firstText(value)).map(([key, value]) => `${key}=${value}`)
  return `pages/orderDetail/orderDetail?${pairs.join('&')}`
}

export async function launchAllinpayWechatPay(params: unknown) {
  const path = miniProgramPath(readParams(params, '通联微信支付参数无效'))
  const app = await wechat()
  if (!await app.installed()) throw new Error('当前环境不支持微信支付')
  await app.launchMiniProgram({ id: envConfig.ALLINPAY_WX_MINI_PROGRAM_ID, path, type: 0 })
    .catch(({ message = '', errMsg }) => {
      throw new Error(isCancellation(errMsg) ? cancelledText : chineseText(message, '拉起微信支付失败'))
    })
}

export async function launchAllinpayAlipay(params: unknown) {
  const payinfo = encodeURIComponent(JSON.stringify(readParams(params, '通联支付宝支付参数无效')))
  await (await appLinks()).open(
    `alipays://platformapi/startapp?appId=${envConfig.ALLINPAY_ALIPAY_APP_ID}&page=pages/orderDetail/orderDetail`
    + `&thirdPartSchema=${encodeURIComponent('wlmapp://')}&query=${encodeURIComponent(`payinfo=${payinfo}`)}`,
  )
}

export async function launchAllinpayUnionPay(params: unknown) {
  const answer = await (await cloudPay()).pay({ ...readParams(params, '通联支付参数必须是对象或合法JSON字符串'), paytype: 'unionpay' })
  if (answer?.success !== true) throw answer ?? { success: false, retErrmsg: '支付失败' } satisfies CloudPayAnswer
}

const appFields = ['outTradeNo', '__outTradeNo', 'paid', 'data', 'code', 'msg', 'message', 'success']
export const providerParams = (created: object): Params =>
  Object.fromEntries(Object.entries(created).filter(([key]) => !appFields.includes(key)))

/** The plug-in for UnionPay may answer directly, or in the field `data`. */
const partsOf = (answer: unknown) => [asRecord<Params>(asRecord<Params>(answer).data), asRecord<Params>(answer)]

function allinpayMessage(answer: unknown) {
  const texts = partsOf(answer).flatMap(({ retErrmsg, trxErrmsg, message, msg }) => [retErrmsg, trxErrmsg, message, msg])
  return firstText(...texts).trim()
}

/** The order itself may be cancelled too ("订单已取消", "order cancelled"), which is a failure. */
const saysUserCancelled = (text: string) => /用户(主动|中途|已)?取消|取消支付|支付已?取消|user.?cancel|^cancel(l?ed)?$/i.test(text)

/** Tells the user why they haven't paid. */
export function describeRefusal(answer: unknown) {
  const text = allinpayMessage(answer)
  return saysUserCancelled(text) ? cancelledText : chineseText(text, '支付失败，请重试')
}

/** The plug-in may report an error although it has opened the payment app. */
export const isAllinpayLaunched = (answer: unknown) =>
  firstText(...partsOf(answer).map(({ retCode }) => retCode)).trim() === '10000' || allinpayMessage(answer) === '操作成功'
