import { shallowRef } from 'vue'
import type { WflowFormEntry } from '@/features/workflow/api/wflowForm'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { asList } from '@/utils/shapes'

const most = 11

/** The forms that the user started last, the latest first; kept on the phone. */
export function useRecentForms() {
  const key = ownKey('recentlyUsed')
  const forms = shallowRef(asList<WflowFormEntry>(getStorage(key)))

  function keep(list: WflowFormEntry[]) {
    forms.value = list
    setStorage(key, list)
  }

  return {
    forms,
    remember: (form: WflowFormEntry) => keep([form, ...forms.value.filter(({ formId }) => formId !== form.formId)].slice(0, most)),
    /** Those that can still be started, as they are now. */
    keepOnly: (known: WflowFormEntry[]) =>
      keep(forms.value.flatMap(({ formId }) => known.find(form => form.formId === formId) ?? [])),
  }
}
