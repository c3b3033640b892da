import { effectScope, onScopeDispose, reactive, shallowRef, toRef, type EffectScope } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import type { WflowInstance } from '@/features/workflow/api/wflowTask'
import { canChange, flattenItems } from '@/features/workflow/formItems'
import { fieldPerms } from '@/features/workflow/rules'
import { toComparable } from '@/utils/sameValue'

/** What the user has typed survives a reload, except in fields that other people have changed. */
export function useInstanceForm() {
  let scope: EffectScope | undefined
  const draft = shallowRef<ReturnType<typeof useDraft>>()
  /** `text` is the form as the server sent it, for a comparison with the next answer. */
  let current: { text: string, form: Pick<WflowInstance, 'formItems' | 'formConfig' | 'formData'> } | undefined
  onScopeDispose(() => scope?.stop())

  return {
    draft,
    open(instance: WflowInstance): WflowInstance {
      const { formItems, formConfig } = instance
      const text = toComparable([formItems, formConfig, instance.formData])
      // The server has sent the same form again, so the page keeps the one in which the user is typing.
      if (current?.text === text) return { ...instance, ...current.form }
      scope?.stop()
      const fields = flattenItems(formItems)
      const formData = reactive<FormRecord>({ ...instance.formData })
      // The draft restores fields that the user can change now, and hidden fields, because a rule may have filled them.
      const draftFields = fields.filter(item => item.perm === fieldPerms.hidden || canChange(item))
        .map(({ id }) => [id, toRef(formData, id)])
      scope = effectScope(true)
      draft.value = fields.some(canChange)
        ? scope.run(() => useDraft(`wflow:${instance.instanceId}`, reactive(Object.fromEntries(draftFields)), { editsRecord: true }))
        : undefined
      current = { text, form: { formItems, formConfig, formData } }
      return { ...instance, formData }
    },
    /** Call this when the form has been sent. */
    forget: () => draft.value?.finish(),
  }
}
