/*
 * Opens the map at the order's coordinates. An order without a usable position only gets a toast,
 * and a map that fails to open is logged and reported, not rejected.
 */
import type { WorkOrder } from '@/features/housekeeping/api/workOrder'
import { toast } from '@/platform/dialogs'
import { openPlace } from '@/platform/map'
import { toPosition } from '@/platform/position'

export const placeOf = ({ addressLongitude, addressLatitude }: WorkOrder) => toPosition(addressLongitude, addressLatitude)

export async function showWay(order: WorkOrder) {
  const place = placeOf(order)
  if (!place) return toast('未获取到位置信息')
  const { address = '' } = order
  await openPlace({ ...place, name: address, address }).catch((error) => {
    console.warn('打开地图失败', error)
    toast('打开导航失败')
  })
}
