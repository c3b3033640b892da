import type { WorkOrder } from '@/features/housekeeping/api/workOrder'
import { toast } from '@/platform/dialogs'
import { openPlace } from '@/platform/map'
import type { Position } from '@/platform/position'

export function placeOf({ addressLongitude, addressLatitude }: WorkOrder): Position | undefined {
  const [longitude, latitude] = [addressLongitude, addressLatitude].map(Number)
  return longitude && latitude ? { longitude, latitude } : undefined
}

export async function showWay(order: WorkOrder) {
  const place = placeOf(order)
  if (!place) return toast('未获取到位置信息')
  const { address = '' } = order
  await openPlace({ ...place, name: address, address }).catch((error) => {
    console.warn('打开地图失败', error)
    toast('打开导航失败')
  })
}
