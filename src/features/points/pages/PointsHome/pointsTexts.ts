/*
 * Turns items, their paying categories and voucher states into the texts that the points page
 * shows.
 */
import { couponStates } from '@/api/coupon'
import { stockTypes } from '@/api/states'
import type { PointsItem } from '@/features/points/api/pointsMall'
import { splitList } from '@/utils/shapes'
import { statusTable } from '@/utils/statusTable'
import type { PointsCategory } from '@/features/points/usePointsAccount'

/**
 * Returns undefined if nothing prevents the exchange. Limited stock that is missing counts as sold
 * out, because `NaN > 0` is false. With a limit of 2, a user who has exchanged 2 is stopped.
 */
export function obstacleOf({ stockType, stock, exchangeLimit, userExchangedCount }: PointsItem) {
  if (stockType === stockTypes.limited && !(Number(stock) > 0)) return '库存不足'
  if (Number(exchangeLimit) > 0 && Number(userExchangedCount ?? 0) >= Number(exchangeLimit)) return '已达上限'
}

/** An empty list means all categories. */
export const payingCategoriesOf = ({ categoryCodes }: PointsItem, categories: PointsCategory[]) => splitList(categoryCodes).map((code) => {
  // An unknown code serves as its own label and has an undefined amount, which differs from an
  // amount of 0.
  const category = categories.find(({ dictValue }) => dictValue === code)
  return { code, label: category?.dictLabel || code, amount: category?.amount }
})

export const voucherState = statusTable({
  [couponStates.unused]: ['待使用', 'orange'], [couponStates.used]: ['已使用', 'gray'], [couponStates.expired]: ['已失效', 'gray'],
}, ['未知状态', 'gray'])
