/*
 * Decides whether goods are on sale, which takes both approval and an open sale, and lets the
 * seller mark them as sold after a question.
 */
import type { Ref } from 'vue'
import { approvalStates } from '@/api/states'
import { useSend } from '@/composables/useSend'
import { getResaleGoods, goodsStates, updateResaleGoods, type ResaleGoods } from './api/resaleGoods'

export const goodsViewers = { buyer: '1', seller: '2' }

export const isOnSale = ({ approvalStatus, goodsStatus }: ResaleGoods) =>
  approvalStatus === approvalStates.approved && goodsStatus === goodsStates.onSale

export const useMarkAsSold = (goods: Ref<ResaleGoods | undefined>) => useSend({
  getEntries: () => ({ id: goods.value!.id, goodsStatus: goodsStates.sold }),
  question: () => '是否确认该物品已售出？',
  send: updateResaleGoods,
  ifAnswerLost: 'sendAgain',
  // After a refusal, the server's current status decides, so goods that are already sold count as
  // a success.
  isAlreadyDone: async (_refusal, { id }) => (await getResaleGoods(id)).goodsStatus === goodsStates.sold,
  loading: '正在提交',
  onSaved: sold => void (goods.value = { ...goods.value!, ...sold }),
})
