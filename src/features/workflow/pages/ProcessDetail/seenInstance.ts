import type { Ref } from 'vue'
import { useDecision, type Grounds } from '@/composables/useDecision'
import type { WflowComment, WflowInstance, WflowProgressRecord } from '@/features/workflow/api/wflowTask'
import { asList } from '@/utils/shapes'
import { isMine } from './taskActions'

/** What is asked for, and what others have said about it. Who has decided meanwhile doesn't matter as long as the task is open. */
const grounds: Grounds<WflowInstance> = {
  formItems: true, formData: true,
  progress: ({ progress }) => asList<WflowProgressRecord>(progress)
    .flatMap(({ comment }) => asList<WflowComment>(comment)).filter(comment => !isMine(comment)).map(({ id }) => id),
  instanceId: false, processDefName: false, staterUser: false, status: false, result: false, finishTime: false, formConfig: false,
  operationPerm: false, externSetting: false,
}

export const useSeenInstance = (instance: Ref<WflowInstance | undefined>, ask: () => Promise<WflowInstance>) =>
  useDecision(instance, {
    grounds, ask, says: ({ operationPerm }) => operationPerm ? '申请内容或意见刚有更新，请核对后再处理' : undefined,
  })
