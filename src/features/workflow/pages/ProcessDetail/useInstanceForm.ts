import { effectScope, onScopeDispose, reactive, shallowRef, toRef, type EffectScope } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import type { WflowInstance } from '@/features/workflow/api/wflowTask'
import { canChange, flattenItems } from '@/features/workflow/formItems'

/** What the user changes in the form of a process outlives a comment and a reload, but for fields that others have changed since. */
export function useInstanceForm() {
  let scope: EffectScope | undefined
  const draft = shallowRef<ReturnType<typeof useDraft>>()
  onScopeDispose(() => scope?.stop())

  return {
    draft,
    /** The process with a record to be typed into. */
    open(instance: WflowInstance): WflowInstance {
      scope?.stop()
      const fields = flattenItems(instance.formItems)
      const formData = reactive<FormRecord>({ ...instance.formData })
      // What was typed in an earlier step isn't brought into a field that can only be read by now.
      const open = fields.filter(item => item.perm === 'H' || canChange(item)).map(({ id }) => [id, toRef(formData, id)])
      scope = effectScope(true)
      draft.value = fields.some(canChange)
        ? scope.run(() => useDraft(`wflow:${instance.instanceId}`, reactive(Object.fromEntries(open)), { stored: true }))
        : undefined
      return { ...instance, formData }
    },
    /** Once it has been sent. */
    forget: () => draft.value?.forget(),
  }
}
