import { effectScope, onScopeDispose, reactive, shallowRef, toRef, type EffectScope } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import type { WflowInstance } from '@/features/workflow/api/wflowTask'
import { canChange, flattenItems } from '@/features/workflow/formItems'
import { toMeaning } from '@/utils/sameValue'

/** Keeps the user's changes in the form of a process over a comment and a reload, except in fields that others have changed since. */
export function useInstanceForm() {
  let scope: EffectScope | undefined
  const draft = shallowRef<ReturnType<typeof useDraft>>()
  /** The open form, and the same form as text, as the service has sent it. */
  let current: { text: string, form: Pick<WflowInstance, 'formItems' | 'formConfig' | 'formData'> } | undefined
  onScopeDispose(() => scope?.stop())

  return {
    draft,
    /** Returns the process with a form that the user can change. */
    open(instance: WflowInstance): WflowInstance {
      const { formItems, formConfig } = instance
      const text = toMeaning([formItems, formConfig, instance.formData])
      // The form itself hasn't changed, so the user's typing and uploads in it go on.
      if (current?.text === text) return { ...instance, ...current.form }
      scope?.stop()
      const fields = flattenItems(formItems)
      const formData = reactive<FormRecord>({ ...instance.formData })
      // A field that can only be read by now doesn't get the text from an earlier step.
      const open = fields.filter(item => item.perm === 'H' || canChange(item)).map(({ id }) => [id, toRef(formData, id)])
      scope = effectScope(true)
      draft.value = fields.some(canChange)
        ? scope.run(() => useDraft(`wflow:${instance.instanceId}`, reactive(Object.fromEntries(open)), { stored: true }))
        : undefined
      current = { text, form: { formItems, formConfig, formData } }
      return { ...instance, formData }
    },
    /** To be called once the form has been sent. */
    forget: () => draft.value?.forget(),
  }
}
