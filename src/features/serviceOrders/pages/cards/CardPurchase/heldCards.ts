/*
 * Describes unpaid card orders to the code that holds on to an earlier order while the user buys
 * again. An order is matched by its package, and the daily limit decides through `needs` and
 * `findObstacle`. If the limit can't be loaded it counts as 0, so the purchase isn't blocked here.
 */
import { quietly } from '@/api/request'
import { envConfig } from '@/envConfig'
import { addPackageOrder, listCardOrders, type CardOrder } from '@/features/serviceOrders/api/cardOrder'
import { getServicePackageInfoAndItem } from '@/features/serviceOrders/api/servicePackage'
import { cardOrders } from '@/features/serviceOrders/cardOrders'
import type { HeldOrders } from '@/features/serviceOrders/useHeldOrder'

type Wanted = Parameters<typeof addPackageOrder>[0]

/** 0 means that there is no limit. */
const findDailyLimit = async (packageId: string) =>
  (await quietly(() => getServicePackageInfoAndItem(packageId)).catch(() => undefined))?.dailyUserLimit ?? 0

export const heldCards: HeldOrders<CardOrder, Wanted> = {
  name: 'card-order',
  orders: cardOrders,
  identifyBy: ['packageId', 'buyQuantity'],
  needOf: ({ packageId }) => packageId,
  list: async () => envConfig.CARD_ORDERS_PATH ? (await listCardOrders({ pageNum: 1, pageSize: 50, payStatus: '1' })).rows : [],
  create: addPackageOrder,
  /** The earlier order counts towards the daily limit. */
  async needs({ packageId, buyQuantity }) {
    // With a limit of 3, a quantity of 2 gives true and 4 gives false. Without a limit the
    // comparison is with 0, so it is false for any positive quantity.
    return buyQuantity <= await findDailyLimit(packageId)
  },
  async findObstacle({ packageId, buyQuantity }) {
    const limit = await findDailyLimit(packageId)
    // Looks only at the wanted quantity, not at cards bought earlier today.
    return limit && buyQuantity > limit ? `该卡券每人每日限购${limit}张` : undefined
  },
  giveUp: id => cardOrders.cancel({ id, cancelReason: '5', otherReason: '修改购买数量，重新下单' }),
  paidBy: ({ id, orderMoney, channelCode }) => ({ orderId: id, amount: orderMoney, payChannel: channelCode }),
}
