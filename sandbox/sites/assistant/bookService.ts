/*
 * Ranks the service catalogue against a wish, then leads the user from a service to an order and
 * its payment. bookService asks for service, specification, address and time in turn, keeps the
 * last two and a coupon in choices, and repeats a confirmation until the server returns an order
 * id. It then hands over to awaitPayment, which can also start from an existing order id. Each
 * round there reads the order again, so its status comes from the server and not from the user's
 * words.
 */
import dayjs from 'dayjs'
import { isDeepStrictEqual } from 'node:util'
import type { AvailableCoupon } from '../../../src/api/coupon.ts'
import type { ServiceOffering } from '../../../src/api/service.ts'
import type { ServiceOrder } from '../../../src/api/serviceOrder.ts'
import { amountIn, toCents, toMoney } from '../../../src/utils/money.ts'
import { slotsOf } from '../../features/catalogue/catalogue.ts'
import { photoOf } from '../../ground/pictures.ts'
import type { World } from '../../world.ts'
import { askUser, card, doing, reasonOf, say, type Flow, type UserInput, type FlowContext } from './flow.ts'

const orders = '/app/biz/benefit/userOrder'
/** Chinese has no spaces between words, so texts are compared by pairs of letters. */
const letterPairs = (text: string) => new Set([...text].slice(1).map((letter, index) => text[index] + letter))
/**
 * Leaves only the words that tell services apart: 我想约个保洁 loses 我想, 约 and 个, and 保洁 remains. Longer
 * forms such as 想要 stand before 想, because the first alternative that fits is taken.
 */
const fillerWords = /我?(想要|需要|想|要|帮我|帮忙|麻烦|请问|请|有没有|预约|预定|预订|约|找|订|做|一下|一次|个人?|家里的?|上门|服务|师傅|阿姨|可以|怎么|吗|的|了|[，。？！?,.!\s])/g

export async function findServices({ callServer, request }: FlowContext, wish: string) {
  // The ranking happens here and not on the server, so only services on this one large page can be
  // found.
  const { rows } = await callServer<{ rows: ServiceOffering[] }>('GET', '/app/service/queryServiceInfoList', {
    communityId: request.houseInfo?.communityId, pageNum: 1, pageSize: 500,
  })
  const words = wish.replace(fillerWords, '')
  const wantedPairs = [...letterPairs(words)]
  // A pair of letters counts 3 in the title or menu name, otherwise 1 in the overview. A title
  // that the wish contains whole adds 10, and otherwise each shared letter adds 0.1, which mostly
  // breaks ties. For 保洁, a service called 日常保洁 gets 3 + 0.2 = 3.2, while one with the pair only in
  // its overview gets 1 and is dropped below.
  const scoreOf = ({ title, menuName = '', overview = '' }: ServiceOffering) => {
    const [names, texts] = [letterPairs(`${title} ${menuName}`), letterPairs(overview)]
    const titleScore = wish.includes(title) ? 10 : [...words].filter(letter => title.includes(letter)).length / 10
    return wantedPairs.reduce((sum, pair) => sum + (names.has(pair) ? 3 : texts.has(pair) ? 1 : 0), titleScore)
  }
  const scored = rows.map(row => ({ row, score: scoreOf(row) })).toSorted((a, b) => b.score - a.score)
  return scored.filter(({ score }) => score >= 3).slice(0, 4).map(({ row }) => row)
}

const priceOf = ({ charges = [] }: ServiceOffering) => `¥${charges[0]?.chargesValue ?? 0}起`

/**
 * Without stock control the card gets only opening hours. With it, the slots of 15 days are
 * listed, today included, and slotLabel becomes timeRange, the name that askTime reads back.
 */
function slotsOfService(world: World, { id, stockControlEnabled }: ServiceOffering) {
  if (stockControlEnabled !== 'Y') return { options: { fallbackSlots: true, businessStart: '08:30', businessEnd: '18:30' } }
  const days = Array.from({ length: 15 }, (_, day) => dayjs().add(day, 'day').format('YYYY-MM-DD'))
  return {
    slots: days.flatMap(date => slotsOf(world, id, date).map(({ slotLabel, ...slot }) => ({ date, timeRange: slotLabel, ...slot }))),
  }
}

