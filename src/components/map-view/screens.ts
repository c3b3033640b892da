import { pageDialogs } from '@/platform/dialogs'
import type { openPlace as OpenPlace, Place } from '@/platform/map'
import { createPageCheck } from '@/platform/pages'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

/** In ms. Who closes the map earlier has changed their mind, and isn't tired of waiting for the places. */
const patience = 3000

/** Rejects if the places didn't load, so that the caller can offer another way. */
export async function choosePlace(centre?: Position) {
  const openedAt = performance.now()
  const isOnTop = createPageCheck()
  /** Undefined until the first places have loaded or failed to load. */
  let havePlacesFailed: boolean | undefined
  const onLost = (hasFailed: boolean) => void (havePlacesFailed = hasFailed)
  const place = await pageDialogs().showPhoneScreen<Place>(PlaceChooser, { centre, onLost })
  // Another page that opens ends the map too.
  if (!place && isOnTop() && (havePlacesFailed ?? performance.now() - openedAt > patience)) throw new Error('no place came')
  return place
}
export const openPlace: typeof OpenPlace = (place, options) => pageDialogs().showPhoneScreen(PlaceView, { place, ...options })
