/*
 * Keeps the last ten search terms, newest first, in a ref and in storage under a key from
 * `userKey`, which is worked out once per call.
 */
import { ref } from 'vue'
import { pageDialogs } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'

const maximum = 10

export function useRecentTerms(name = 'searchHistory') {
  const { modal } = pageDialogs()
  const key = userKey(name)
  const terms = ref(asList<string>(getStorage(key)).slice(0, maximum))

  function storeTerms(list: string[]) {
    terms.value = list
    setStorage(key, list)
  }

  const removeTerm = (term: string) => storeTerms(terms.value.filter(other => other !== term))

  // Adding "b" to ["a", "b"] gives ["b", "a"], so a repeated term moves to the front. Blank text
  // is ignored, and an eleventh term drops the oldest.
  function addTerm(text: string) {
    const term = text.trim()
    if (term) storeTerms([term, ...terms.value.filter(other => other !== term)].slice(0, maximum))
  }

  async function clearTerms() {
    const { confirm } = await modal({ title: '提示', text: '确定要清空搜索历史吗？' })
    if (!confirm) return
    terms.value = []
    removeStorage(key)
  }

  return { terms, addTerm, removeTerm, clearTerms }
}
