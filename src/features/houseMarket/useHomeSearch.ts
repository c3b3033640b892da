import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageRequest } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { debounce } from '@/platform/timers'
import type { ListingQuery } from './api/housingListing'
import type { HomeFamily } from './families'

/**
 * What a list of homes is searched by. What is changed in the filter holds from the next search on, and never in the
 * middle of a list.
 */
export function useHomeSearch(family: HomeFamily, isNearby = false) {
  const tab = ref(0)
  const keyword = ref('')
  const filter = reactive<Record<string, string>>(isNearby ? { location: '1' } : {})

  function ask(number: number) {
    const given = Object.entries({ ...filter, keyword: keyword.value }).map(([field, value]) => [field, value.trim()])
    const query = { ...Object.fromEntries(given.filter(([, value]) => value)), propertyType: family.kinds[tab.value].type }
    /** Each search is a list of its own. */
    return { number, query: query as Omit<ListingQuery, keyof PageRequest> }
  }
  const asked = shallowRef(ask(0))
  const start = () => void (asked.value = ask(asked.value.number + 1))

  return reactive({
    asked,
    filter,
    tab,
    kind: computed(() => family.kinds[tab.value]),
    /** Whether the shown list leaves something out. */
    isNarrowed: computed(() => Object.keys(asked.value.query).some(field => !['propertyType', 'keyword', 'location'].includes(field))),
    start,
    showTab(index: number) {
      tab.value = index
      start()
    },
    find: debounce((text: string) => {
      keyword.value = text.trim()
      start()
    }, 300),
    reset() {
      Object.keys(filter).forEach(field => (filter[field] = field === 'location' ? '1' : ''))
      start()
    },
    /** Tells the user of a number that is none; nothing is asked by it. */
    isRight(query: object) {
      const ends = family.ranges.flatMap(({ ends }) => ends)
      const wrong = ends.find(({ field }) => field in query && !/^(\d+\.?\d*|\.\d+)$/.test((query as Record<string, string>)[field]))
      if (wrong) toast(wrong.mistake)
      return !wrong
    },
  })
}

export type HomeSearch = ReturnType<typeof useHomeSearch>
