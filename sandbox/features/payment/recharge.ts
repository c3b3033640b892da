/*
 * Sells wallet recharges, with or without a package that adds a gift. Creating an order stores it
 * as unpaid and hands callbacks to `startPayment`; the wallet is credited only when `onPaid` runs.
 * Orders are kept per world, and the query and cancel calls find them again by code and owner.
 */
import dayjs from 'dayjs'
import type { RechargePackage } from '../../../src/features/payment/api/wallet.ts'
import { cancelPayment, startPayment, type Payment } from '../../ground/payments.ts'
import { countFrom } from '../../ground/records.ts'
import { Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { changeBalance } from './wallet.ts'

interface RechargeOrder {
  orderCode: string
  userId: string
  amount: number
  /**
   * This is the same object as in `packages`, so lowering its stock also changes what the package
   * list answers.
   */
  offer?: RechargePackage
  /** "1" means not paid yet, "2" means failed or cancelled, and "3" means paid. */
  payStatus: '1' | '2' | '3'
  payTime?: string
}

const channelNames: Record<string, string> = { WECHAT: '微信充值', ALIPAY: '支付宝充值', UNIONPAY: '云闪付充值' }

const nextNumber = countFrom(1)
const ordersOf = perWorld((): RechargeOrder[] => [])

export function recharge({ world, get, post }: Sandbox) {
  const packages: RechargePackage[] = [
    { id: '1', rechargeAmount: 100, giftAmount: 10, stockType: '0' },
    { id: '2', rechargeAmount: 200, giftAmount: 25, stockType: '0' },
    { id: '3', rechargeAmount: 300, giftAmount: 45, stockType: '1', stock: 36 },
    { id: '4', rechargeAmount: 500, giftAmount: 88.8, stockType: '1', stock: 12 },
    { id: '5', rechargeAmount: 1000, giftAmount: 200, stockType: '1', stock: 0 },
    { id: '6', rechargeAmount: 2000, giftAmount: 420, stockType: '1', stock: 5 },
  ]
  const orders = ordersOf(world)
  // Only `stockType` "1" has a limited stock; the other packages never sell out.
  const isSoldOut = ({ stockType, stock }: RechargePackage) => stockType === '1' && Number(stock) <= 0

  // An order of another user gets the same refusal as an order that does not exist.
  function findOwnOrder({ user, query }: Call) {
    const order = orders.find(({ orderCode, userId }) => orderCode === query.orderCode && userId === user.userId)
    if (!order) throw new Refusal('充值订单不存在')
    return order
  }

  // Package 2 adds two records, 200 for the recharge and 25 for the gift. The stock goes down here
  // and not when the order is created, so an order that is never paid uses none.
  function creditWallet(order: RechargeOrder, { channelCode, payTime }: Payment) {
    const { userId, amount, offer } = order
    Object.assign(order, { payStatus: '3', payTime })
    changeBalance(world, userId, 'recharge', channelNames[channelCode] ?? '在线充值', amount)
    if (!offer) return
    changeBalance(world, userId, 'gift', '充值赠送', Number(offer.giftAmount))
    if (offer.stockType === '1') offer.stock = Number(offer.stock) - 1
  }

  get('/app/recharge/config/list', () => packages)
  post('/app/recharge/order/create', ({ user, body, origin }) => {
    const amount = Number(body.rechargeAmount)
    // The negated comparison also refuses NaN, which `amount < 1` would let through. The pattern
    // allows at most two decimals, so 12.5 passes and 12.345 does not.
    if (!(amount >= 1) || !/^\d+(\.\d{1,2})?$/.test(String(amount))) throw new Refusal('充值金额不正确')
    const offer = packages.find(({ id }) => id === body.configId)
    // Without a `configId` the order is a plain recharge with no gift, but an unknown id is
    // refused.
    if (body.configId && (!offer || isSoldOut(offer))) throw new Refusal('该套餐库存不足')
    // A higher amount is allowed: 250 with package 2 credits 250 and the same gift of 25.
    if (offer && Number(offer.rechargeAmount) > amount) throw new Refusal('充值金额未达到套餐要求')
    const orderCode = `CZ${dayjs().format('YYYYMMDD')}${String(nextNumber(world)).padStart(6, '0')}`
    const order: RechargeOrder = { orderCode, userId: user.userId, amount, offer, payStatus: '1' }
    orders.push(order)
    return startPayment(world, {
      orderNo: orderCode,
      userId: user.userId,
      subject: '账户充值',
      amount,
      // Reads the order at the time of the call, so it sees a status that was set after the
      // payment started.
      isPaid: () => order.payStatus === '3',
      onPaid: payment => creditWallet(order, payment),
      onFailed: () => void (order.payStatus = '2'),
    }, { channelCode: body.payChannelCode, code: body.code }, origin)
  })
  get('/app/recharge/order/query', (call) => {
    const { orderCode, amount, payStatus, payTime } = findOwnOrder(call)
    return { orderCode, rechargeAmount: amount, payStatus, payTime }
  })
  get('/app/recharge/order/cancelPending', (call) => {
    const order = findOwnOrder(call)
    if (order.payStatus === '3') throw new Refusal('订单已支付')
    // This works with the order code because `startPayment` received it as `orderNo`.
    cancelPayment(world, order.orderCode)
    order.payStatus = '2'
  })
}
