import type { Ref } from 'vue'
import { useSend } from '@/composables/useSend'
import { getResaleGoods, updateResaleGoods, type ResaleGoods } from './api/resaleGoods'

export const isOnSale = ({ approvalStatus, goodsStatus }: ResaleGoods) => approvalStatus === '1' && goodsStatus === '0'

export const useMarkAsSold = (goods: Ref<ResaleGoods | undefined>) => useSend({
  getEntries: () => ({ id: goods.value!.id, goodsStatus: '1' }),
  question: () => '是否确认该物品已售出？',
  send: updateResaleGoods,
  ifAnswerLost: 'sendAgain',
  isAlreadyDone: async (_refusal, { id }) => (await getResaleGoods(id)).goodsStatus === '1',
  loading: '正在提交',
  onSaved: sold => void (goods.value = { ...goods.value!, ...sold }),
})
