/** All positions are in GCJ-02, like the maps and addresses of the app. */
import type { LocateOptions as PluginOptions, Position, PositionPlugin } from './contract'
import { awaitPictures } from './firstPictures'
import { awaitOtherApp } from './lifecycle'
import { defineService, nativePlugin } from './service'
import { rejectAfter } from './timers'

export type { Position } from './contract'

export interface LocateOptions extends PluginOptions {
  /** In metres. If the first position may be wrong by more than this, the phone looks for a better one, but only briefly. */
  greatestError?: number
}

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

/** In ms. Users wait this long at most for a better position than the first one. */
const patience = 3000

/**
 * The second search begins in the callback of the first one, because some web views ask the user again if it begins later. It watches the
 * position, because browsers often return the rough one again before they find a better one.
 */
const findInBrowser = ({ timeout, highAccuracy, greatestError = Infinity }: LocateOptions) =>
  new Promise<GeolocationPosition>((resolve, reject) => {
    const { geolocation } = navigator
    const isRough = ({ coords }: GeolocationPosition) => coords.accuracy > greatestError
    geolocation.getCurrentPosition((first) => {
      if (!isRough(first)) return resolve(first)
      let best = first
      const watch = geolocation.watchPosition((found) => {
        if (found.coords.accuracy < best.coords.accuracy) best = found
        if (!isRough(best)) finish()
      }, undefined, { enableHighAccuracy: true })
      setTimeout(finish, patience)
      function finish() {
        geolocation.clearWatch(watch)
        resolve(best)
      }
    }, reject, { timeout, enableHighAccuracy: highAccuracy, maximumAge: 1000 })
  })

const inBrowser: PositionService = {
  // A web page can't know this. Only asking for the position tells whether it can be found.
  isOn: async () => true,
  openSettings: async () => {},
  async locate(options) {
    const { coords } = await findInBrowser(options)
    return { ...await convertPosition(coords, 'WGS84', 'GCJ02'), accuracy: coords.accuracy }
  },
}

async function findInShell(plugin: PositionPlugin, { greatestError = Infinity, ...options }: LocateOptions) {
  const first = await plugin.locate({ ...options, type: 'gcj02' })
  const { accuracy = 0 } = first
  if (accuracy <= greatestError || options.highAccuracy) return first
  const better = plugin.locate({ ...options, type: 'gcj02', highAccuracy: true, timeout: patience })
  return rejectAfter(patience, better).then(found => (found.accuracy ?? 0) < accuracy ? found : first, () => first)
}

export const position = defineService<PositionService>(() => {
  const plugin = nativePlugin('Position')
  return plugin
    ? {
        // Without an answer from the plug-in, the app assumes that the location service is on.
        isOn: () => rejectAfter(2000, plugin.isOn()).then(({ on }) => on, () => true),
        openSettings: () => awaitOtherApp(plugin.openSettings()),
        locate: options => findInShell(plugin, options),
      }
    : inBrowser
})
