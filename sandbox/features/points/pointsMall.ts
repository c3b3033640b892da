/*
 * Lists the items of a community that can be bought with points and carries out the exchange. An
 * exchange checks stock, the user's limit and the points category, then spends the points, lowers
 * the stock, creates a coupon if the item carries one, and stores a voucher. Stored vouchers
 * double as the record of past exchanges, so the limit check and the count shown in the list draw
 * on the same data. Stock lives on the item objects themselves, separately for each world.
 */
import dayjs from 'dayjs'
import type { PointsItem } from '../../../src/features/points/api/pointsMall.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type User, type World } from '../../world.ts'
import { couponsOf, type StoredCoupon } from '../../ground/coupons.ts'
import { spendPoints } from './points.ts'
import { addVoucher, vouchersOf } from './pointsVouchers.ts'

/**
 * `coupon` holds the terms of the discount, and its presence decides whether an exchange also
 * creates a coupon for the user. The list route strips it, because it is not part of `PointsItem`.
 */
interface Item extends PointsItem {
  pointsCost: number
  communityId: string
  coupon?: Pick<StoredCoupon, 'faceValue' | 'minAmount' | 'useScope' | 'useScopeLabel'>
}

const pickUpNote = '请在 30 天内到物业服务中心领取，领取时出示核销码，过期作废。'
/**
 * The defaults describe goods without restrictions: stock is only checked for `stockType` "1", and
 * an `exchangeLimit` of 0 means no limit. `more` is spread last, so it can override any default.
 */
const item = (id: string, name: string, picture: string, pointsCost: number, more: Partial<Item> = {}): Item => ({
  id, name, pointsCost, itemType: 'goods', coverImgUrl: photoOf(picture, '400x400'), categoryCodes: '', stockType: '0',
  exchangeLimit: 0, description: pickUpNote, communityId: '101', ...more,
})
const coupon = (id: string, name: string, picture: string, pointsCost: number, given: Item['coupon'], more: Partial<Item> = {}) =>
  item(id, name, picture, pointsCost, { itemType: 'coupon', coupon: given, description: '兑换后放入“优惠券”，30 天内有效，下单时选用。', ...more })
const limited = (stock: number) => ({ stockType: '1', stock })

const forHomeServices = { useScope: '1', useScopeLabel: '全部上门服务' }
const forVenues = { useScope: '4', useScopeLabel: '场馆预订' }

/**
 * The exchange route lowers `stock` on these objects, so callers must read and change them through
 * the same world. Names must stay distinct within the list, because past exchanges are matched by
 * name.
 */
export const mallItemsOf = perWorld((): Item[] => [
  item('1', '棉麻环保购物袋', 'shopping-bag', 60, limited(86)),
  coupon('2', '上门服务 10 元券', 'ticket', 100, { faceValue: 10, minAmount: 60, ...forHomeServices }, {
    exchangeLimit: 3, categoryCodes: 'daily',
  }),
  item('3', '东北大米 5kg', 'grains', 500, { ...limited(12), categoryCodes: 'daily, volunteer', exchangeLimit: 2 }),
  item('4', '抽纸一提', 'toilet-paper', 180, { categoryCodes: 'daily' }),
  item('5', '土鸡蛋 30 枚', 'egg', 360, {
    ...limited(5), categoryCodes: 'volunteer',
    description: '志愿者专享。鸡蛋每周三、周六上午到货，请于当日 9:00 至 18:00 到物业服务中心领取，领取时出示核销码。',
  }),
  coupon('6', '场馆预订 20 元券', 'racquet', 200, { faceValue: 20, minAmount: 40, ...forVenues }),
  item('7', '不锈钢保温杯', 'pint-glass', 320, { ...limited(0) }),
  item('8', '晴雨伞', 'umbrella', 260, limited(23)),
  item('9', '洗衣液 2kg', 'hand-soap', 240),
  item('10', '家用手电筒', 'flashlight', 150, limited(40)),
  item('11', '桌面小绿植', 'potted-plant', 120, { ...limited(9), exchangeLimit: 1 }),
  item('12', '社区年历', 'calendar-plus', 0, { exchangeLimit: 1, description: '每户一本，到物业服务中心领取。' }),
  item('13', '扫地机器人', 'robot', 8800, limited(1)),
  item('14', '桂花香囊', 'flower', 50, { communityId: '102' }),
  item('15', '桂花蜜 500g', 'jar', 160, { communityId: '102', ...limited(18) }),
])

/**
 * Returns undefined for goods, which leaves the voucher without a `couponId`. The id follows from
 * the number of coupons held, so with 4 coupons the next one is "604". Removing coupons from the
 * list would make ids repeat.
 */
function addCoupon(world: World, { userId }: User, { name, coupon }: Item) {
  if (!coupon) return
  const id = String(600 + couponsOf(world).length)
  couponsOf(world).push({
    id, userId, couponName: name, couponType: 'amount', couponTypeLabel: '满减券', sourceType: 'points', ...coupon,
    expireTime: dayjs().add(30, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss'),
  })
  return id
}

export function pointsMall({ world, get, post }: Sandbox) {
  // Matches on the item name because a voucher does not store the item id. The sample voucher for
  // rice therefore counts for user "1", who can exchange only one more under that item's limit of
  // 2.
  const countExchanged = ({ userId }: User, name: string) =>
    vouchersOf(world).filter(voucher => voucher.userId === userId && voucher.itemName === name).length

  get('/app/points/item/list', ({ user, query }) => {
    const { communityId, name = '' } = query
    const found = mallItemsOf(world).filter(item => item.communityId === communityId && `${item.name}${item.description}`.includes(name))
    const describe = ({ coupon: _, ...item }: Item): PointsItem => ({ ...item, userExchangedCount: countExchanged(user, item.name) })
    return pageOf(found.map(describe), query)
  })

  post('/app/points/exchange', ({ user, body }) => {
    const item = mallItemsOf(world).find(({ id, communityId }) => id === String(body.itemId) && communityId === String(body.communityId))
    if (!item) throw new Refusal('商品已下架')
    const { name, pointsCost, communityId, itemType, coverImgUrl, description } = item
    // Spaces around the commas are trimmed, so "daily, volunteer" becomes two clean codes. A
    // string without codes gives an empty list, which the category check below treats as
    // unrestricted.
    const categories = item.categoryCodes?.split(',').map(code => code.trim()).filter(Boolean) ?? []
    if (item.stockType === '1' && !item.stock) throw new Refusal('库存不足')
    if (item.exchangeLimit && countExchanged(user, name) >= item.exchangeLimit) throw new Refusal('已达上限')
    // An item with categories needs one of them to be named, while an item without categories
    // refuses a request that names one. Item 3 accepts "daily" or "volunteer", but item 1 refuses
    // "daily".
    if (categories.length ? !categories.includes(body.consumeCategory) : body.consumeCategory) throw new Refusal('该积分类型不能兑换此商品')
    // Spending comes after every check and before any other change. If it throws, the stock, the
    // coupons and the vouchers stay as they were.
    spendPoints(world, { userId: user.userId, communityId }, pointsCost, `兑换${item.coupon ? '代金券' : '商品券'}：${name}`, body.consumeCategory)
    // Items with unlimited stock have no `stock` field, and decrementing it would turn it into
    // NaN.
    if (item.stock) item.stock--
    // The coupon is created while this argument is being built, so it already exists when the
    // voucher stores its id.
    addVoucher(world, {
      userId: user.userId, itemName: name, itemType, itemCoverUrl: coverImgUrl, itemDescription: description, pointsCost,
      couponId: addCoupon(world, user, item),
    })
  })
}
