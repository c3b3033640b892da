/** All positions are in GCJ-02, like the maps and addresses of the app. */
import type { LocateOptions, Position } from './contract'
import { awaitPictures } from './firstPictures'
import { awaitOtherApp } from './lifecycle'
import { defineService, nativePlugin } from './service'
import { rejectAfter } from './timers'

export type { LocateOptions, Position } from './contract'

export interface PositionService {
  isOn: () => Promise<boolean>
  openSettings: () => Promise<unknown>
  locate: (options: LocateOptions) => Promise<Position>
}

/** Returns nothing if a number is missing or there is no such place, because a map would freeze the app there. */
export function toPosition(longitude: unknown, latitude: unknown): Position | undefined {
  const [east, north] = [longitude, latitude].map(Number)
  return east && north && Math.abs(east) <= 180 && Math.abs(north) <= 90 ? { longitude: east, latitude: north } : undefined
}

const loadConverter = () => import('gcoord')
// Somebody may need their first position where there is no signal, such as a worker who clocks in.
void awaitPictures().then(loadConverter).catch(() => {})

type CoordinateSystem = 'WGS84' | 'GCJ02'
export async function convertPosition({ longitude, latitude }: Position, from: CoordinateSystem, to: CoordinateSystem): Promise<Position> {
  const { default: gcoord } = await loadConverter()
  const [east, north] = gcoord.transform([longitude, latitude], gcoord[from], gcoord[to])
  return { longitude: east, latitude: north }
}

const inBrowser: PositionService = {
  // A web page can't know this. Only asking for the position tells whether it can be found.
  isOn: async () => true,
  openSettings: async () => {},
  async locate({ timeout, highAccuracy }) {
    const options = { timeout, enableHighAccuracy: highAccuracy, maximumAge: 1000 }
    const found = await new Promise<GeolocationPosition>((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(resolve, reject, options))
    const { accuracy } = found.coords
    return { ...await convertPosition(found.coords, 'WGS84', 'GCJ02'), accuracy }
  },
}

export const position = defineService<PositionService>(() => {
  const plugin = nativePlugin('Position')
  return plugin
    ? {
        // Without an answer from the plug-in, the app assumes that the location service is on.
        isOn: () => rejectAfter(2000, plugin.isOn()).then(({ on }) => on, () => true),
        openSettings: () => awaitOtherApp(plugin.openSettings()),
        locate: options => plugin.locate({ ...options, type: 'gcj02' }),
      }
    : inBrowser
})
