import { reactive, ref, toRefs } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord, WflowFormItem } from '@/features/workflow/api/wflowForm'
import { flattenItems, mapItems } from '@/features/workflow/formItems'

/** Returns the settings that decide which values a field can hold, as text. For a table this includes its columns. */
const kindOf = (item: WflowFormItem) =>
  JSON.stringify([...mapItems([item]).values()].map(({ id, name, props }) => [id, name, props?.options, props?.format]))

/**
 * Stores a draft like `useDraft`, for a form whose definition may change between two visits. If the definition of a field has changed, this
 * field begins empty.
 */
export function useFormDraft(name: string, order: { formData: FormRecord }, formItems: unknown) {
  const kinds = Object.fromEntries(flattenItems(formItems).map(item => [item.id, kindOf(item)]))
  const kept = reactive({ ...toRefs(order), kinds: {} as typeof kinds })
  const initial = order.formData
  const draft = useDraft(name, kept)
  const restored = ref(order.formData !== initial)
  if (restored.value) {
    const same = Object.entries(order.formData).filter(([id]) => id in kinds && kept.kinds[id] === kinds[id])
    order.formData = { ...initial, ...Object.fromEntries(same) }
    restored.value = JSON.stringify(order.formData) !== JSON.stringify(initial)
  }
  kept.kinds = kinds
  return {
    ...draft,
    get restored() {
      return restored.value
    },
    drop() {
      order.formData = { ...initial }
      restored.value = false
    },
  }
}
