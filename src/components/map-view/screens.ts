import { phoneScreen } from '@/platform/dialogs'
import type { Place } from '@/platform/map'
import type { Position } from '@/platform/position'
import PlaceChooser from './PlaceChooser.vue'
import PlaceView from './PlaceView.vue'

export const choosePlace = (centre?: Position) => phoneScreen<Place>(PlaceChooser, { centre })
export const openPlace = (place: Place, options?: { showWay?: boolean }) => phoneScreen(PlaceView, { place, ...options })
