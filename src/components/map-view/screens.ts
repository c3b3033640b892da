import { showPhoneScreen } from '@/platform/dialogs'
import type { openPlace as OpenPlace, Place } from '@/platform/map'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

/** In ms. Who closes the map earlier has changed their mind, and isn't tired of waiting for the places. */
const patience = 3000

/** Rejects if the places didn't load, so that the caller can offer another way. */
export async function choosePlace(centre?: Position) {
  const openedAt = performance.now()
  /** Undefined until the first places have loaded or failed to load. */
  let havePlacesFailed: boolean | undefined
  const place = await showPhoneScreen<Place>(PlaceChooser, { centre, onLost: (hasFailed: boolean) => void (havePlacesFailed = hasFailed) })
  if (!place && (havePlacesFailed ?? performance.now() - openedAt > patience)) throw new Error('no place came')
  return place
}
export const openPlace: typeof OpenPlace = (place, options) => showPhoneScreen(PlaceView, { place, ...options })
