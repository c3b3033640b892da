/*
 * Imitates a catering platform where a stall takes money from a resident's wallet. The site reads
 * the JSON body, finds the phone number in its token, checks tenant and user, and calls the entry
 * of `answers` for the path. Results are sent with code "0"; whatever is thrown becomes code "500"
 * with a message.
 */
import { sendMessage } from '../ground/messages.ts'
import { changeBalance } from '../features/payment/wallet.ts'
import { readBody, Refusal, type Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import type { World } from '../world.ts'
import { readToken } from './webPage.ts'

const tenant = '1'
const stalls = [{ stallId: 31, stallName: '云庭食堂 · 热菜档口', canteenId: 3, regionId: '0101', mealType: 'lunch', remark: '' }]
const staffPhone = '13800000007'

interface Sent { token: string, tenantId: string, orderAmount: number, stallId: number | string }

/**
 * The keys are paths without the prefix. The site has already found a user for `phone`, so the
 * entries may rely on one.
 */
const answers: Record<string, (world: World, phone: string, sent: Sent) => object> = {
  '/stallAdmin/stalls': (_world, phone) => ({ data: { stalls: phone === staffPhone ? stalls : [] } }),
  '/onsiteOrder/verify'(world, phone, { orderAmount, stallId }) {
    // The ID may arrive as a number or as text, so 31 and "31" must both match.
    const stall = stalls.find(stall => String(stall.stallId) === String(stallId))
    if (!stall) throw new Refusal('档口不存在')
    // Written as a negation so that a missing amount or NaN is refused too. Exactly 500 is
    // accepted, 0 is not.
    if (!(orderAmount > 0 && orderAmount <= 500)) throw new Refusal('订单金额不正确')
    const { userId } = world.userOfPhone(phone)!
    // Comes before the message, so a refused payment doesn't announce one.
    changeBalance(world, userId, 'pay', stall.stallName, -orderAmount)
    sendMessage(world, userId, {
      title: '餐饮消费', content: `${stall.stallName}收款${orderAmount.toFixed(2)}元`, path: '/pagesSub/mime/wallet/balanceRecord',
    })
    return { message: '收款成功' }
  },
}

export function cateringPlatform({ world, site }: Sandbox) {
  const prefix = '/catering-platform/app/thirdPlatform'
  site(prefix, async (request, response, { pathname }) => {
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    const end = (code: string, body: object) => response.end(JSON.stringify({ code, ...body }))
    try {
      const sent: Sent = await readBody(request)
      const phone = String(readToken(sent.token ?? '', settings.VITE_PARTNER_KEY, settings.VITE_PARTNER_IV)?.phone)
      if (sent.tenantId !== tenant || !world.userOfPhone(phone)) throw new Refusal('身份校验失败')
      end('0', answers[pathname.slice(prefix.length)](world, phone, sent))
    } catch (error) {
      end('500', { message: error instanceof Refusal ? error.msg : '系统繁忙' })
    }
  })
}
