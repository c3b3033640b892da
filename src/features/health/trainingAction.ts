import { modal, toast } from '@/platform/dialogs'
import { statusTable } from '@/utils/statusTable'
import { cancelTrainingRegister } from './api/firstAid'

/** What can be done about a training, by what it is to the user, and how its button looks. */
export const trainingAction = statusTable({
  ENROLLING: ['立即报名', 'open'],
  REGISTERED: ['取消报名', 'cancel'],
  ARRIVED: ['已到场', 'closed'],
  FULL: ['已满额', 'closed'],
  FINISHED: ['已结束', 'closed'],
  CANCELLED: ['已取消', 'closed'],
  DRAFT: ['未开放', 'closed'],
}, ['立即报名', 'closed'])

/** Takes the user off a training, if they mean it. */
export async function cancelTraining(trainingName: string, findRegistration: () => Promise<string | undefined>) {
  const { confirm } = await modal({ title: '确认取消', text: `确定取消「${trainingName}」的报名吗？`, confirmColor: 'var(--tavo-color-red)' })
  if (!confirm) return false
  const id = await findRegistration()
  if (!id) return void toast('未找到报名记录')
  await cancelTrainingRegister(id)
  toast({ text: '取消成功', icon: 'success' })
  return true
}
