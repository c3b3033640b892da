import { quietly } from '@/api/request'
import { envConfig } from '@/envConfig'
import { addPackageOrder, listCardOrders, type CardOrder } from '@/features/serviceOrders/api/cardOrder'
import { getServicePackageInfoAndItem } from '@/features/serviceOrders/api/servicePackage'
import { cardOrders } from '@/features/serviceOrders/cardOrders'
import type { HeldOrders } from '@/features/serviceOrders/useHeldOrder'

type Wanted = Parameters<typeof addPackageOrder>[0]

export const heldCards: HeldOrders<CardOrder, Wanted> = {
  name: 'card-order',
  orders: cardOrders,
  identifyBy: ['packageId', 'buyQuantity'],
  nameOf: ({ packageId }) => packageId,
  list: async () => envConfig.CARD_ORDERS_PATH ? (await listCardOrders({ pageNum: 1, pageSize: 50, payStatus: '1' })).rows : [],
  create: addPackageOrder,
  /** The earlier order counts towards the daily limit. */
  async needs({ packageId, buyQuantity }) {
    const card = await quietly(() => getServicePackageInfoAndItem(packageId)).catch(() => undefined)
    return buyQuantity <= (card?.dailyUserLimit ?? 0)
  },
  giveUp: ({ id }) => cardOrders.cancel({ id, cancelReason: '5', otherReason: '修改购买数量，重新下单' }),
  paidBy: ({ id, orderMoney, channelCode }) => ({ orderId: id, amount: orderMoney, payChannel: channelCode }),
}
