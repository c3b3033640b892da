import { phoneScreen } from '@/platform/dialogs'
import type { Place } from '@/platform/map'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

/** Lets the user choose a place on the map. It fails if the map didn't load, so that the page can offer another way. */
export async function choosePlace(centre?: Position) {
  let isLost = false
  const place = await phoneScreen<Place>(PlaceChooser, { centre, onLost: (lost: boolean) => void (isLost = lost) })
  if (!place && isLost) throw new Error('no place came')
  return place
}
export const openPlace = (place: Place, options?: { showWay?: boolean }) => phoneScreen(PlaceView, { place, ...options })
