/*
 * Lists, adds, edits and deletes a user's vehicles, kept in the array that vehiclesOf gives for
 * the world. Adding and editing first run check on the plate, then keepOneDefault so that a user
 * has at most one default vehicle. A vehicle with status "1" can't change its plate.
 */
import type { UserVehicle } from '../../../src/features/cars/api/userVehicle.ts'
import { plateNumberPattern } from '../../../src/utils/plateNumber.ts'
import { findOwn, nextId } from '../../ground/records.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

export const vehiclesOf = perWorld((): (UserVehicle & { id: string, userId: string })[] => [
  { id: '1', userId: '1', licensePlate: '浙A8K21M', isDefault: '1', status: '1', communityId: '101', houseId: '91' },
  { id: '2', userId: '1', licensePlate: '浙AD52810', isDefault: '0', status: '0', communityId: '101', houseId: '91' },
])

export function userVehicles({ world, get, post, put, delete: remove }: Sandbox) {
  const vehicles = vehiclesOf(world)
  const base = '/app/userVehicle'

  const listOwn = ({ user }: Call) => vehicles.filter(({ userId }) => userId === user.userId)
  const findVehicle = (call: Call, id: unknown) => findOwn(vehicles, call, id, '车辆不存在')

  // Duplicates are looked for only among the caller's own vehicles, so two users may add the same
  // plate. The id test lets an edit keep its own plate.
  function check(call: Call, { id, licensePlate }: UserVehicle) {
    if (!plateNumberPattern.test(licensePlate)) throw new Refusal('请输入正确的车牌号')
    const isAdded = listOwn(call).some(vehicle => vehicle.licensePlate === licensePlate && vehicle.id !== String(id))
    if (isAdded) throw new Refusal('该车牌号已添加')
  }

  // Saving a default vehicle clears the flag on the owner's others. Saving one that isn't the
  // default changes nothing else, so a user may have no default.
  function keepOneDefault(saved: (typeof vehicles)[number]) {
    if (saved.isDefault !== '1') return
    for (const vehicle of vehicles) if (vehicle.userId === saved.userId && vehicle !== saved) vehicle.isDefault = '0'
  }

  get(`${base}/list`, call => pageOf(listOwn(call), call.query))
  get(`${base}/:id`, call => findVehicle(call, call.params.id))

  post(base, (call) => {
    check(call, call.body)
    const { licensePlate, isDefault, communityId, houseId } = call.body as UserVehicle
    const added = { id: nextId(vehicles), userId: call.user.userId, licensePlate, isDefault, communityId, houseId, status: '0' }
    vehicles.unshift(added)
    keepOneDefault(added)
  })

  // A new plate sets the status back to "0". The refusal comes before any assignment, so a
  // rejected edit changes nothing. The body's communityId and houseId are not used.
  put(base, (call) => {
    const vehicle = findVehicle(call, call.body.id)
    check(call, call.body)
    const { licensePlate, isDefault } = call.body as UserVehicle
    if (licensePlate !== vehicle.licensePlate) {
      if (vehicle.status === '1') throw new Refusal('车辆已审核通过，不能修改车牌号')
      Object.assign(vehicle, { licensePlate, status: '0' })
    }
    vehicle.isDefault = isDefault
    keepOneDefault(vehicle)
  })

  remove(`${base}/:id`, call => void vehicles.splice(vehicles.indexOf(findVehicle(call, call.params.id)), 1))
}
