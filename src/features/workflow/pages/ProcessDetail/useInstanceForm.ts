import { effectScope, onScopeDispose, reactive, shallowRef, toRef, type EffectScope } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import type { WflowInstance } from '@/features/workflow/api/wflowTask'
import { canChange, flattenItems } from '@/features/workflow/formItems'
import { toMeaning } from '@/utils/sameValue'

/** What the user changes in the form of a process outlives a comment and a reload, but for fields that others have changed since. */
export function useInstanceForm() {
  let scope: EffectScope | undefined
  const draft = shallowRef<ReturnType<typeof useDraft>>()
  /** The form that is being filled in, and what the service has said of it. */
  let current: { said: string, form: Pick<WflowInstance, 'formItems' | 'formConfig' | 'formData'> } | undefined
  onScopeDispose(() => scope?.stop())

  return {
    draft,
    /** The process with a record to be typed into. */
    open(instance: WflowInstance): WflowInstance {
      const { formItems, formConfig } = instance
      const said = toMeaning([formItems, formConfig, instance.formData])
      // Whatever else is new in the process: what is being typed or uploaded there goes on.
      if (current?.said === said) return { ...instance, ...current.form }
      scope?.stop()
      const fields = flattenItems(formItems)
      const formData = reactive<FormRecord>({ ...instance.formData })
      // What was typed in an earlier step isn't brought into a field that can only be read by now.
      const open = fields.filter(item => item.perm === 'H' || canChange(item)).map(({ id }) => [id, toRef(formData, id)])
      scope = effectScope(true)
      draft.value = fields.some(canChange)
        ? scope.run(() => useDraft(`wflow:${instance.instanceId}`, reactive(Object.fromEntries(open)), { stored: true }))
        : undefined
      current = { said, form: { formItems, formConfig, formData } }
      return { ...instance, formData }
    },
    /** Once it has been sent. */
    forget: () => draft.value?.forget(),
  }
}
