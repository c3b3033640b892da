/*
 * Keeps the vouchers that users receive for their points and lets staff redeem them by code.
 * `addVoucher` stores a voucher as usable, and only redemption changes its stored status; expiry
 * and the use of a linked coupon are worked out on each read. Both verify routes go through
 * `findUsable`, so looking up a code and redeeming it follow the same rules.
 */
import dayjs from 'dayjs'
import { randomInt } from 'node:crypto'
import type { PointsVoucher } from '../../../src/features/points/api/pointsMall.ts'
import { couponsOf } from '../../ground/coupons.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addStaffMenus } from '../../ground/mine.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'

const codePrefix = 'JF7K2580'
/**
 * Must match the code of the sample voucher with number 1, which is built from the same prefix.
 */
export const firstVoucherCode = `${codePrefix}1`

interface StoredVoucher extends PointsVoucher {
  userId: string
  expireTime: string
  pointsStatus: string
  verifyCode: string
  /** A voucher for goods has no `couponId`. */
  couponId?: string
}

/**
 * The expiry moves back 8 days per number: voucher 1 lasts 12 more days, voucher 2 lasts 4, and
 * voucher 3 ran out 4 days ago. The samples thus include an expired voucher although its stored
 * status is "0".
 */
const voucher = (
  number: number, itemName: string, picture: string, pointsCost: number, more: Partial<StoredVoucher> = {},
): StoredVoucher => ({
  id: String(number), userId: '1', orderNo: `JF${dayjs().format('YYYYMMDD')}${1000 + number}`, itemName, itemType: 'goods',
  itemCoverUrl: photoOf(picture, '400x400'), itemDescription: '请在有效期内到物业服务中心领取，过期作废。',
  pointsCost, expireTime: dayjs().add(20 - number * 8, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss'), pointsStatus: '0',
  verifyCode: `${codePrefix}${number}`, ...more,
})

export const vouchersOf = perWorld((): StoredVoucher[] => [
  voucher(1, '东北大米 5kg', 'grains', 500),
  voucher(2, '不锈钢保温杯', 'pint-glass', 320, { userId: '2' }),
  voucher(3, '抽纸一提', 'toilet-paper', 180),
])

export function addVoucher(world: World, exchanged: Omit<StoredVoucher, 'id' | 'orderNo' | 'expireTime' | 'pointsStatus' | 'verifyCode'>) {
  const vouchers = vouchersOf(world)
  // With the three samples in place, the first new voucher gets id "4" and an order number ending
  // in 1004. This stays unique only as long as vouchers are never removed.
  const number = vouchers.length + 1
  // New vouchers go to the front, so the list runs from newest to oldest. A voucher linked to a
  // coupon gets no code to show to staff, since it is used up through the coupon. Other codes end
  // in ten random digits, as the upper bound of `randomInt` is excluded.
  vouchers.unshift({
    ...exchanged, id: String(number), orderNo: `JF${dayjs().format('YYYYMMDD')}${1000 + number}`, pointsStatus: '0',
    expireTime: dayjs().add(30, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss'),
    verifyCode: exchanged.couponId ? '' : `JF${randomInt(1e9, 1e10)}`,
  })
}

/** "0" means usable, "1" means used, and "2" means expired. */
function statusOf(world: World, { couponId, pointsStatus, expireTime }: StoredVoucher) {
  // Use is checked before expiry, so a voucher that was redeemed in time still reads as used after
  // its expiry date.
  if (pointsStatus === '1' || couponsOf(world).find(({ id }) => id === couponId)?.used) return '1'
  return dayjs(expireTime).isAfter(dayjs()) ? '0' : '2'
}

export function pointsVouchers({ world, get, post }: Sandbox) {
  // The two roles given this menu must be the same ones that `findUsable` accepts.
  addStaffMenus(world, 'property', [['积分核销', 'ticket', '/pagesSub/points/review/review']])
  addStaffMenus(world, 'cashier', [['积分核销', 'ticket', '/pagesSub/points/review/review']])

  get('/app/points/order/my', (call) => {
    // Works on copies, so the calculated status does not overwrite the stored one and the link to
    // the coupon is not lost.
    const vouchers = vouchersOf(world).map(voucher => ({ ...voucher, couponId: undefined, pointsStatus: statusOf(world, voucher) }))
    return pageOfUserRecords(vouchers, call, 'pointsStatus')
  })

  // Returns the stored voucher itself, not a copy, because the POST route redeems it by writing to
  // the result. The role is checked first, so other users get the same refusal whatever code they
  // send.
  function findUsable({ user }: Call, code: unknown) {
    if (!['property', 'cashier'].includes(String(user.role))) throw new Refusal('您没有核销权限')
    // Vouchers without a code are skipped, otherwise an empty input could match one that belongs
    // to a coupon.
    const voucher = vouchersOf(world).find(({ verifyCode }) => verifyCode && verifyCode === code)
    if (!voucher) throw new Refusal('核销码无效')
    const status = statusOf(world, voucher)
    if (status !== '0') throw new Refusal(status === '1' ? '该商品券已核销' : '该商品券已过期')
    return voucher
  }

  get('/app/points/order/verify/:code', call => findUsable(call, call.params.code))
  post('/app/points/order/verify', (call) => {
    const voucher = findUsable(call, call.body.verifyCode)
    voucher.pointsStatus = '1'
    const content = `${voucher.itemName}已领取。`
    sendMessage(world, voucher.userId, { title: '商品券已核销', content, path: '/pagesneighborhood/points/index' })
  })
}
