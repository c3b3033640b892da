/*
 * Serves the tree of parking spaces and the applications for charging piles. An application starts
 * with status "0", and a timer approves it three minutes later and sends its owner a message. Only
 * a rejected application, status "2", can be edited, which puts it back to "0" and starts a new
 * timer. Both submitting and editing go through readForm, which checks the body against the user's
 * house and the list of spaces.
 */
import type { ChargePileApplication, ParkingSpace } from '../../../src/features/cars/api/chargingPile.ts'
import { isIdCardNumber } from '../../../src/utils/idCard.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { ownedHouse } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { fileIdsIn, addFile } from '../../ground/oss.ts'
import { findOwn, nextId } from '../../ground/records.ts'

type Application = ChargePileApplication & { id: string, userId: string, status: string }

/**
 * URLSearchParams percent-encodes the title, so Chinese text can go into the address.
 */
const paper = (title: string) => `/cdn/paper/1.png?${new URLSearchParams({ title })}`

/**
 * Builds a flat list in which parentId links areas, floors and spaces, for the first three
 * communities. An id is the community's id followed by position digits: in community 101, area A
 * is 1010, its first floor is 10100, and space 101 there is 101001. The last space on the second
 * floor is 1010112, named 212.
 */
const parkingSpacesOf = perWorld(world => world.communities.slice(0, 3).flatMap(({ id: communityId }) => {
  const part = (id: string, parentId: string, name: string) =>
    ({ id: communityId + id, parentId: parentId && communityId + parentId, name, communityId })
  return ['A区', 'B区'].flatMap((area, a) => [
    part(`${a}`, '', area),
    ...['地下一层', '地下二层'].flatMap((floor, f) => [
      part(`${a}${f}`, `${a}`, floor),
      ...[...Array(12).keys()].map(space => part(`${a}${f}${space + 1}`, `${a}${f}`, `${(f + 1) * 100 + space + 1}`)),
    ]),
  ])
}))

export const chargingPilesOf = perWorld((world): Application[] => {
  const photo = (name: string) => addPhotos(world, name)
  // The space number must give an id that parkingSpacesOf also builds: "102" becomes 101002. The
  // values in "more" are spread last, so they replace the defaults such as status "0".
  const application = (id: string, hoursAgo: number, space: string, more: Partial<Application>): Application => ({
    id, houseId: '91', communityId: '101', communityName: '江畔云庭', doorNumber: '3幢1单元1202室',
    userId: '1', nickName: '王晓梅', phonenumber: '13800000001',
    idType: '0', idFront: photo('identification-card'), idBack: photo('bank'), idCardNo: '330108198805120026',
    parkingSpaceName: `A区地下一层${space}`, parkingSpaceNo: `10100${Number(space) - 100}`,
    parkingProperty: photo('file-text'), carPurchase: photo('car-profile'),
    chargeBrand: '星能', chargeModel: 'XN-7K', applyCapacity: 7,
    safetyCommitmentLetter: addFile(world, paper('安全承诺书')), fireSafetyResponsibilityLetter: addFile(world, paper('消防安全责任书')),
    status: '0', applyTime: inHours(-hoursAgo), ...more,
  })
  return [
    application('2', 30, '102', { status: '2', auditOpinion: '车位产权证照片不清晰，请重新上传。' }),
    application('1', 900, '101', { status: '1', propertyPermitUrl: paper('充电桩安装许可证') }),
  ]
})

/**
 * Runs from a timer, so the status may have changed since it was set. If two timers are pending
 * for one application, the first approves it and the second stops here without sending another
 * message.
 */
function approveChargingPile(world: World, application: Application) {
  if (application.status !== '0') return
  Object.assign(application, { status: '1', propertyPermitUrl: paper('充电桩安装许可证') })
  sendMessage(world, application.userId, {
    title: '充电桩申请已通过', content: `${application.parkingSpaceName}，请查看物业许可证。`, path: '/pagesProperty/charging-pile/charging-pile',
  })
}

