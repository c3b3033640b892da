import { phoneScreen } from '@/platform/dialogs'
import type { Place } from '@/platform/map'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

/** Who leaves a map that didn't load has to find another way. */
export async function choosePlace(centre?: Position) {
  let isLost = false
  const place = await phoneScreen<Place>(PlaceChooser, { centre, onLost: (lost: boolean) => void (isLost = lost) })
  if (!place && isLost) throw new Error('no place came')
  return place
}
export const openPlace = (place: Place, options?: { showWay?: boolean }) => phoneScreen(PlaceView, { place, ...options })
