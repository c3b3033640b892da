/*
 * Holds the choices for booking a venue on behalf of somebody: a day, a venue and a room. The day
 * loads the list, the list and the choice give `venueId`, that id loads the details, and these
 * together with the day and room load the usage. Answers carry the key they were loaded for, so
 * one for an earlier choice isn't shown.
 */
import { computed, ref, watch } from 'vue'
import { useLoader } from '@/composables/useLoader'
import { usePageQuery } from '@/platform/pages'
import { store } from '@/store'
import { getDayKind, getVenue, listVenues, venueKinds, type ExclusiveKind } from './api/venue'
import { createMarksLoader } from './hourMarks'
import { useEightDays } from './useEightDays'
import { venueIdOf } from './venues'

export function useOnBehalf(kind: ExclusiveKind) {
  const query = usePageQuery<{ communityId?: string, type?: string }>()
  const { days, date } = useEightDays()

  const { data: list, status, load: loadList } = useLoader(async (date: string) => {
    // A failure here doesn't stop the list, which then uses the community that the store has.
    if (!query.communityId) await store.ensureAccount().catch(() => {})
    const communityId = query.communityId || store.communityId
    return { communityId, venues: await listVenues(kind)({ type: query.type ?? '', communityId, date }) }
  }, { loadLater: true })
  const reloadList = () => loadList(date.value)
  watch(date, reloadList, { immediate: true })

  const venues = computed(() => list.value?.venues ?? [])
  const chosenId = ref('')
  // If a new day's list lacks the chosen venue, the first one is used. `chosenId` stays, so the
  // choice returns with a list that has it.
  const listed = computed(() => venues.value.find(venue => venueIdOf(venue) === chosenId.value) ?? venues.value[0])
  const venueId = computed(() => listed.value ? venueIdOf(listed.value) : '')

  const { data: detail, status: detailStatus, load: loadDetail } = useLoader(async (id: string) =>
    ({ id, venue: await getVenue(kind, id) }), { loadLater: true })
  const reloadDetail = () => void (venueId.value && loadDetail(venueId.value))
  watch(venueId, reloadDetail)
  // Undefined until the details of this very venue are there. If the server finds none, the entry
  // from the list serves.
  const venue = computed(() => detail.value?.id === venueId.value ? detail.value.venue ?? listed.value : undefined)

  /** The id of the chosen room. */
  const detailId = ref('')
  const loadMarks = createMarksLoader(kind)
  const { data: usage, load: loadUsage } = useLoader(async (venueId: string, date: string, detailId: string) => {
    // For other kinds this is `false`, which adds nothing when spread.
    const room = kind === venueKinds.activity && { detailId }
    const [day, marks] = await Promise.all([getDayKind(date), loadMarks({ venueId, date, ...room })])
    // Venue 7 on 2030-05-01 with room 3 gives "7,2030-05-01,3", which must equal the key built
    // from the current choice.
    return { of: [venueId, date, detailId].join(), day, marks }
  }, { loadLater: true })
  const reloadUsage = async () => void (venue.value && await loadUsage(venueId.value, date.value, detailId.value))
  watch([venue, date, detailId], reloadUsage)

  return {
    kind, days, date, venues, status, reloadList, listed, venueId, venue, detailStatus, reloadDetail, detailId, reloadUsage,
    communityId: computed(() => list.value?.communityId),
    choose: (id: string) => void (chosenId.value = id),
    usage: computed(() => usage.value?.of === [venueId.value, date.value, detailId.value].join() ? usage.value : undefined),
  }
}
export type OnBehalf = ReturnType<typeof useOnBehalf>
