/*
 * Serves the care requests a user files, such as borrowing or renting an item or a school pick-up,
 * from the array that careServicesOf gives for the world. Registering the routes also adds the
 * service_cycle dictionary and the resident and staff menu entries. Creating and editing both pass
 * through readRequest, which picks the permitted fields and refuses bad input before anything is
 * stored. Editing and deleting first look the record up with findOwn.
 */
import type { UserCareService } from '../../../src/features/care/api/userCareService.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { addResidentMenus, addStaffMenus } from '../../ground/mine.ts'
import { filesOf } from '../../ground/oss.ts'
import { findOwn, nextId } from '../../ground/records.ts'

type StoredRequest = UserCareService & { id: string, userId: string }

/**
 * The newest record comes first, which matches the unshift in the post handler.
 */
export const careServicesOf = perWorld((world): StoredRequest[] => {
  const mine = { userId: '1', contactName: '王晓梅', phone: '13800000001' }
  return [
    { ...mine, id: '2', serviceCycle: '1', remark: '婴儿推车，可以平躺，带雨罩', childPhoto: addPhotos(world, 'baby-carriage'), status: '1' },
    { ...mine, id: '1', serviceCycle: '2', remark: '想借一张儿童餐椅，用两个周末', childPhoto: addPhotos(world, 'chair'), status: '0' },
  ]
})

/**
 * Only these fields are copied from a request body. The id, userId, status and careServiceType are
 * left out, so an edit can't overwrite them.
 */
const fields = [
  'contactName', 'phone', 'caredPersonName', 'caredPersonAge', 'pickUpAddress', 'dropOffAddress', 'careTime', 'childPhoto', 'remark',
  'serviceCycle',
] as const

export function userCareServices({ world, get, post, put, delete: remove }: Sandbox) {
  const all = careServicesOf(world)
  const base = '/app/userCareServices'
  Object.assign(dictionariesOf(world), { service_cycle: { 1: '物品出租', 2: '物品借用' } })
  const pages = '/pagespropertyServices'
  addResidentMenus(world, '一老一小', [
    ['临时照料', 'lego-smiley', `${pages}/care-child/care-child`],
    ['住家照护', 'hand-heart', `${pages}/care-old/care-old`],
    ['上下学代接送', 'backpack', `${pages}/pick-drop-child/pick-drop-child`],
    ['代接送申请', 'student', `${pages}/pick-drop-child/apply`],
    ['物资租借', 'baby-carriage', `${pages}/materials-rent/materials-rent`],
  ])
  addStaffMenus(world, 'housekeeping', [
    ['看护任务', 'lego-smiley', `${pages}/order-accept/accept-child/accept-child`],
    ['照护任务', 'hand-heart', `${pages}/order-accept/accept-old/accept-old`],
    ['接送任务', 'backpack', `${pages}/order-accept/accept-pick-drop/accept-pick-drop`],
    ['我的资质', 'graduation-cap', '/pagesSub/store/certificationApplication/list'],
  ])
  addStaffMenus(world, 'property', [
    ['临时照料派单', 'lego-smiley', '/pagesSub/propertyManage/assignTask/childList'],
    ['住家照护派单', 'hand-heart', '/pagesSub/propertyManage/assignTask/elderlyList'],
    ['儿童接送派单', 'backpack', '/pagesSub/propertyManage/assignTask/childPickupList'],
    ['资质审核', 'graduation-cap', 'pagesSub/store/certificationApplication/review'],
  ])

  // The type is a separate argument because an edit must be checked against the stored record's
  // type, not against whatever the body says.
  function readRequest({ body }: Call, careServiceType?: string) {
    // A field missing from the body stays missing here, so Object.assign in the put handler keeps
    // its stored value.
    const record = Object.fromEntries(fields.flatMap(field => field in body ? [[field, body[field]]] : [])) as unknown as UserCareService
    const isPickup = careServiceType === '3'
    // Type "3" needs a person, both addresses, a time and an age of at least 1; a missing age
    // becomes NaN and fails. Every other type, or none, needs a remark and a cycle of 1 or 2.
    const needed = isPickup
      ? [record.caredPersonName, record.pickUpAddress, record.dropOffAddress, record.careTime, Number(record.caredPersonAge) >= 1]
      : [record.remark, ['1', '2'].includes(String(record.serviceCycle))]
    if (![record.contactName, ...needed].every(Boolean)) throw new Refusal('请把信息填写完整')
    if (!isMobilePhone(record.phone)) throw new Refusal('手机号格式错误')
    // Each comma-separated id must be a known file. A missing photo is looked up as the text
    // "undefined".
    if (!String(record.childPhoto).split(',').every(id => filesOf(world).has(id))) throw new Refusal('请上传照片')
    return record
  }

  get(`${base}/list`, ({ user, query }) => pageOf(all.filter(({ userId }) => userId === user.userId), query))
  post(base, (call) => {
    // A number such as 3 becomes "3", the form readRequest compares with. When no type is sent,
    // the spread below adds no careServiceType key.
    const careServiceType = call.body.careServiceType && String(call.body.careServiceType)
    all.unshift({
      ...readRequest(call, careServiceType), ...(careServiceType && { careServiceType }),
      id: nextId(all), userId: call.user.userId, status: '0',
    })
  })
  // readRequest finishes before Object.assign starts, so a refused edit leaves the record
  // unchanged.
  put(base, (call) => {
    const record = findOwn(all, call, call.body.id)
    Object.assign(record, readRequest(call, record.careServiceType))
  })
  // indexOf compares by identity, so this relies on findOwn returning the stored object itself.
  remove(`${base}/:id`, call => void all.splice(all.indexOf(findOwn(all, call, call.params.id)), 1))
}
