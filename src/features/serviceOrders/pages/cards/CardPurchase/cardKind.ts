/*
 * Tells the general flow for orders with a payment deadline how to handle purchases of prepaid
 * cards. It lists the unpaid orders, creates and cancels them, and supplies their texts and
 * amounts. Before a purchase, `findObstacle` compares the package's daily limit with what the user
 * has paid for today; a failed lookup there never blocks the purchase.
 */
import { quietly } from '@/api/failures'
import { envConfig } from '@/envConfig'
import {
  addPackageOrder, cardCancelReasons, cardPayStates, listCardOrders, type CardOrder,
} from '@/features/serviceOrders/api/cardOrder'
import { getServicePackageInfoAndItem } from '@/features/serviceOrders/api/servicePackage'
import { cardOrders } from '@/features/serviceOrders/cardOrders'
import { cardOrderResultActions } from '@/features/serviceOrders/orderPayment'
import type { TimedOrderKind } from '@/features/serviceOrders/useTimedOrderToPay'
import dayjs from '@/platform/dayjs'

/**
 * The name is only for `describe`; `create` picks its fields one by one and so doesn't send it.
 */
type Wanted = Parameters<typeof addPackageOrder>[0] & Pick<CardOrder, 'packageName'>

/**
 * Without a configured path there is no request and no earlier order. Otherwise it sees the first
 * 50 orders at most.
 */
const listCards = async (payStatus: string) =>
  envConfig.CARD_ORDERS_PATH ? (await listCardOrders({ pageNum: 1, pageSize: 50, payStatus })).rows : []

/** If the earlier orders can't be loaded, the server decides when it gets the new one. */
async function countBoughtToday(packageId: string) {
  const cards = await quietly(() => listCards(cardPayStates.paid)).catch(() => [])
  // A missing purchase time becomes an invalid date, which is never the same day as today, so such
  // an order isn't counted.
  return cards.filter(card => card.packageId === packageId && dayjs(card.purchaseTime ?? '').isSame(dayjs(), 'day'))
    .reduce((count, { buyQuantity = 1 }) => count + buyQuantity, 0)
}

export const cardKind: TimedOrderKind<Wanted, CardOrder> = {
  name: 'card-order',
  noun: '订单',
  orders: cardOrders,
  identifyBy: ['packageId', 'buyQuantity'],
  list: () => listCards(cardPayStates.unpaid),
  create: ({ packageId, buyQuantity, orderMoney, realMoney }) => addPackageOrder({ packageId, buyQuantity, orderMoney, realMoney }),
  async findObstacle({ packageId, buyQuantity }) {
    const card = await quietly(() => getServicePackageInfoAndItem(packageId)).catch(() => undefined)
    // 0 means that there is no limit.
    const limit = card?.dailyUserLimit
    // With a limit of 3 and 2 cards paid today, 1 more passes, but 2 more make 4 and are refused.
    // Without a limit the earlier orders aren't even loaded.
    return limit && buyQuantity + await countBoughtToday(packageId) > limit ? `该卡券每人每日限购${limit}张` : undefined
  },
  cancel: ({ id }) => cardOrders.cancel({ id, cancelReason: cardCancelReasons.other, otherReason: '重新下单' }),
  paidBy: ({ id, orderMoney, channelCode }) => ({ number: id, amount: orderMoney, payChannel: channelCode }),
  thingOf: ({ packageId }) => packageId,
  describe: ({ packageName = '服务卡券', buyQuantity = 1 }) => `${packageName}×${buyQuantity}`,
  amountOf: ({ orderMoney }) => Number(orderMoney) || 0,
  pageOf: number => cardOrderResultActions(number).primaryAction,
}
