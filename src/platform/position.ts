/** Where the phone is, in GCJ-02 as all maps and addresses of the app. */
import { defineService, nativePlugin } from './service'

export interface Position {
  longitude: number
  latitude: number
  /** In metres. */
  accuracy?: number
  /** Only some phones know it. */
  address?: string
}

export interface LocateOptions {
  timeout?: number
  highAccuracy?: boolean
  withAddress?: boolean
}

export interface PositionService {
  /** Whether the phone's location service is on. */
  isOn: () => Promise<boolean>
  openSettings: () => Promise<unknown>
  locate: (options: LocateOptions) => Promise<Position>
}

interface PositionPlugin {
  isOn: () => Promise<{ on: boolean }>
  openSettings: () => Promise<void>
  locate: (options: LocateOptions & { type: 'gcj02' }) => Promise<Position>
}

/** A browser says where it is in WGS-84. */
async function toPosition({ longitude, latitude, accuracy }: GeolocationCoordinates): Promise<Position> {
  const { default: gcoord } = await import('gcoord')
  const [east, north] = gcoord.transform([longitude, latitude], gcoord.WGS84, gcoord.GCJ02)
  return { longitude: east, latitude: north, accuracy }
}

const inBrowser: PositionService = {
  isOn: async () => (await navigator.permissions.query({ name: 'geolocation' }).catch(() => undefined))?.state !== 'denied',
  openSettings: async () => {},
  async locate({ timeout, highAccuracy }) {
    // A position of a moment ago spares the second look of those who first ask whether there is any.
    const options = { timeout, enableHighAccuracy: highAccuracy, maximumAge: 1000 }
    const found = await new Promise<GeolocationPosition>((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(resolve, reject, options))
    return toPosition(found.coords)
  },
}

export const position = defineService<PositionService>(() => {
  const plugin = nativePlugin<PositionPlugin>('Position')
  return plugin
    ? {
        isOn: async () => (await plugin.isOn()).on,
        openSettings: () => plugin.openSettings(),
        locate: options => plugin.locate({ ...options, type: 'gcj02' }),
      }
    : inBrowser
})
