/*
 * Holds the state of a search for homes: the tab, the keyword, the filter and the current query.
 * `showTab`, `searchFor` and `reset` change the state and then call `start`, which copies it into
 * a new numbered query. `isValid` tests such a query before it is sent.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import type { PageRequest } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { debounce } from '@/platform/timers'
import { searchPlaces, type ListingQuery } from './api/housingListing'
import type { HomeFamily } from './families'

/** The filter has no effect until the next search starts. */
export function useHomeSearch(family: HomeFamily, isNearby = false) {
  const tab = ref(0)
  const keyword = ref('')
  const filter = reactive<Record<string, string>>(isNearby ? { location: searchPlaces.nearUser } : {})

  function createSearch(number: number) {
    // Blank values are left out of the query, while "0" stays because it is a text that isn't
    // empty.
    const given = Object.entries({ ...filter, keyword: keyword.value }).map(([field, value]) => [field, value.trim()])
    const query = { ...Object.fromEntries(given.filter(([, value]) => value)), propertyType: family.kinds[tab.value].type }
    // Each search has a new number, so that the page creates a new list for it.
    return { number, query: query as Omit<ListingQuery, keyof PageRequest> }
  }
  const current = shallowRef(createSearch(0))
  const start = () => void (current.value = createSearch(current.value.number + 1))

  return reactive({
    current,
    filter,
    tab,
    kind: computed(() => family.kinds[tab.value]),
    isNarrowed: computed(() => Object.keys(current.value.query).some(field => !['propertyType', 'keyword', 'location'].includes(field))),
    start,
    showTab(index: number) {
      tab.value = index
      start()
    },
    searchFor: debounce((text: string) => {
      keyword.value = text.trim()
      start()
    }, 300),
    reset() {
      // The place goes back to "near the user" instead of becoming blank. The keyword and the tab
      // stay as they are.
      Object.keys(filter).forEach(field => (filter[field] = field === 'location' ? searchPlaces.nearUser : ''))
      start()
    },
    isValid(query: object) {
      const ends = family.ranges.flatMap(({ ends }) => ends)
      // "5", "5." and ".5" pass, while ".", "-1" and "1.2.3" fail. An end that was left blank
      // isn't in the query and so counts as valid.
      const invalid = ends.find(({ field }) => field in query && !/^(\d+\.?\d*|\.\d+)$/.test((query as Record<string, string>)[field]))
      if (invalid) toast(invalid.mistake)
      return !invalid
    },
  })
}

export type HomeSearch = ReturnType<typeof useHomeSearch>
