/*
 * Serves a laundry service with a fixed price list, a seeded order history and new orders. Seeded
 * and new orders share one array per world, held newest first, which the list request pages
 * through for the current user. The history, the offered items and the totals of new orders all
 * draw on the same price table, so changing a price there changes all three. A new order takes
 * only item ids and quantities from the client and works out the money itself.
 */
import dayjs from 'dayjs'
import type { LaundryFeeItem, LaundryLine, LaundryOrder } from '../../../src/features/laundry/api/laundry.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { photoOf } from '../../ground/pictures.ts'
import { nextId } from '../../ground/records.ts'
import { pageOfUserRecords, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

type StoredLaundryOrder = LaundryOrder & { id: string, userId: string, orderStatus: string }

/** The prices are in yuan. */
const prices: Record<string, number> = { 羽绒服: 38, 衬衫: 12, 西装套装: 45, 床品四件套: 40, 运动鞋: 25, 羊毛大衣: 48, 窗帘: 60 }
const doorDeliveryFee = 8
/**
 * Any service type other than door_delivery costs nothing extra.
 */
const feeOf = (serviceType: string) => serviceType === 'door_delivery' ? doorDeliveryFee : 0

type Past = [daysAgo: number, orderStatus: string, serviceType: string, clothes: Record<string, number>]
/**
 * Listed from newest to oldest, because the ids given out below fall with the position. Clothes
 * map an item name to a quantity, and each name must exist in prices, or the sum becomes NaN.
 */
const past: Past[] = [
  [0, 'pending_pickup', 'door_delivery', { 羽绒服: 2, 衬衫: 3 }],
  [2, 'washing', 'door_delivery', { 西装套装: 1 }],
  [5, 'returned', 'cabinet', { 床品四件套: 2, 窗帘: 1 }],
  [17, 'completed', 'door_delivery', { 运动鞋: 2, 衬衫: 4, 羊毛大衣: 1 }],
  [40, 'cancelled', 'cabinet', { 羊毛大衣: 1 }],
]

/**
 * The create handler adds to the array returned here and the list handler reads it, so both must
 * get the same array for one world. Ids run from 500 down to 496, and the order number ends in the
 * same digits: 500 gives XY20260500.
 */
export const laundryOrdersOf = perWorld((): StoredLaundryOrder[] => past.map(([daysAgo, orderStatus, serviceType, clothes], index) => {
  // The first order has two items at 38 and three at 12, which makes 76 + 36 = 112; with the
  // delivery fee of 8, orderMoney is 120.
  const clothingAmount = Object.entries(clothes).reduce((sum, [name, quantity]) => sum + prices[name] * quantity, 0)
  const fee = feeOf(serviceType)
  return {
    id: String(500 - index), orderNo: `XY${20260500 - index}`, userId: '1', orderStatus, serviceType,
    contactName: '王晓梅', contactPhone: '13800000001', roomNo: '3幢1单元1202室',
    createTime: dayjs().subtract(daysAgo, 'day').subtract(20 + index, 'minute').format('YYYY-MM-DDTHH:mm:ss'),
    feeItemList: Object.entries(clothes).map(([itemName, quantity], item) =>
      ({ feeItemId: `${500 - index}${item}`, itemName, quantity, price: prices[itemName], unit: 'piece' })),
    clothingAmount, doorDeliveryFee: fee, orderMoney: clothingAmount + fee,
  }
}))

/**
 * The id is the position in prices counted from 1, so 羽绒服 is '1' and 窗帘 is '7'. Inserting an item
 * in the middle shifts the ids after it.
 */
const laundryFeeItems = Object.entries(prices).map(([itemName, price], index): LaundryFeeItem =>
  ({ id: String(index + 1), itemName, price, unit: 'piece' }))

export function laundryOrders({ world, get, post }: Sandbox) {
  Object.assign(dictionariesOf(world), {
    laundry_order_status: { pending_pickup: '待取件', washing: '洗护中', returned: '已送回', completed: '已完成', cancelled: '已取消' },
    laundry_fee_item_unit: { piece: '件', pair: '双' },
    laundry_service_type: { door_delivery: '上门取送', cabinet: '洗衣柜自助' },
  })

  // The app expects the rows of this list inside `data`.
  get('/app/laundryServiceOrder/list', call => pageOfUserRecords(laundryOrdersOf(world), call, 'orderStatus').fields)

  // Community 104 has no laundry service and gets null instead of a configuration.
  get('/app/laundryServiceOrder/communityService', ({ query }) => query.communityId === '104'
    ? null
    : {
        serviceConfig: {
          carouselImageUrl: ['t-shirt', 'washing-machine'].map(name => photoOf(name, '700x400')).join(),
          doorDeliveryEnabled: 1, doorDeliveryFee, minConsumeAmount: 30, doorDeliveryDesc: '每天 9:00 至 20:00 上门，两小时内取件。',
          washGuaranteeDesc: '单独分袋、高温消毒，洗坏按购买价赔付。', serviceInfo: '一般三天内送回，加急请备注。', ownerDiscountDesc: '本小区业主满 100 元减 10 元，送回时结算。',
        },
        feeScheme: { laundryFeeItems },
      })

  post('/app/laundryServiceOrder/order/create', ({ user, body }) => {
    // A missing list is treated like an empty one, and both are refused.
    const lines: LaundryLine[] = body.feeItemList ?? []
    if (!lines.length) throw new Refusal('请选择洗衣类型')
    // Name, price and unit come from the offered items, found by id; whatever the client sent for
    // them is dropped. One unknown id refuses the whole order before anything is stored.
    const feeItemList = lines.map(({ feeItemId, quantity }) => {
      const item = laundryFeeItems.find(({ id }) => id === String(feeItemId))
      if (!item) throw new Refusal('洗衣类型已下架，请重新选择')
      return { ...item, feeItemId: item.id, quantity: Number(quantity) }
    })
    // The amounts in the body are not used. Two pieces of item '1' with door delivery come to 76,
    // plus 8, so 84.
    const clothingAmount = feeItemList.reduce((sum, { price, quantity }) => sum + Number(price) * quantity, 0)
    const fee = feeOf(body.serviceType)
    const { communityId, contactName, contactPhone, serviceType, roomNo, remark } = body
    const orders = laundryOrdersOf(world)
    const id = nextId(orders)
    // Added at the front to keep the newest order first. The number adds the id to the same base
    // as the seeded orders, so id 501 becomes XY20260501.
    orders.unshift({
      id, orderNo: `XY${20260000 + Number(id)}`, userId: user.userId, orderStatus: 'pending_pickup',
      createTime: dayjs().format('YYYY-MM-DDTHH:mm:ss'), communityId, contactName, contactPhone, serviceType, roomNo, remark,
      feeItemList, clothingAmount, doorDeliveryFee: fee, orderMoney: clothingAmount + fee,
    })
  })
}
