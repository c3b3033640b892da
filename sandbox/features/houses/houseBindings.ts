/*
 * Answers the requests by which a resident binds to a room and others approve, reject or end that
 * binding. All state lives in world.houses: an application enters as pending, and is then
 * approved, rejected or cancelled, while unbinding is kept in a separate field. An application by
 * a non-owner goes to the bound owners of the room, and other cases go to the property staff. Each
 * step changes the stored record in place and, where someone else has to know, sends a message
 * linking to the page to open.
 */
import dayjs from 'dayjs'
import { buildingsOf } from '../../ground/buildings.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { iconOf } from '../../ground/pictures.ts'
import { findOrRefuse, findOwn } from '../../ground/records.ts'
import { pageOf, refuseOutdated, Refusal, type Call, type Sandbox } from '../../http.ts'
import type { House, User, World } from '../../world.ts'

/**
 * Only pending applications can be cancelled or reviewed. An edit moves a pending, approved or
 * rejected record back to pending, while cancelled is final.
 */
const pending = '0'
const approved = '1'
const rejected = '2'
const cancelled = '3'

/**
 * Unbinding leaves approvalStatus at approved, so both fields must be tested. Testing the status
 * alone would keep former members in.
 */
export const isBound = ({ approvalStatus, isUnbind }: House) => approvalStatus === approved && isUnbind !== '1'

/**
 * Gives the first bound house in stored order, whatever its isDefault says. It throws instead of
 * returning undefined, so callers need no check.
 */
export function homeIn(world: World, { userId }: User, communityId: unknown) {
  const home = world.houses.find(house => house.userId === userId && isBound(house) && house.communityId === String(communityId))
  if (!home) throw new Refusal('您在该小区没有已认证的房屋')
  return home
}

/**
 * Identity '1' is the owner. The optional chaining makes a missing house and a house held under
 * another identity end in the same refusal.
 */
export function ownedHouse(world: World, { userId }: User, houseId: unknown) {
  const house = world.houses.find(house => house.userId === userId && house.houseId === String(houseId) && isBound(house))
  if (house?.identity !== '1') throw new Refusal('只有业主才能申请')
  return house
}

const isPending = ({ approvalStatus }: House) => approvalStatus === pending
const placeOf = ({ communityName, doorNumber }: House) => `${communityName} ${doorNumber}`

/**
 * Compares houseId strictly, without converting, so pass the id as stored on a house record.
 */
const ownersOf = (world: World, houseId: unknown) =>
  world.houses.filter(house => house.houseId === houseId && house.identity === '1' && isBound(house)).map(({ userId }) => userId)

/**
 * A tenant's application goes to the bound owners of the room. If the room has none yet, or the
 * applicant claims to be an owner, it goes to every user with the property role, so an application
 * is not left waiting for an absent owner.
 */
function reviewersOf(world: World, { identity, houseId }: House) {
  const owners = identity === '1' ? [] : ownersOf(world, houseId)
  return owners.length ? owners : world.users.filter(({ role }) => role === 'property').map(({ userId }) => userId)
}

