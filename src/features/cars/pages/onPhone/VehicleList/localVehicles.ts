/*
 * Keeps a user's vehicles as one list in the phone's storage. Each change reads the whole list,
 * builds a new one and stores it in one go. The answer is true or false, so a caller must check it
 * before telling the user that the change was saved.
 */
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorageOrThrow } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'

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

/** Returns false if the phone has no room for the change. The stored vehicles then stay as they were. */
function storeVehicles(vehicles: LocalVehicle[]) {
  try {
    setStorageOrThrow(userKey('vehicleList'), vehicles)
    return true
  } catch {
    return false
  }
}

/**
 * An unknown `id` still gives true, since the list is then stored unchanged.
 */
export const removeLocalVehicle = (id: string) => storeVehicles(listLocalVehicles().filter(vehicle => vehicle.id !== id))

/**
 * The time of adding serves as the id, written as text.
 */
export const addLocalVehicle = (form: VehicleForm) =>
  storeVehicles([...listLocalVehicles(), { ...form, id: String(now()), createTime: dayjs().toISOString() }])

export function changeLocalVehicle(id: string, form: VehicleForm) {
  const vehicles = listLocalVehicles()
  const vehicle = vehicles.find(vehicle => vehicle.id === id)
  // Here false means that the vehicle is gone, not that the phone is full.
  if (!vehicle) return false
  // The form's values win over the stored ones, while `id` and `createTime` stay.
  const changed = { ...vehicle, ...form, updateTime: dayjs().toISOString() }
  return storeVehicles(vehicles.map(other => other === vehicle ? changed : other))
}
