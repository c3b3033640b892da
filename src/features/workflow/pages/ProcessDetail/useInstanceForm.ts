import { effectScope, onScopeDispose, reactive, shallowRef, type EffectScope } from 'vue'
import type { WflowInstance } from '@/features/workflow/api/wflowTask'
import { canChange, flattenItems } from '@/features/workflow/formItems'
import { useFormDraft } from '@/features/workflow/parts/form/useFormDraft'

/** What the user changes in the form of a process outlives a comment and a reload, unless others have changed it since. */
export function useInstanceForm() {
  let scope: EffectScope | undefined
  const draft = shallowRef<ReturnType<typeof useFormDraft>>()
  onScopeDispose(() => scope?.stop())

  return {
    draft,
    /** The process with a record to be typed into. */
    open(instance: WflowInstance): WflowInstance {
      scope?.stop()
      const order = reactive({ formData: { ...instance.formData } })
      scope = effectScope(true)
      draft.value = flattenItems(instance.formItems).some(canChange)
        ? scope.run(() => useFormDraft(`wflow:${instance.instanceId}`, order, instance.formItems, { stored: true }))
        : undefined
      return {
        ...instance,
        get formData() {
          return order.formData
        },
      }
    },
    /** Once it has been sent. */
    forget: () => draft.value?.forget(),
  }
}
