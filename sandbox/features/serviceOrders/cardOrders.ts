/*
 * Keeps the service cards of each world and handles buying, paying, cancelling and refunding them.
 * A card is ordered unpaid, then becomes paid or cancelled, and a paid card can move on to
 * refunding and refunded. No timer drives the deadlines: `cardsNow` applies those that have passed
 * whenever cards are read for a user, so handlers must go through it, `ownCards` or `ownCard`.
 * Remaining uses aren't stored but computed from the package's quantities and the card's `used`
 * counts.
 */
import dayjs from 'dayjs'
import type { CardOrder, CardOrderItem } from '../../../src/features/serviceOrders/api/cardOrder.ts'
import { FullAnswer, pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { cancelPayment, isPaymentPending, startPayment, type Payment } from '../../ground/payments.ts'
import { roundToCents, serviceOrdersOf, timeFormat } from './serviceOrders.ts'
import { packageCategories, serviceOfItem, servicePackages } from './servicePackages.ts'
import { changeBalance } from '../payment/wallet.ts'
import { countFrom, findOrRefuse } from '../../ground/records.ts'

/**
 * The payment fields are partial because an unpaid card has none until `onPaid` copies them in.
 */
interface StoredCard extends Partial<Payment> {
  id: string
  userId: string
  packageId: string
  buyQuantity: number
  orderMoney: number
  payStatus: string
  purchaseTime: string
  /**
   * Missing until the card is paid, because its validity starts then.
   */
  invalidEndDate?: string
  /** For each service, by its name: how many uses have been spent. */
  used: Record<string, number>
  exchangeCode?: string
  /**
   * Epoch milliseconds. It is 0 on cards that never waited for payment.
   */
  payBefore: number
  refundMoney?: number
  refundingSince?: number
}

/** The values of `payStatus`. */
const [unpaid, cancelled, paid, refunded, refunding] = ['1', '2', '3', '4', '5']

const timeToPay = 15 * 60000
/**
 * Extra time after the deadline before an unpaid card is cancelled. Payment can no longer be
 * started in this minute, but one already under way can still finish.
 */
const grace = 60000
const timeToRefund = 60000

/**
 * Relies on each stored card naming an existing package, so removing a package from
 * `servicePackages` while cards use it would break nearly every function here.
 */
const packageOf = ({ packageId }: Pick<StoredCard, 'packageId'>) => servicePackages.find(({ id }) => id === packageId)!
/**
 * The first day counts as a full day, hence the minus one: 30 days from the 1st end on the 30th,
 * at the end of the day.
 */
const endOf = (card: Pick<StoredCard, 'packageId'>, from = dayjs()) =>
  from.add(packageOf(card).validityDays - 1, 'day').endOf('day').format(timeFormat)

/**
 * Makes a paid card for the starting data. `bought(5, '1', '1', 20, …)` gives user '1' card '885'
 * for package '1', bought 20 days ago.
 */
const bought = (id: number, userId: string, packageId: string, daysAgo: number, used = {}): StoredCard => {
  const from = dayjs().subtract(daysAgo, 'day')
  return {
    id: `88${id}`, userId, packageId, used, buyQuantity: 1, orderMoney: packageOf({ packageId }).price, payStatus: paid, payBefore: 0,
    purchaseTime: from.format(timeFormat), invalidEndDate: endOf({ packageId }, from), payChannel: '1', channelCode: 'WECHAT',
  }
}

export const cardsOf = perWorld((): StoredCard[] => [
  bought(3, '2', '6', 9), bought(5, '1', '1', 20, { 日常保洁: 2 }), bought(2, '1', '3', 90, { 衣橱整理: 1 }),
  bought(4, '1', '5', 178), bought(1, '1', '4', 210, { 挂机空调清洗: 2 }),
])

const nextNumber = countFrom(100001)

/**
 * Without `more`, the card is free and already paid, as a gift code needs. A purchase overrides
 * this with a price, the unpaid status and a deadline.
 */
export function addCard(world: World, userId: string, packageId: string, more: Partial<StoredCard>) {
  const card: StoredCard = {
    id: `${dayjs().format('YYYYMMDD')}${nextNumber(world)}`,
    userId, packageId, buyQuantity: 1, orderMoney: 0, payStatus: paid, used: {}, payBefore: 0,
    purchaseTime: dayjs().format(timeFormat), ...more,
  }
  if (card.payStatus === paid) card.invalidEndDate = endOf(card)
  cardsOf(world).unshift(card)
  return card
}

/**
 * The payment is started, looked up and cancelled under this name, so all three must use it.
 */
const tradeOf = ({ id }: StoredCard) => `card${id}`
const secondsLeft = ({ payBefore }: StoredCard) => Math.max(0, Math.floor((payBefore - Date.now()) / 1000))
const isExpired = ({ invalidEndDate }: StoredCard) => dayjs(invalidEndDate).isBefore(dayjs())
/**
 * A service with quantity 4 on a card bought twice, with 3 uses spent, adds 4 × 2 − 3 = 5.
 */
const usesLeft = (card: StoredCard) => packageOf(card).servicePackageItemList
  .reduce((all, { name, quantity }) => all + quantity * card.buyQuantity - (card.used[name] ?? 0), 0)
/**
 * Checks the counts, not the keys, because refunding a visit lowers a count to 0 and leaves its
 * key behind.
 */
const isUnused = ({ used }: StoredCard) => !Object.values(used).some(Boolean)
export const isBought = ({ payStatus }: StoredCard) => payStatus === paid
export const isUsable = (card: StoredCard) => isBought(card) && !isExpired(card) && usesLeft(card) > 0

function cancel(world: World, card: StoredCard) {
  if (card.payStatus !== unpaid) throw new Refusal('订单状态已变化，请刷新后重试')
  cancelPayment(world, tradeOf(card))
  card.payStatus = cancelled
}

/**
 * Only a card paid from the balance changes the wallet here. `refundMoney` is set by
 * `applyRefund`, before the card can get this far.
 */
function finishRefund(world: World, card: StoredCard) {
  card.payStatus = refunded
  if (card.channelCode === 'BALANCE') changeBalance(world, card.userId, 'refund', `${packageOf(card).packageName} · 退款`, card.refundMoney!)
}

function cardsNow(world: World) {
  for (const card of cardsOf(world)) {
    // An abandoned order is cancelled 16 minutes after it was made, 15 to pay and one of grace,
    // unless a payment is still pending. The status test also keeps `cancel` from throwing, which
    // would fail the whole read.
    if (card.payStatus === unpaid && Date.now() > card.payBefore + grace && !isPaymentPending(world, tradeOf(card))) cancel(world, card)
    if (card.payStatus === refunding && Date.now() > card.refundingSince! + timeToRefund) finishRefund(world, card)
  }
  return cardsOf(world)
}

export const ownCards = (world: World, { user }: Call) => cardsNow(world).filter(({ userId }) => userId === user.userId)

/**
 * Someone else's card gets the same refusal as one that doesn't exist.
 */
export function ownCard(world: World, call: Call, id: unknown) {
  return findOrRefuse(ownCards(world, call), id, '卡券不存在')
}

export function itemsOf(world: World, card: StoredCard) {
  return packageOf(card).servicePackageItemList.map((item): CardOrderItem => {
    const service = serviceOfItem(world, item)
    const availableNum = item.quantity * card.buyQuantity - (card.used[item.name] ?? 0)
    // The order of the status cases matters: an unpaid or expired card makes each service '失效',
    // even one with uses left. Next comes '已用' for no uses left, and only then is the service
    // itself checked. Booking accepts '可用' alone.
    return {
      serviceChargeId: service?.charges?.[0].id ?? '', orderId: card.id, packageId: card.packageId, num: item.quantity, availableNum,
      serviceName: item.name, spec: service?.charges?.[0].chargesKey, description: service?.overview,
      serviceImage: service?.serviceSources?.[0].fileUrl,
      status: !isBought(card) || isExpired(card) ? '失效' : !availableNum ? '已用' : service?.enabled === 'Y' ? '可用' : '无券',
    }
  })
}

function visitOf(world: World, { id }: StoredCard) {
  const visit = serviceOrdersOf(world).find(({ singleVisitCardId }) => singleVisitCardId === id)
  if (!visit) return {}
  const { appointmentStatus, appointmentTime, address, ratingStars, commentContent, commentTime } = visit
  return { appointmentStatus, appointmentTime, address, ratingStars, commentContent, commentTime }
}
/**
 * Counts all uses bought, not those left: one service with quantity 1 qualifies, but the same
 * package bought twice gives 2 and doesn't.
 */
export const isForOneVisit = (card: StoredCard) =>
  packageOf(card).servicePackageItemList.reduce((all, { quantity }) => all + quantity * card.buyQuantity, 0) === 1

export function showCard(world: World, card: StoredCard): CardOrder {
  const { packageName, categoryId, coverImage, carouselImages } = packageOf(card)
  const { id, userId, packageId, buyQuantity, orderMoney, payStatus, purchaseTime, invalidEndDate, refundMoney } = card
  // The card's owner must exist in `world.users`, or this throws.
  const { nickName, phonenumber } = world.users.find(user => user.userId === userId)!
  // `remainDays` rounds up, so 1.2 days show as 2, and stops at 0. For `status`, expiry comes
  // first: an expired card with no uses left gets '4', not '3'.
  return {
    id, packageId, packageName, packageImage: coverImage, packageCoverImage: coverImage, carouselImages, nickName, phonenumber,
    categoryName: packageCategories.find(category => category.id === categoryId)?.name, enabled: 'Y',
    buyQuantity, orderMoney, realMoney: orderMoney, refundMoney, payStatus, payWay: card.payChannel, channelCode: card.channelCode,
    payTimeOutCountDown: payStatus === unpaid ? secondsLeft(card) : undefined, purchaseTime, invalidEndDate,
    remainDays: Math.max(0, Math.ceil(dayjs(invalidEndDate).diff(dayjs(), 'day', true))),
    status: isExpired(card) ? '4' : usesLeft(card) ? '' : '3',
    infoList: itemsOf(world, card), ...visitOf(world, card),
  }
}

export function cardOrders({ world, get, post }: Sandbox) {
  Object.assign(dictionariesOf(world), {
    service_package_cancel_reason: { 1: '暂时不需要了', 2: '买错了卡券', 3: '想换一张卡券', 4: '价格不合适', 5: '其他' },
    package_order_refund_reason: { 1: '暂时用不上', 2: '买错了卡券', 3: '约不到合适的时间', 4: '其他' },
  })
  const base = '/app/biz/benefit/servicePackageOrder'

  post(`${base}/addPackageOrder`, (call) => {
    const { packageId, buyQuantity } = call.body
    const offer = servicePackages.find(({ id }) => id === String(packageId))
    if (!offer) throw new Refusal('卡券不存在或已下架')
    // Numeric strings are refused too, because `Number.isInteger('2')` is false.
    if (!(Number.isInteger(buyQuantity) && buyQuantity > 0)) throw new Refusal('请选择购买数量')
    // Cards from gift codes cost nothing, and don't count.
    const ordersToday = ownCards(world, call).filter(card => card.packageId === offer.id && card.orderMoney && card.payStatus !== cancelled
      && dayjs(card.purchaseTime).isSame(dayjs(), 'day'))
    // Orders still unpaid count towards the limit, while cancelled ones free their share. With a
    // limit of 2 and 1 bought today, 1 more passes but 2 more make 3 and are refused.
    const boughtToday = ordersToday.reduce((all, card) => all + card.buyQuantity, 0)
    if (boughtToday + buyQuantity > offer.dailyUserLimit) throw new Refusal(`该卡券每人每日限购${offer.dailyUserLimit}张`)
    return addCard(world, call.user.userId, offer.id, {
      buyQuantity, orderMoney: roundToCents(offer.price * buyQuantity), payStatus: unpaid, payBefore: Date.now() + timeToPay,
    }).id
  })

  get(`${base}/list`, (call) => {
    // Called for its effect on the stored cards. Without it, the list could show overdue orders as
    // unpaid, because the next line reads `cardsOf` directly.
    cardsNow(world)
    const page = pageOfUserRecords(cardsOf(world), call, 'payStatus').fields
    return new FullAnswer({ ...page, rows: (page.rows as StoredCard[]).map(card => showCard(world, card)) })
  })
  get(`${base}/:id`, call => showCard(world, ownCard(world, call, call.params.id)))

  get(`${base}/pay`, (call) => {
    const card = ownCard(world, call, call.query.orderId)
    if (card.payStatus === cancelled) throw new Refusal('订单已取消')
    // Needed besides the check for cancelled orders, because an overdue card stays unpaid during
    // the grace period.
    if (card.payStatus === unpaid && !secondsLeft(card)) throw new Refusal('订单已超时，请重新下单')
    const answer = startPayment(world, {
      orderNo: tradeOf(card), userId: card.userId, subject: `${packageOf(card).packageName} × ${card.buyQuantity}`, amount: card.orderMoney,
      isPaid: () => card.payStatus !== unpaid,
      // `payStatus` comes after `payment`, so no field of the payment can replace it. The end date
      // is computed at this moment, not when the order was made.
      onPaid: payment => Object.assign(card, payment, { payStatus: paid, invalidEndDate: endOf(card) }),
    }, call.query, call.origin)
    // The app loads the order by `outTradeNo`, so this must be the order's own id.
    return { ...answer, outTradeNo: card.id }
  })
  /** The app may call this up to five seconds early, because its countdown isn't exact. */
  get(`${base}/cancelOrderByZero`, (call) => {
    const card = ownCard(world, call, call.query.orderId)
    if (card.payStatus === unpaid && secondsLeft(card) > 5) throw new Refusal('订单仍可支付')
    cancel(world, card)
  })
  post(`${base}/cancelOrder`, (call) => {
    if (!call.body.cancelReason) throw new Refusal('请选择取消原因')
    cancel(world, ownCard(world, call, call.body.id))
  })

  post(`${base}/applyRefund`, (call) => {
    const card = ownCard(world, call, call.body.orderId)
    if (!isBought(card)) throw new Refusal('当前订单不可退款')
    if (!isUnused(card)) throw new Refusal('卡券中的服务已被使用，不可申请退款')
    if (!call.body.otherReason) throw new Refusal('请选择退款原因')
    // The full price goes back, because no use has been spent. The first read more than a minute
    // later completes the refund.
    Object.assign(card, { payStatus: refunding, refundMoney: card.orderMoney, refundingSince: Date.now() })
  })
}
