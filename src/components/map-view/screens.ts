import { showPhoneScreen } from '@/platform/dialogs'
import type { openPlace as OpenPlace, Place } from '@/platform/map'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

/** Rejects if the places failed to load, so that the caller can offer another way. */
export async function choosePlace(centre?: Position) {
  let havePlacesFailed = false
  const place = await showPhoneScreen<Place>(PlaceChooser, { centre, onLost: (hasFailed: boolean) => void (havePlacesFailed = hasFailed) })
  if (!place && havePlacesFailed) throw new Error('no place came')
  return place
}
export const openPlace: typeof OpenPlace = (place, options) => showPhoneScreen(PlaceView, { place, ...options })
