/** All positions use GCJ-02, China's coordinate system. */
import type { Position } from '../position'
import { createPageCheck } from '../pages/openPages'
import { loadModule } from '../release'
import { defineService } from '../service'

export interface Place extends Position {
  name: string
  address: string
}

/**
 * Adds the name unless the address already ends with it: "Main Road 5" and "Cafe" give "Main Road
 * 5Cafe", while "Main Road 5 Cafe" stays as it is.
 */
export const fullAddress = ({ address = '', name = '' }: Partial<Place>) => address.endsWith(name) ? address : address + name

interface MapService {
  choosePlace: (centre?: Position) => Promise<Place | undefined>
  openPlace: (place: Place, options?: { showRoute?: boolean, zoom?: number }) => Promise<unknown>
}

/**
 * This has no value until setMapScreens runs, so that must happen before phoneMap calls it.
 */
let screens: () => Promise<MapService>
export const setMapScreens = (load: typeof screens) => void (screens = load)
export const phoneMap = defineService<MapService>(() => screens())

export const openMap = () => loadModule(phoneMap)

/** The user may leave the page while the map loads. Then it doesn't open. */
async function openMapHere() {
  // Created before the wait, so that the check is about the page that asked for the map.
  const isOnTop = createPageCheck()
  const map = await openMap()
  return isOnTop() ? map : undefined
}

/**
 * Undefined can mean that the user has left the page, as well as that no place was chosen.
 */
export const choosePlace: MapService['choosePlace'] = async centre => (await openMapHere())?.choosePlace(centre)

export const openPlace: MapService['openPlace'] = async (place, options) => (await openMapHere())?.openPlace(place, options)
