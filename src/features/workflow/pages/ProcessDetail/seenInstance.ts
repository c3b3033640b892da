import { shallowRef, type Ref } from 'vue'
import { useDecision, type DecisiveFields } from '@/composables/useDecision'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import type { WflowComment, WflowInstance, WflowProgressRecord } from '@/features/workflow/api/wflowTask'
import { isSameValue } from '@/utils/sameValue'
import { asList, asRecord } from '@/utils/shapes'
import { isMine } from './taskActions'

/** The user must read the process again if the form or the comments of other people have changed. */
const decisiveFields: DecisiveFields<WflowInstance> = {
  formItems: true, formData: true,
  progress: ({ progress }) => asList<WflowProgressRecord>(progress)
    .flatMap(({ comment }) => asList<WflowComment>(comment))
    .filter(comment => !isMine(comment) && (comment.text || asList(comment.attachments).length)).map(({ id }) => id),
  instanceId: false, processDefName: false, staterUser: false, status: false, result: false, finishTime: false, formConfig: false,
  operationPerm: false, externSetting: false,
}

/** `check` must run before the user's decision is sent. */
export function useSeenInstance(instance: Ref<WflowInstance | undefined>, loadInstance: () => Promise<WflowInstance>) {
  const changedFields = shallowRef<string[]>([])
  const decision = useDecision(instance, {
    decisiveFields,
    reload: loadInstance,
    describeChange: ({ operationPerm, externSetting }) => operationPerm || externSetting?.enableCancel ? '申请内容或意见有变化，请核对后再处理' : undefined,
    onChange({ formData }, before) {
      // If only the comments have changed, `before` has no `formData`.
      const oldData = before.has('formData') ? asRecord<FormRecord>(before.get('formData')) : formData
      changedFields.value = Object.keys({ ...oldData, ...formData }).filter(id => !isSameValue(oldData[id], formData[id]))
    },
  })
  return { ...decision, changedFields }
}
