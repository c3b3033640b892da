import { reactive, toRefs } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord, WflowFormItem } from '@/features/workflow/api/wflowForm'
import { flattenItems, mapItems } from '@/features/workflow/formItems'

const kindOf = (item: WflowFormItem) =>
  JSON.stringify([...mapItems([item]).values()].map(({ id, name, props }) => [id, name, props?.options, props?.format]))

/** Restores what the user typed earlier, except in fields whose definition has changed since then. */
export function useFormDraft(name: string, entries: { formData: FormRecord }, formItems: unknown) {
  const kinds = Object.fromEntries(flattenItems(formItems).map(item => [item.id, kindOf(item)]))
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
