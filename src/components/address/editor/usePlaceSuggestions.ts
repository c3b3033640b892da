/*
 * Offers places for an address: one suggestion from the phone's position, and candidates from a
 * typed search. `locate` stores the position and looks up the place there, while `search` fills
 * the results. Both kinds get their distance from the same `phonePosition`, so candidates that are
 * already shown gain a distance once the phone is located. Results that arrive close the
 * suggestion.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { getAddressByLocation, searchAddress } from '@/api/address'
import { useLoader } from '@/composables/useLoader'
import { fullAddress } from '@/platform/map'
import type { Position } from '@/platform/position'
import { distanceBetween, distanceText, greatestError, isRough } from '@/utils/distance'
import { findUserPosition } from '@/utils/permissionUtil'

function addDistance(from: Position | undefined, to: Position, text: string) {
  // NaN stands for "no distance", which leaves the text as it is. That happens if the position is
  // missing or too rough.
  const km = from && !isRough(from) ? distanceBetween(from, to) : NaN
  return Number.isNaN(km) ? text : `距您${distanceText(km)}|${text}`
}

export function usePlaceSuggestions() {
  const phonePosition = shallowRef<Position>()
  const { data: phonePlace, load: findPhonePlace } = useLoader(getAddressByLocation, { loadOnce: true, loadLater: true })
  const isLocating = ref(false)
  const { data: results, load: search } = useLoader(searchAddress, { loadOnce: true, loadLater: true })
  /** False once the user has chosen a place. The phone may still find its position after that. */
  const isWanted = ref(false)
  function closeSuggestion() {
    isWanted.value = false
    phonePlace.value = undefined
  }
  // An empty list is truthy, so a search without hits closes the suggestion too. Clearing the
  // results to undefined doesn't.
  watch(results, list => list && closeSuggestion())

  const suggestion = computed(() => {
    if (!isWanted.value || !phonePlace.value) return
    const { address, recommendAddress = '', ...area } = phonePlace.value
    const position = { longitude: Number(area.longitude), latitude: Number(area.latitude) }
    const detail = addDistance(phonePosition.value, position, recommendAddress)
    return { ...position, title: address, address, detail, area: phonePlace.value }
  })

  const candidates = computed(() => results.value?.map(({ title, address, location }) => {
    const position = { longitude: Number(location?.lng), latitude: Number(location?.lat) }
    // Without a location both coordinates are NaN, because `Number(undefined)` is NaN.
    const detail = addDistance(phonePosition.value, position, address)
    return { ...position, title, address: fullAddress({ address, name: title }), detail }
  }))

  return {
    phonePosition, suggestion, candidates, closeSuggestion,
    isLocating: computed(() => isWanted.value && isLocating.value),
    closeCandidates: () => void (results.value = undefined),
    search: (keyword: string, region?: string) => search({ keyword, pageIndex: 1, pageSize: 3, ...(region && { region }) }),

    async locate(withoutTap = false) {
      isWanted.value = true
      isLocating.value = true
      const position = await findUserPosition({ withoutTap, greatestError }) || undefined
      // If locating fails, an earlier position stays and distances are still measured from it.
      if (position) phonePosition.value = position
      // The place isn't awaited: the caller gets the position first, and `isLocating` stays true
      // until the place is found. A rough position is stored but not looked up.
      void (position && !isRough(position) ? findPhonePlace(position) : Promise.resolve()).then(() => (isLocating.value = false))
      return position
    },
  }
}