export function chargingPiles({ world, get, post, put }: Sandbox) {
  const applications = chargingPilesOf(world)
  const spaces = parkingSpacesOf(world)
  const base = '/app/communityChargePileApply'
  Object.assign(dictionariesOf(world), {
    id_card_type: { 0: '居民身份证', 1: '护照', 2: '港澳居民来往内地通行证', 3: '台湾居民来往大陆通行证' },
    charge_pile_status: { 0: '待审核', 1: '已通过', 2: '已驳回' },
  })

  const listOwn = ({ user }: Call) => applications.filter(({ userId }) => userId === user.userId)
  const findApplication = (call: Call, id: unknown) => findOwn(applications, call, id, '申请不存在')

  // Returns the recognised file ids as one comma-separated string. No files, or more than
  // maxCount, is a refusal; each side of the identity document allows just one.
  function readFiles(ids: unknown, maxCount = 5) {
    const files = fileIdsIn(world, ids)
    if (!files.length || files.length > maxCount) throw new Refusal('请上传完整的材料')
    return files.join(',')
  }

  // Checks the whole form and returns only the fields to store. The address comes from the user's
  // own house and the nickname from the user, so the body's versions of these are ignored.
  function readForm({ user, body }: Call) {
    const { houseId, communityId, communityName, doorNumber } = ownedHouse(world, user, body.houseId)
    const form = body as ChargePileApplication
    const space = spaces.find(({ id }) => id === String(form.parkingSpaceNo))
    // An unknown space gives undefined here, so this one test refuses both a missing space and one
    // in another community.
    if (space?.communityId !== communityId) throw new Refusal('请选择车位')
    if (!isMobilePhone(form.phonenumber ?? '')) throw new Refusal('请输入正确的手机号码')
    // The identity-card check applies only to type "0". Other documents just need a number.
    if (!form.idCardNo || (form.idType === '0' && !isIdCardNumber(form.idCardNo))) throw new Refusal('请输入正确的证件号码')
    // The value may arrive as text: "7" becomes 7 and passes, while 7.5, 0 and 501 are refused.
    const applyCapacity = Number(form.applyCapacity)
    if (!Number.isInteger(applyCapacity) || applyCapacity < 1 || applyCapacity > 500) throw new Refusal('请输入申请容量')
    const { phonenumber, idType, idCardNo, parkingSpaceName, parkingSpaceNo, chargeBrand, chargeModel } = form
    // The last three values restart the process: on an edit they replace the rejected status, the
    // old time and the auditor's opinion. The files are read while this object is being built, so
    // a refusal still comes before any stored record changes.
    return {
      houseId, communityId, communityName, doorNumber, nickName: user.nickName, phonenumber, idType, idCardNo,
      parkingSpaceName, parkingSpaceNo, chargeBrand, chargeModel, applyCapacity,
      idFront: readFiles(form.idFront, 1), idBack: readFiles(form.idBack, 1),
      parkingProperty: readFiles(form.parkingProperty), carPurchase: readFiles(form.carPurchase),
      safetyCommitmentLetter: readFiles(form.safetyCommitmentLetter),
      fireSafetyResponsibilityLetter: readFiles(form.fireSafetyResponsibilityLetter),
      status: '0', applyTime: inHours(0), auditOpinion: null,
    }
  }
  // Waits 180,000 ms and holds the application object itself, not its id. In Node, unref lets the
  // process exit while the timer is pending; the optional call allows for timers without that
  // method.
  const approveLater = (application: Application) => void setTimeout(() => approveChargingPile(world, application), 3 * 60_000).unref?.()

  get('/app/communityParkingSpace/list', ({ query }) => spaces
    .filter(({ communityId }) => communityId === query.communityId)
    .map(({ id, parentId, name }): ParkingSpace => ({ id, parentId, name })))

  get(`${base}/myList`, call => pageOf(listOwn(call), call.query))
  get(`${base}/:id`, call => findApplication(call, call.params.id))
  // The same object goes into the list and to the timer, so the later approval shows up in the
  // list.
  post(base, (call) => {
    const application = { ...readForm(call), id: nextId(applications), userId: call.user.userId }
    applications.unshift(application)
    approveLater(application)
  })
  // Object.assign returns its target, so the timer receives the stored application rather than a
  // copy of the form.
  put(base, (call) => {
    const application = findApplication(call, call.body.id)
    if (application.status !== '2') throw new Refusal('该申请已审核，无法修改')
    approveLater(Object.assign(application, readForm(call)))
  })
}
