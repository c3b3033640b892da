/** Where the phone is, in GCJ-02 as all maps and addresses of the app. */
import type { LocateOptions, Position } from './contract'
import { defineService, nativePlugin } from './service'
import { within } from './timers'

export type { LocateOptions, Position } from './contract'

export interface PositionService {
  /** Whether the phone's location service is on. */
  isOn: () => Promise<boolean>
  openSettings: () => Promise<unknown>
  locate: (options: LocateOptions) => Promise<Position>
}

type System = 'WGS84' | 'GCJ02'
/** Says in another system where a place is. */
export async function convertPosition({ longitude, latitude }: Position, from: System, to: System): Promise<Position> {
  const { default: gcoord } = await import('gcoord')
  const [east, north] = gcoord.transform([longitude, latitude], gcoord[from], gcoord[to])
  return { longitude: east, latitude: north }
}

const inBrowser: PositionService = {
  isOn: async () => (await navigator.permissions.query({ name: 'geolocation' }).catch(() => undefined))?.state !== 'denied',
  openSettings: async () => {},
  async locate({ timeout, highAccuracy }) {
    // A position of a moment ago spares the second look of those who first ask whether there is any.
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
        // Who asks for the position finds out, too.
        isOn: () => within(2000, plugin.isOn()).then(({ on }) => on, () => true),
        openSettings: () => plugin.openSettings(),
        locate: options => plugin.locate({ ...options, type: 'gcj02' }),
      }
    : inBrowser
})