interface Choices { address?: UserInput['data'], time?: UserInput['data'], coupon?: AvailableCoupon }

/**
 * Needs at least one found service, as found[0] supplies the next text.
 */
export async function* bookService(context: FlowContext, found: ServiceOffering[]): Flow {
  const { world, callServer } = context
  // A video cannot serve as a cover picture, so an mp4 address is replaced by a photo. The quick
  // reply contains the full title, which is what the reader below looks for.
  const services = found.map(({ title, overview, coverImageUrl, charges }) => ({
    name: title, overview, coverImageUrl: /\.mp4$/.test(coverImageUrl ?? '') ? photoOf('spray-bottle', '600x450') : coverImageUrl,
    charges, priceTag: priceOf({ charges } as ServiceOffering), quickReplies: [{ label: '立即预约', content: `预约${title}` }],
  }))
  const chosen = yield* askUser({
    frames: [doing('正在查询服务目录…'), say(`为您找到 ${found.length} 项服务，点开可以看详情和收费标准：`), card('shopping_guide', { services })],
    state: 'service', next: `预约${found[0].title}`,
  }, ({ text }) => found.find(({ title }) => text.includes(title)))

  const specs = chosen.charges!.map(({ id, chargesKey, chargesValue }) => ({
    id, name: chargesKey, price: chargesValue,
    params: { menuId: Number(chosen.menuId), specificationIds: [Number(id)], coupon: null, selectedFieldData: {} },
  }))
  // A tapped specification brings its params back and must equal them in full, while spoken words
  // only have to contain its name.
  const spec = yield* askUser({
    frames: [say(`好的，**${chosen.title}**。请选择规格：`), card('spec_select', { serviceName: chosen.title, specs })],
    state: 'spec', next: specs[0].name,
  }, ({ text, params }) => specs.find(spec => 'menuId' in params ? isDeepStrictEqual(spec.params, params) : text.includes(spec.name)))

  const choices: Choices = {}
  // Kept as a generator so that the confirmation loop can ask again. The card shows only the
  // default address, but the hint depends on whether there are any addresses at all. Words alone
  // are not enough: the reader wants the address data and its phone number in the text.
  const askAddress = async function* () {
    const addresses = await callServer<UserInput['data'][]>('GET', '/app/userAddressManage/list')
    choices.address = yield* askUser({
      frames: [say('请问在哪里服务？'), card('address_input', {
        defaultAddressHint: addresses.length ? '常用地址' : '您还没有保存的地址，可以在地图上选一个',
        addresses: addresses.filter(({ isDefault }) => isDefault === '1').map(one => ({
          ...one, address: `${one.address} ${one.doorNumber}`,
        })),
        interaction: { defaultPrompt: '联系人：{contactPerson}，手机号：{contactPhone}，地址：{address}' },
      })],
      state: 'address',
    }, ({ text, data }) => data.address && text.includes(data.contactPhone) ? data : undefined)
  }
  const askTime = async function* (question = '请问什么时候上门？') {
    choices.time = yield* askUser({
      frames: [say(question), card('time_select', {
        serviceName: chosen.title, appointmentAdvanceHours: 2, ...slotsOfService(world, chosen),
        interaction: { defaultPrompt: '{appointmentDate} {timeRange} 上门' },
      })],
      state: 'time',
    }, ({ text, data }) => data.appointmentDate && text.includes(data.timeRange) ? data : undefined)
  }
  yield* askAddress()
  yield* askTime()

  // An empty id means that nothing is ordered yet. Address and time must be answered before this
  // loop, since the summary and the order are built from them.
  let orderId = ''
  while (!orderId) {
    // Read anew in each round, so that a changed address, time or coupon shows in the next
    // summary.
    const { address = {}, time = {}, coupon } = choices
    const offered = await callServer<AvailableCoupon[]>('GET', `${orders}/availableCoupons`, { specificationId: spec.id })
    const coupons = offered.filter(({ usable }) => usable)
    // A plain yield, so an unclear reply just brings the summary back. A price that amountIn
    // cannot read is shown as it is. Otherwise the discount comes off: 120 less 20 gives 100.
    const said: UserInput = yield {
      frames: [say(coupon ? `已为您使用**${coupon.couponName}**，请再核对一下：` : '请核对订单信息：'), card('order_confirm', {
        orderSummary: {
          serviceName: chosen.title, specName: spec.name,
          totalAmount: amountIn(spec.price) === undefined ? spec.price : toMoney(toCents(spec.price) / 100 - (coupon?.discountAmount ?? 0)),
          contactPerson: address.contactPerson, contactPhone: address.contactPhone, address: address.address,
          appointmentTime: `${time.appointmentDate} ${time.timeRange}`,
          couponAvailable: !coupon && coupons.length > 0, availableCouponCount: coupons.length,
        },
        quickReplies: [{ label: '修改地址', content: '修改地址' }, { label: '修改时间', content: '修改时间' }],
      })],
      state: 'order', next: '确认',
    }
    // Changes are tested before consent, because 好，换个时间 contains 好 and would otherwise place the
    // order.
    if (/地址/.test(said.text)) yield* askAddress()
    else if (/时间/.test(said.text)) yield* askTime()
    else if (/优惠券/.test(said.text)) choices.coupon = coupons[0]
    else if (/确认|下单|好|可以|是的/.test(said.text)) {
      // A refused order leaves orderId empty. The user picks another time, hears the reason in the
      // question, and then confirms again with the same address and coupon.
      try {
        orderId = await callServer<string>('POST', orders, {
          specificationId: spec.id, ...address, appointmentTime: `${time.appointmentDate} ${time.timeRange}`,
          appointmentDate: time.appointmentDate, slotConfigId: time.slotConfigId, userCouponId: coupon?.id,
        })
      } catch (error) {
        yield* askTime(`${reasonOf(error)}。请换个时间：`)
      }
    }
  }
  return yield* awaitPayment(context, orderId)
}

