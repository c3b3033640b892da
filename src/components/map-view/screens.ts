import { showPhoneScreen } from '@/platform/dialogs'
import type { Place } from '@/platform/map'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

/**
 * Opens a page where the user chooses a place on the map. If the map doesn't load, this rejects, so that the caller can offer another way.
 */
export async function choosePlace(centre?: Position) {
  let isLost = false
  const place = await showPhoneScreen<Place>(PlaceChooser, { centre, onLost: (lost: boolean) => void (isLost = lost) })
  if (!place && isLost) throw new Error('no place came')
  return place
}
export const openPlace = (place: Place, options?: { showRoute?: boolean }) => showPhoneScreen(PlaceView, { place, ...options })
