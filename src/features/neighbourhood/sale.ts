import { modal, showLoading } from '@/platform/dialogs'
import { updateResaleGoods, type ResaleGoods } from './api/resaleGoods'

export const isOnSale = ({ approvalStatus, goodsStatus }: ResaleGoods) => approvalStatus === '1' && goodsStatus === '0'

/** Asks the seller first, and answers the goods as they are then. */
export async function markSold(goods: ResaleGoods) {
  const { confirm } = await modal({ title: '提示', text: '是否确认该物品已售出？' })
  if (!confirm) return goods
  const goodsStatus = '1'
  const hideLoading = showLoading('正在提交')
  await updateResaleGoods({ id: goods.id, goodsStatus }).finally(hideLoading)
  return { ...goods, goodsStatus }
}
