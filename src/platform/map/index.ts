/** The phone's map: choosing a place on it and looking at one. All positions are in GCJ-02. */
import type { Position } from '../position'
import { loadModule } from '../release'
import { defineService } from '../service'

export interface Place extends Position {
  name: string
  address: string
}

/** Returns the address of a place with its name, since the name alone isn't enough to find it. */
export const fullAddress = ({ address = '', name = '' }: Partial<Place>) => address.endsWith(name) ? address : address + name

interface MapService {
  choosePlace: (centre?: Position) => Promise<Place | undefined>
  openPlace: (place: Place, options?: { showRoute?: boolean }) => Promise<unknown>
}

/** The map's screens use the app's components, so the app passes them in when it starts. */
let screens: () => Promise<MapService>
export const setMapScreens = (load: typeof screens) => void (screens = load)
export const phoneMap = defineService<MapService>(() => screens())

const openMap = () => loadModule(phoneMap)

/** Lets the user choose a place. Returns nothing if they leave the map, and rejects if it can't open. */
export const choosePlace: MapService['choosePlace'] = async centre => (await openMap()).choosePlace(centre)

/** Shows a place on the map and the way to it. Settles when the user has left the map. */
export const openPlace: MapService['openPlace'] = async (place, options) => (await openMap()).openPlace(place, options)
