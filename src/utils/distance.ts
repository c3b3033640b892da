import type { Position } from '@/platform/position'

const earthRadius = 6371
const radians = Math.PI / 180

/** The distance is in km, in a straight line. */
export function distanceBetween(a: Position, b: Position) {
  const [north, east] = [b.latitude - a.latitude, b.longitude - a.longitude].map(angle => Math.sin(angle * radians / 2) ** 2)
  const share = north + Math.cos(a.latitude * radians) * Math.cos(b.latitude * radians) * east
  return 2 * earthRadius * Math.asin(Math.sqrt(share))
}

export const distanceText = (km: number) => km < 1 ? `${Math.floor(km * 1000)}m` : `${km.toFixed(2)}km`

/**
 * In metres. Users can allow an app only their approximate position, which may be wrong by 2 km. An exact one is hardly ever wrong by more
 * than this.
 */
export const greatestError = 500

/** Whether the position may be wrong by more than `metres`. */
export const isRough = ({ accuracy }: Position, metres = greatestError) => (accuracy ?? 0) > metres

/** Tells users who may be at the right place why they seem to be outside its `range`, which is in metres. */
export function explainDistance(found: Position, place: Position, range: number) {
  if (!isRough(found, range) || distanceBetween(found, place) * 1000 <= range) return ''
  const error = `定位不够精确，误差约${distanceText(found.accuracy! / 1000)}`
  return isRough(found) ? `${error}，请确认手机设置中已允许使用精确位置` : error
}
