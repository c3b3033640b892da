/*
 * Opens the two map screens through phoneScreen; what choosePlace gives back is typed as a Place.
 */
import { phoneScreen } from '../dialogs'
import type { Position } from '../position'
import type { Place } from '.'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

export const choosePlace = (centre?: Position) => phoneScreen<Place>(PlaceChooser, { centre })
export const openPlace = (place: Place, options?: { showWay?: boolean }) => phoneScreen(PlaceView, { place, ...options })
