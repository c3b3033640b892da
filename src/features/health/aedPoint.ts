/*
 * Formats the distance to a defibrillator and opens the map with the way to it, or tells the user
 * why that isn't possible.
 */
import { toast } from '@/platform/dialogs'
import { openPlace } from '@/platform/map'
import { toPosition } from '@/platform/position'
import { firstGiven } from '@/utils/shapes'
import type { AedPoint } from './api/firstAid'

export function aedDistance({ distance }: AedPoint) {
  const metres = Number(distance)
  // A missing distance must not become "0m". Otherwise 850 gives "850m" and 1234 gives "1.2km".
  if (firstGiven(distance) === undefined || Number.isNaN(metres)) return ''
  return metres < 1000 ? `${Math.round(metres)}m` : `${(metres / 1000).toFixed(1)}km`
}

export async function showWayTo({ pointName, address, addressLatitude, addressLongitude }: AedPoint) {
  // The longitude comes first here.
  const position = toPosition(addressLongitude, addressLatitude)
  if (!position) return toast('该点位暂无位置信息')
  try {
    await openPlace({ ...position, name: pointName || 'AED点位', address: address ?? '' }, { showRoute: true })
  } catch (error) {
    console.warn('no map', error)
    toast('打开导航失败')
  }
}