export async function* awaitPayment({ callServer }: FlowContext, orderId: string, wish?: string): Flow {
  for (;;) {
    // Cancelling comes before the order is read, so that the same round already reports the new
    // status.
    if (wish?.includes('取消')) await callServer('POST', `${orders}/cancelOrder`, { id: orderId, cancelReason: '不需要了' })
    const order = await callServer<ServiceOrder>('GET', `${orders}/${orderId}`)
    const { appointmentStatus, serviceName, realMoney, appointmentTime } = order
    if (appointmentStatus === '0') return { frames: [say('这笔订单已经取消了。需要的话，再说一次想约什么就好。')] }
    // Past this point 0 is excluded, and every status except 1 is reported as paid.
    if (appointmentStatus !== '1') {
      return { frames: [say(`**${serviceName}**已支付成功，服务人员会在 ${appointmentTime} 上门。[查看订单](/pagesOrder/orderDetail?orderId=${orderId})`)] }
    }
    // The suggested replies walk through both branches: 去支付 contains 支付 and gets the link, then
    // 付好了 does not, so an order that is still unpaid shows the card again.
    const said = yield wish?.includes('支付')
      ? {
          frames: [say(`订单为您保留着，点这里付款：[支付 ¥${realMoney}](/pagesOrder/orderDetail?orderId=${orderId})\n\n付好后告诉我一声就行。`)],
          state: 'payment', next: '付好了',
        }
      : {
          frames: [
            say(wish ? '订单还没有支付：' : '订单已提交，请在 15 分钟内完成支付：'),
            card('payment', { serviceName, orderId, orderAmount: realMoney, orderMoney: realMoney }),
          ],
          state: 'payment', next: '去支付',
        }
    wish = said.text
  }
}
