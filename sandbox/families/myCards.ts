/*
 * Keeps the service cards that users own and lets them spend the uses. A card stores only its
 * package, its dates and the uses spent; what is left, its status and its items are worked out
 * from the package and the catalogue on each call. Cards come from the seeded list or from an
 * exchange code, and booking a visit creates an order and then counts one use.
 */
import dayjs from 'dayjs'
import type { CardOrder, CardOrderItem } from '../../src/api/cardOrder.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../http.ts'
import { perWorld, type World } from '../world.ts'
import { createOrder, timeFormat } from './serviceOrders.ts'
import { exchangeCodes, packageCategories, servicePackages } from './servicePackages.ts'
import { catalogueOf } from './services.ts'

interface StoredCard {
  id: string
  userId: string
  packageId: string
  purchaseTime: string
  invalidEndDate: string
  /** The uses spent, by the name of the service. */
  used: Record<string, number>
  /**
   * Set only on cards got with a code; its presence in the list is what marks the code as spent.
   */
  exchangeCode?: string
}

const validDays = 180
/**
 * The card runs to the end of the day, 180 days after the purchase. Bought 20 days ago it has 160
 * days left; bought 210 days ago it ran out 30 days ago.
 */
const card = (id: number, userId: string, packageId: string, daysAgo: number, used = {}): StoredCard => ({
  id: `88${id}`, userId, packageId, used, purchaseTime: dayjs().subtract(daysAgo, 'day').format(timeFormat),
  invalidEndDate: dayjs().add(validDays - daysAgo, 'day').endOf('day').format(timeFormat),
})

/** What people own; the latest one first. */
export const cardsOf = perWorld((): StoredCard[] => [
  card(5, '1', '1', 20, { 日常保洁: 2 }), card(4, '1', '5', 178), card(3, '2', '6', 9),
  card(2, '1', '3', 90, { 衣橱整理: 1 }), card(1, '1', '4', 210, { 挂机空调清洗: 2 }),
])

/**
 * The `!` relies on each card's `packageId` being in `servicePackages`; an unknown one would make
 * the callers throw.
 */
const packageOf = ({ packageId }: StoredCard) => servicePackages.find(({ id }) => id === packageId)!
const isExpired = ({ invalidEndDate }: StoredCard) => dayjs(invalidEndDate).isBefore(dayjs())
/**
 * Adds up what is left of all items. Services that were never used have no entry in `used`, so
 * they count as 0.
 */
const usesLeft = (card: StoredCard) =>
  packageOf(card).servicePackageItemList.reduce((all, { name, quantity }) => all + quantity - (card.used[name] ?? 0), 0)
const isUsable = (card: StoredCard) => !isExpired(card) && usesLeft(card) > 0

/**
 * Joins the package's items to the catalogue by the service's title, so a renamed service loses
 * its link. Its item then gets an empty `serviceChargeId` and the status 无券, unless the card has
 * expired or the item is used up, which are tested first.
 */
function itemsOf(world: World, card: StoredCard) {
  return packageOf(card).servicePackageItemList.map(({ name, quantity }): CardOrderItem => {
    const service = catalogueOf(world).services.find(({ title }) => title === name)
    const availableNum = quantity - (card.used[name] ?? 0)
    return {
      serviceChargeId: service?.charges?.[0].id ?? '', orderId: card.id, packageId: card.packageId, num: quantity, availableNum,
      serviceName: name, spec: service?.charges?.[0].chargesKey, description: service?.overview, serviceImage: service?.serviceSources?.[0].fileUrl,
      status: isExpired(card) ? '失效' : !availableNum ? '已用' : service?.enabled === 'Y' ? '可用' : '无券',
    }
  })
}

/**
 * The status is '4' for an expired card, even if its uses are also spent, '3' for one with no uses
 * left, and empty while it can be used.
 */
function show(world: World, card: StoredCard): CardOrder {
  const { packageName, categoryId, coverImage } = packageOf(card)
  const { id, userId, packageId, purchaseTime, invalidEndDate } = card
  const { nickName, phonenumber } = world.users.find(user => user.userId === userId)!
  return {
    id, packageId, packageName, packageImage: coverImage, carouselImages: coverImage.replace('400x400', '750x420'), nickName, phonenumber,
    categoryName: packageCategories.find(category => category.id === categoryId)?.name, purchaseTime, invalidEndDate, payStatus: '3',
    remainDays: Math.max(0, dayjs(invalidEndDate).diff(dayjs(), 'day')), status: isExpired(card) ? '4' : usesLeft(card) ? '' : '3',
    infoList: itemsOf(world, card),
  }
}

export function myCards({ world, get, post }: Sandbox) {
  const cards = cardsOf(world)
  const base = '/app/biz/benefit/servicePackageOrder'
  const ofUser = ({ user }: Call) => cards.filter(({ userId }) => userId === user.userId)

  // Searches only the caller's cards, so another user's card is refused like a missing one.
  function own(call: Call, id: unknown) {
    const card = ofUser(call).find(card => card.id === String(id))
    if (!card) throw new Refusal('卡券不存在')
    return card
  }

  get(`${base}/myAvailableCount`, call => ofUser(call).filter(isUsable).length)
  // Only the type 失效卡券 lists expired and used-up cards; any other value, or none, lists the usable
  // ones.
  get(`${base}/mylist`, call =>
    pageOf(ofUser(call).filter(card => isUsable(card) === (call.query.type !== '失效卡券')).map(card => show(world, card)), call.query))
  get(`${base}/:id`, call => show(world, own(call, call.params.id)))
  get(`${base}/exchangePackage`, ({ user, query: { exchangeCode } }) => {
    const packageId = exchangeCodes.get(exchangeCode)
    if (!packageId) throw new Refusal('兑换码不存在')
    // Looks through the cards of all users, so a code works once in the whole world and not once
    // per user.
    if (cards.some(card => card.exchangeCode === exchangeCode)) throw new Refusal('兑换码已使用')
    // Cards are never removed here, so the length gives a new id: after the five seeded cards, 881
    // to 885, comes 886.
    cards.unshift({ ...card(cards.length + 1, user.userId, packageId, 0), exchangeCode })
  })

  /** A visit paid with one use of the card. */
  post('/app/biz/benefit/userOrder/addByPackage', (call) => {
    const card = own(call, call.body.packageOrderId)
    const item = itemsOf(world, card).find(({ serviceChargeId }) => serviceChargeId === call.body.specificationId)
    // Also refuses a specification that isn't on this card, because `item` is then undefined.
    if (item?.status !== '可用') throw new Refusal('该服务项目已不可用')
    // Comes before the use is counted, so the card loses nothing if `createOrder` throws. The
    // coupon id stands after the spread and replaces one sent by the app.
    const order = createOrder(world, call.user.userId, { ...call.body, userCouponId: '' })
    // Counted under the service's name, the same key that `usesLeft` and `itemsOf` read. A card
    // with 日常保洁 at 2 goes to 3.
    card.used[item.serviceName!] = (card.used[item.serviceName!] ?? 0) + 1
    // The card has already paid for the visit, so the amounts that `createOrder` set are
    // overwritten with 0.
    Object.assign(order, { orderMoney: 0, realMoney: 0, prepayment: 0, orderMethod: '2', appointmentStatus: '2', payStatus: '3', movedAt: Date.now() })
    return order.id
  })
}
