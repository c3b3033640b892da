import { ref } from 'vue'
import { modal } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { asList } from '@/utils/shapes'

const most = 10

/** What was searched for lately, the latest first; kept on the phone. */
export function useRecentTerms(name = 'searchHistory') {
  const key = ownKey(name)
  const terms = ref(asList<string>(getStorage(key)).slice(0, most))

  function keep(list: string[]) {
    terms.value = list
    setStorage(key, list)
  }

  const forget = (term: string) => keep(terms.value.filter(known => known !== term))

  function remember(text: string) {
    const term = text.trim()
    if (term) keep([term, ...terms.value.filter(known => known !== term)].slice(0, most))
  }

  async function clear() {
    const { confirm } = await modal({ title: '提示', text: '确定要清空搜索历史吗？' })
    if (!confirm) return
    terms.value = []
    removeStorage(key)
  }

  return { terms, remember, forget, clear }
}
