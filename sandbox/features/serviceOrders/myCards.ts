/*
 * Covers what a user does with cards already owned: counting and listing them, redeeming a gift
 * code and booking a visit. It works on the cards kept by `cardOrders.ts`, and a booking changes
 * both sides, spending a use of the card and creating a service order.
 */
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { addCard, cardsOf, isBought, isForOneVisit, isUsable, itemsOf, ownCard, ownCards, showCard } from './cardOrders.ts'
import { createOrder } from './serviceOrders.ts'
import { exchangeCodes } from './servicePackages.ts'

export function myCards({ world, get, post }: Sandbox) {
  const base = '/app/biz/benefit/servicePackageOrder'

  get(`${base}/myAvailableCount`, call => ownCards(world, call).filter(isUsable).length)
  get(`${base}/mylist`, (call) => {
    // Unpaid, refunding and refunded cards appear under neither type. Paid ones that are expired
    // or used up count as '失效卡券'.
    const cards = ownCards(world, call).filter(card => isBought(card) && isUsable(card) === (call.query.type !== '失效卡券'))
    return pageOf(cards.map(card => showCard(world, card)), call.query)
  })
  get(`${base}/exchangePackage`, ({ user, query: { exchangeCode } }) => {
    const packageId = exchangeCodes.get(exchangeCode)
    if (!packageId) throw new Refusal('兑换码不存在')
    // Looks through the cards of all users, so a code works once per world.
    if (cardsOf(world).some(card => card.exchangeCode === exchangeCode)) throw new Refusal('兑换码已使用')
    addCard(world, user.userId, packageId, { exchangeCode })
  })

  post('/app/biz/benefit/userOrder/addByPackage', (call) => {
    const card = ownCard(world, call, call.body.packageOrderId)
    const item = itemsOf(world, card).find(({ serviceChargeId }) => serviceChargeId === call.body.specificationId)
    if (item?.status !== '可用') throw new Refusal('该服务项目已不可用')
    // Comes before the use is counted, so a booking refused here costs nothing. The empty
    // `userCouponId` replaces any coupon sent.
    const order = createOrder(world, call.user.userId, { ...call.body, userCouponId: '' })
    card.used[item.serviceName!] = (card.used[item.serviceName!] ?? 0) + 1
    Object.assign(order, {
      orderMoney: 0, realMoney: 0, prepayment: 0, payWay: '9', orderMethod: '2', cardOrderId: card.id,
      appointmentStatus: '2', payStatus: '3', movedAt: Date.now(), followedAs: isForOneVisit(card) ? card.id : undefined,
    })
    return order.id
  })
}