export function houseBindings({ world, get, post, put, delete: remove }: Sandbox) {
  const base = '/app/userHouseInfo'
  // Adds the cancelled label to the shared dictionary in place, keeping the labels already there.
  Object.assign(dictionariesOf(world).approval_status, { [cancelled]: '已取消' })
  addResidentMenus(world, '我的社区', [['住户审批', 'key', '/pagesSub/house/review/review?userType=2']])

  const findHouse = (id: unknown) => findOrRefuse(world.houses, id, '房屋信息不存在')
  const findOwnHouse = (call: Call, id: unknown) => findOwn(world.houses, call, id, '房屋信息不存在')

  // The first test keeps staff and owners from deciding on their own applications.
  const mayReview = (user: User, house: House) => house.userId !== user.userId && reviewersOf(world, house).includes(user.userId)

  // Checks the form for both applying and editing, and takes the room, door and community values
  // from the world's records instead of the body, so the stored names match the ids.
  function readForm({ user, body }: Call) {
    // An entry with children is a building or unit, not a room, and cannot be bound.
    const room = buildingsOf(world).find(({ id, hasChildren }) => id === String(body.houseId) && !hasChildren)
    const community = world.communities.find(({ id }) => id === room?.communityId)
    if (!room || !community || room.communityId !== String(body.communityId)) throw new Refusal('请选择房屋')
    if (!['1', '2', '3'].includes(body.identity)) throw new Refusal('请选择身份')
    // Looks for another live claim by the same user on this room. The id test leaves out the
    // record being edited, which would otherwise block its own edit. Rejected, cancelled and
    // unbound records do not count, so the user can apply again.
    const existing = world.houses.find(house => house.userId === user.userId && house.houseId === room.id
      && house.id !== String(body.id) && (isBound(house) || isPending(house)))
    if (existing) throw new Refusal(isBound(existing) ? '您已绑定该房屋' : '该房屋的申请正在审核中')
    return {
      houseId: room.id, doorNumber: room.door, communityId: room.communityId, communityName: community.communityName,
      areaCode: community.areaCode, isTemporaryParking: community.isTemporaryParking, identity: String(body.identity),
      isDefault: body.isDefault === '1' ? '1' : '0', authName: body.authName, authPhone: body.authPhone,
    }
  }

  function notifyReviewers(house: House) {
    const content = `${house.authName}申请成为${placeOf(house)}的${dictionariesOf(world).identity_dict[house.identity]}，请审核。`
    for (const reviewer of reviewersOf(world, house)) {
      sendMessage(world, reviewer, { title: '房屋申请待审核', content, path: `/pagesSub/house/review/detail?id=${house.id}` })
    }
  }

  // Clears the default flag on the user's other houses. A pending house may carry isDefault '1'
  // without displacing the current default; it takes over only once approved, which is why the
  // caller must set the status first.
  function keepOneDefault(kept: House) {
    if (kept.isDefault !== '1' || !isBound(kept)) return
    for (const house of world.houses) if (house.userId === kept.userId && house !== kept) house.isDefault = '0'
  }

  // approvalStatus may hold several codes joined by commas: '0,2' gives pending and rejected. A
  // filter that is left out lets everything through.
  get(`${base}/myList`, ({ user, query: { approvalStatus, isUnbind } }) => world.houses
    .filter(house => house.userId === user.userId)
    .filter(house => !approvalStatus || approvalStatus.split(',').includes(house.approvalStatus))
    .filter(house => !isUnbind || String(house.isUnbind) === isUnbind))

  post(base, (call) => {
    // The community and door are split off because world.house takes them as arguments of their
    // own.
    const { communityId, doorNumber, ...form } = readForm(call)
    const house = world.house(call.user.userId, communityId, doorNumber, { ...form, approvalStatus: pending })
    world.houses.push(house)
    notifyReviewers(house)
  })

  put(base, (call) => {
    const house = findOwnHouse(call, call.body.id)
    if (house.isUnbind === '1' || house.approvalStatus === cancelled) throw new Refusal('该申请已结束，请重新申请')
    // readForm runs before anything is assigned, so a refused edit leaves the record untouched.
    // The old decision is wiped, and an approved house stops counting as bound until it is
    // approved again.
    Object.assign(house, readForm(call), { approvalStatus: pending, approvalReason: undefined, approvalTime: undefined })
    notifyReviewers(house)
  })

  put(`${base}/updateDefaultHouse`, (call) => {
    const house = findOwnHouse(call, call.body.id)
    if (!isBound(house)) throw new Refusal('只能将已通过的房屋设为默认')
    house.isDefault = '1'
    keepOneDefault(house)
  })

  // Changes state although it is a GET, so repeating the request is refused, as the record is no
  // longer pending.
  get(`${base}/cancel`, (call) => {
    const house = findOwnHouse(call, call.query.id)
    if (!isPending(house)) throw new Refusal('该申请已审核，无法取消')
    house.approvalStatus = cancelled
  })

  remove(`${base}/:id`, ({ user, params }) => {
    const house = findHouse(params.id)
    const isOwn = house.userId === user.userId
    // Members may unbind themselves; unbinding someone else takes a bound owner of the same room.
    if (!isOwn && !ownersOf(world, house.houseId).includes(user.userId)) throw new Refusal('只有业主可以解绑其他成员')
    if (!isBound(house)) throw new Refusal('该房屋未绑定')
    // The default flag goes too, so a house that is no longer bound does not stay the default.
    Object.assign(house, { isUnbind: '1', isDefault: '0' })
    if (isOwn) return
    const content = `业主已将您从${placeOf(house)}解绑。`
    sendMessage(world, house.userId, { title: '房屋已解绑', content, path: '/pagesSub/house/apply' })
  })

  get(`${base}/memberList`, ({ user, query }) => {
    const members = world.houses.filter(({ houseId }) => houseId === query.houseId)
    // The caller must be bound to the room to see its members; a pending applicant is refused.
    if (!members.some(house => house.userId === user.userId && isBound(house))) throw new Refusal('您还未绑定该房屋')
    // Without approvalStatus the list holds pending and approved records, as the default is '0,1'.
    return members
      .filter(house => String(house.isUnbind) === query.isUnbind
        && (query.approvalStatus ?? '0,1').split(',').includes(house.approvalStatus))
      .map((house) => {
        // Relies on every house's userId existing in world.users; a house without its user would
        // make this throw.
        const { sex } = world.users.find(({ userId }) => userId === house.userId)!
        return { ...house, avatar: iconOf(sex === '1' ? 'woman' : 'man') }
      })
  })

  // completeFlag '1' gives decided applications, anything else the pending ones; cancelled ones
  // appear in neither. New records are pushed at the end, so reversing a copy puts the latest
  // first. Reviewers are worked out on each request: once an owner is bound, a tenant's pending
  // application leaves the staff's list for the owner's.
  const reviewList = ({ user, query }: Call) => pageOf(world.houses
    .filter(house => house.isUnbind !== '1' && mayReview(user, house))
    .filter(house => query.completeFlag === '1' ? [approved, rejected].includes(house.approvalStatus) : isPending(house))
    .toReversed(), query)
  get(`${base}/houseList`, reviewList)
  get(`${base}/queryCheckListForOwner`, reviewList)

  get(`${base}/:id`, ({ user, params }) => {
    const house = findHouse(params.id)
    if (house.userId !== user.userId && !mayReview(user, house)) throw new Refusal('您无权查看该申请')
    return house
  })

  post(`${base}/houseCheckSubmit`, ({ user, body }) => {
    const house = findHouse(body.id)
    if (!mayReview(user, house)) throw new Refusal('您无权审核该申请')
    if (!isPending(house)) throw new Refusal(house.approvalStatus === cancelled ? '申请人已取消该申请' : '该申请已审核')
    refuseOutdated(body, house, 'houseId', 'identity', 'authName', 'authPhone')
    if (![approved, rejected].includes(body.approvalStatus)) throw new Refusal('请选择审核结果')
    // Only a rejection needs a reason, which the applicant then reads in the message.
    if (body.approvalStatus === rejected && !body.approvalReason) throw new Refusal('请填写审核事由')
    const { approvalStatus, approvalReason } = body
    Object.assign(house, { approvalStatus, approvalReason, approvalTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })
    // Must follow the assignment above, because it reads the new status. After a rejection it does
    // nothing.
    keepOneDefault(house)
    const role = dictionariesOf(world).identity_dict[house.identity]
    sendMessage(world, house.userId, approvalStatus === approved
      ? { title: '房屋认证已通过', content: `您已成为${placeOf(house)}的${role}。`, path: '/pagesSub/house/house' }
      : { title: '房屋认证未通过', content: `${placeOf(house)}：${approvalReason}。点击修改后重新提交。`, path: editPath(house) })
  })
}

/**
 * Carries the rejected form in the link, so the applicant can correct it and send it again under
 * the same id. Encoding is needed because the JSON holds quotes and may hold characters such as &
 * that would end the parameter early.
 */
const editPath = ({ id, houseId, communityId, communityName, doorNumber, identity, isDefault, authName, authPhone }: House) =>
  `/pagesSub/house/addHouse?addrssData=${encodeURIComponent(JSON.stringify(
    { id, houseId, communityId, communityName, doorNumber, identity, isDefault, authName, authPhone, smsCode: '' }))}`
