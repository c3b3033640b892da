import { reactive, toRefs } from 'vue'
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
export function useFormDraft(name: string, entries: { formData: FormRecord }, formItems: unknown) {
  const kinds = Object.fromEntries(flattenItems(formItems).map(item => [item.id, kindOf(item)]))
  /** The draft also stores how the fields were defined when the user typed into them. */
  const stored = reactive({ ...toRefs(entries), kinds: {} as typeof kinds })
  const initial = entries.formData
  const draft = useDraft(name, stored)
  let restored = entries.formData !== initial
  if (restored) {
    const unchanged = Object.entries(entries.formData).filter(([id]) => id in kinds && stored.kinds[id] === kinds[id])
    entries.formData = { ...initial, ...Object.fromEntries(unchanged) }
    restored = JSON.stringify(entries.formData) !== JSON.stringify(initial)
  }
  stored.kinds = kinds
  return { ...draft, restored }
}
