/*
 * Keeps a form's entries as a draft, together with a short text for each field that describes its
 * definition. When a draft comes back, only entries whose text is still the same are kept. Tables
 * are compared column by column, and everything else returns to its initial value.
 */
import { reactive, toRefs } from 'vue'
import { useDraft } from '@/composables/useDraft'
import type { FormRecord, WflowFormItem } from '@/features/workflow/api/wflowForm'
import { flattenItems, mapItems } from '@/features/workflow/formItems'
import { asList, getOwnValue } from '@/utils/shapes'

const kindOf = (item: WflowFormItem) =>
  JSON.stringify([...mapItems([item]).values()].map(({ id, name, props }) => [id, name, props?.options, props?.format]))

/** The rows keep their entries in the columns that haven't changed. */
function fitRows(rows: unknown[], { props }: WflowFormItem, earlierKind = '') {
  // Without its outer brackets, a column's text can be found inside the text of the whole table.
  const isUnchanged = (column: WflowFormItem) => earlierKind.includes(kindOf(column).slice(1, -1))
  return asList(rows).map(row => Object.fromEntries(flattenItems(props?.columns).map(column =>
    [column.id, isUnchanged(column) ? getOwnValue(row, column.id) ?? null : null])))
}

/** Restores what the user typed earlier, except in fields and columns whose definition has changed since then. */
export function useFormDraft(name: string, entries: { formData: FormRecord }, formItems: unknown) {
  const items = flattenItems(formItems)
  const kinds = Object.fromEntries(items.map(item => [item.id, kindOf(item)]))
  const stored = reactive({ ...toRefs(entries), kinds: {} as typeof kinds })
  const initial = entries.formData
  const draft = useDraft(name, stored)
  // Another object in `formData` means that `useDraft` has put a draft there.
  let restored = entries.formData !== initial
  if (restored) {
    const kept = Object.entries(entries.formData).flatMap(([id, value]) => {
      if (id in kinds && stored.kinds[id] === kinds[id]) return [[id, value]]
      const table = items.find(item => item.name === 'TableList' && String(item.id) === id)
      return table && Array.isArray(value) ? [[id, fitRows(value, table, stored.kinds[id])]] : []
    })
    entries.formData = { ...initial, ...Object.fromEntries(kept) }
    restored = JSON.stringify(entries.formData) !== JSON.stringify(initial)
  }
  // Must come after the comparison, which still needs the earlier kinds.
  stored.kinds = kinds
  return { ...draft, restored }
}
