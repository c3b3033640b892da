import { refuseChange } from '@/api/failures'
import { findRow } from '@/api/findRow'
import { useSend } from '@/composables/useSend'
import { statusTable } from '@/utils/statusTable'
import { cancelTrainingRegister, listMyTrainingRegisters } from './api/firstAid'

/** The second value in each row says what a tap does. */
export const trainingAction = statusTable({
  ENROLLING: ['立即报名', 'open'],
  REGISTERED: ['取消报名', 'cancel'],
  ARRIVED: ['已到场', 'closed'],
  FULL: ['已满额', 'closed'],
  FINISHED: ['已结束', 'closed'],
  CANCELLED: ['已取消', 'closed'],
  DRAFT: ['未开放', 'closed'],
}, ['立即报名', 'closed'])

interface Cancellation {
  trainingName: string
  trainingId?: string
  /** The id of the registration, not of the training. */
  id?: string
}

const findRegistrationId = async (trainingId?: string) =>
  (await listMyTrainingRegisters({ trainingId, pageNum: 1, pageSize: 1 })).rows[0]?.id

export const useTrainingCancellation = (onSaved: () => unknown) => useSend({
  getEntries: ({ trainingName, trainingId, id }: Cancellation) => ({ trainingName, trainingId, id }),
  question: ({ trainingName }) =>
    ({ title: '确认取消', text: `确定取消「${trainingName}」的报名吗？`, confirmColor: 'var(--tavo-color-red)' }),
  async check(cancellation) {
    // Keeps the id for a second try, because the first try may have removed the registration from the list.
    cancellation!.id ??= await findRegistrationId(cancellation!.trainingId)
    if (!cancellation!.id) refuseChange('未找到报名记录')
  },
  send: ({ id }) => cancelTrainingRegister(id!),
  ifAnswerLost: 'sendAgain',
  isAlreadyDone: async (_refusal, { id }) => !await findRow(listMyTrainingRegisters, registration => registration.id === id),
  onSaved,
  successToast: { text: '取消成功', icon: 'success' },
})
