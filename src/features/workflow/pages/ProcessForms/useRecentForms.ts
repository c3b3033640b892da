/*
 * Keeps the forms that were added last, newest first, in a ref and in storage under a key of the
 * user. Both are written together through storeForms.
 */
import { shallowRef } from 'vue'
import type { WflowFormEntry } from '@/features/workflow/api/wflowForm'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'

const mostForms = 11

export function useRecentForms() {
  const key = userKey('recentlyUsed')
  const forms = shallowRef(asList<WflowFormEntry>(getStorage(key)))

  function storeForms(list: WflowFormEntry[]) {
    forms.value = list
    setStorage(key, list)
  }

  return {
    forms,
    add: (form: WflowFormEntry) => storeForms([form, ...forms.value.filter(({ formId }) => formId !== form.formId)].slice(0, mostForms)),
    // Forms that are no longer available drop out, and the others take their new data but keep
    // their order.
    update: (available: WflowFormEntry[]) =>
      storeForms(forms.value.flatMap(({ formId }) => available.find(form => form.formId === formId) ?? [])),
  }
}
