/*
 * Opens a form twice in separate scopes, like two visits to the page, to see which typed values
 * the draft brings back.
 */
import { expect, test } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { FieldPerm } from '@/features/workflow/api/wflowForm'
import { useInstanceForm } from './useInstanceForm'

test('when a form opens again, typed text comes back only to fields that can still be changed', async () => {
  function open(perm: FieldPerm) {
    const page = effectScope()
    const formItems = [{ id: 'sum', perm }, { id: 'note', perm: 'E' as const }].map(item => ({ ...item, name: 'TextInput', title: '' }))
    const { formData } = page.run(useInstanceForm)!.open({ instanceId: '1', processDefName: '', formItems, formData: { sum: '10' } })
    return { page, formData }
  }
  const { page, formData } = open('E')
  Object.assign(formData, { sum: '99', note: '加急' })
  // Vue runs watchers after a tick by default, so stopping the scope sooner could lose the typed
  // text.
  await nextTick()
  page.stop()
  expect(open('R').formData).toEqual({ sum: '10', note: '加急' })
})
