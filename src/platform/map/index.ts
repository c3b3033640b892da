/** The phone's map: choosing a place on it and looking at one. All positions are in GCJ-02. */
import type { Position } from '../position'
import { loadForUser } from '../release'
import { defineService } from '../service'

export interface Place extends Position {
  name: string
  address: string
}

/** Where it lies, down to its name: that alone may be anywhere. */
export const fullAddress = ({ address = '', name = '' }: Partial<Place>) => address.endsWith(name) ? address : address + name

interface MapService {
  choosePlace: (centre?: Position) => Promise<Place | undefined>
  openPlace: (place: Place, options?: { showWay?: boolean }) => Promise<unknown>
}

/** Its screens are made of the app's parts: the start tells where they are. */
let screens: () => Promise<MapService>
export const useMapScreens = (load: typeof screens) => void (screens = load)
export const phoneMap = defineService<MapService>(() => screens())

const openMap = () => loadForUser(phoneMap)

/** Answers the chosen place, or nothing when the user leaves the map; rejects when it can't be opened. */
export const choosePlace: MapService['choosePlace'] = async centre => (await openMap()).choosePlace(centre)

/** Shows a place and the way to it, at once for who is in a hurry; settles when the user has left the map. */
export const openPlace: MapService['openPlace'] = async (place, options) => (await openMap()).openPlace(place, options)
