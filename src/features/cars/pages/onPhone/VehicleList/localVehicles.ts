import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'

/** A vehicle that is only stored on this phone. The app doesn't send it to the property office. */
export interface LocalVehicle {
  id: string
  plateNumber: string
  parkingNumber: string
  vehicleType: string
  remark: string
  createTime: string
  updateTime?: string
}

type VehicleForm = Pick<LocalVehicle, 'plateNumber' | 'parkingNumber' | 'vehicleType' | 'remark'>

export const vehicleTypes = ['汽车', '电动车', '摩托车', '三轮车', '其他']

export const listLocalVehicles = () => asList<LocalVehicle>(getStorage(userKey('vehicleList')))
const storeVehicles = (vehicles: LocalVehicle[]) => setStorage(userKey('vehicleList'), vehicles)

export const removeLocalVehicle = (id: string) => storeVehicles(listLocalVehicles().filter(vehicle => vehicle.id !== id))

export function addLocalVehicle(form: VehicleForm) {
  storeVehicles([...listLocalVehicles(), { ...form, id: String(now()), createTime: dayjs().toISOString() }])
}

/** Changes a vehicle. Returns false if it doesn't exist any more. */
export function changeLocalVehicle(id: string, form: VehicleForm) {
  const vehicles = listLocalVehicles()
  const vehicle = vehicles.find(vehicle => vehicle.id === id)
  if (!vehicle) return false
  const changed = { ...vehicle, ...form, updateTime: dayjs().toISOString() }
  storeVehicles(vehicles.map(other => other === vehicle ? changed : other))
  return true
}
