/*
 * Takes visit requests from users, sends them to staff for a decision and tells the user the
 * result. A visit starts with status 0 and changes once, to 1 for approved or 2 for refused. The
 * routes work on one list from visitsOf, and a decision changes the record in place. The
 * invitations use checkArrival too, so a change to it affects both.
 */
import dayjs from 'dayjs'
import type { VisitForm, VisitorRegistration } from '../../../src/features/visitors/api/visitorRegistration.ts'
import { buildingsOf } from '../../ground/buildings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus, addStaffMenus, isStaff } from '../../ground/mine.ts'
import { findOrRefuse } from '../../ground/records.ts'
import { pageOfUserRecords, pageOf, refuseOutdated, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'

type Visit = VisitorRegistration & { id: string, userId: string }

const review = '/pagespropertyServices/visitorRegister/review'
const dayOf = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD')

/**
 * The pattern also refuses a missing day. It must come before the comparison, which sorts text
 * correctly only in the form YYYY-MM-DD. Today is allowed.
 */
export function checkArrival({ name, day }: { name?: string, day?: string }) {
  if (!String(name ?? '').trim()) throw new Refusal('请填写访客姓名')
  if (!/^\d{4}-\d{2}-\d{2}$/.test(day ?? '') || day! < dayOf(0)) throw new Refusal('到访日期不能早于今天')
}

/**
 * The examples are added lowest id first and unshift puts the latest in front, so ids run from 5
 * down to 1.
 */
export const visitsOf = perWorld((world) => {
  const visits: Visit[] = []
  const add = (userId: string, communityId: string, visitHouse: string, days: number, more: Partial<Visit>) => {
    // The `!` here and below holds only while the examples name communities, doors and users that
    // exist in the world; otherwise building the list throws.
    const { communityName, isTemporaryParking = 'N' } = world.communities.find(({ id }) => id === communityId)!
    const houseId = buildingsOf(world).find(node => node.communityId === communityId && node.door === visitHouse)!.id
    const { nickName = '' } = world.users.find(user => user.userId === userId)!
    visits.unshift({
      id: String(visits.length + 1), userId, communityId, communityName, isTemporaryParking, houseId, visitHouse, visitorName: nickName,
      visitTime: dayOf(days), visitLicensePlate: '', visitReason: '', approvalStatus: '0', ...more,
    })
  }
  const decided = (approvalStatus: string, days: number, approvalReason = '') =>
    ({ approvalStatus, approvalReason, approverName: '刘管家', approvalTime: `${dayOf(days)} 09:12:30` })
  add('1', '101', '5幢803室', 0, { visitLicensePlate: '浙A8K21M', visitReason: '周末聚餐', ...decided('1', -1) })
  add('2', '101', '3幢1单元1202室', -6, { visitReason: '上门看房', ...decided('2', -7, '请先与业主约好时间，再重新预约') })
  add('1', '103', '2幢1单元602室', -3, { visitReason: '探望朋友', ...decided('2', -4, '到访房屋的住户还未入住') })
  add('4', '101', '6幢1单元101室', 1, { visitLicensePlate: '浙AD52816', visitReason: '送快递大件，需要在楼下停十分钟' })
  add('1', '102', '7幢2单元501室', 2, { visitReason: '送钥匙' })
  return visits
})

function readForm(world: World, body: VisitForm): VisitForm {
  // Only a node without children counts as a room, so choosing a level above it is refused.
  const room = buildingsOf(world).find(({ id, hasChildren }) => id === String(body.houseId) && !hasChildren)
  const community = world.communities.find(({ id }) => id === room?.communityId)
  if (!room || !community || room.communityId !== String(body.communityId)) throw new Refusal('请选择房屋')
  const { visitorName, visitTime, visitLicensePlate, visitReason } = body
  checkArrival({ name: visitorName, day: visitTime })
  // The names and the parking rule come from the stored community and room, not from the form.
  const { communityName, isTemporaryParking = 'N' } = community
  if (visitLicensePlate && isTemporaryParking !== 'Y') throw new Refusal('该小区暂不支持访客停车')
  // Only these fields are passed on, so an id, user or status in the body can't reach the stored
  // visit.
  return {
    communityId: room.communityId, communityName, isTemporaryParking, houseId: room.id, visitHouse: room.door,
    visitorName, visitTime, visitLicensePlate, visitReason,
  }
}

export function visits({ world, get, post, put }: Sandbox) {
  const visits = visitsOf(world)
  const base = '/app/userCommunityVisitorRecord'
  addResidentMenus(world, '我的社区', [['访客预约', 'hand-waving', '/pagespropertyServices/visitorRegister/visitorRegister']])
  addStaffMenus(world, 'property', [['物业记录', 'folders', '/pagespropertyServices/PropertyRecords/PropertyRecords']])

  const findVisit = (id: unknown) => findOrRefuse(visits, id, '访客记录不存在')

  post(base, ({ user, body }) => {
    const visit: Visit = { ...readForm(world, body), id: String(visits.length + 1), userId: user.userId, approvalStatus: '0' }
    visits.unshift(visit)
    const content = `${visit.visitorName}预约${visit.visitTime}到访${visit.communityName} ${visit.visitHouse}，请审批。`
    // All staff are told, but only the first decision counts, since the PUT refuses a visit that
    // already has one.
    for (const { userId } of world.users.filter(isStaff)) {
      sendMessage(world, userId, { title: '访客预约待审批', content, path: `${review}/detail?id=${visit.id}` })
    }
  })

  get(`${base}/list`, call => pageOfUserRecords(visits, call, 'approvalStatus'))

  /** The status "0" means visits without a decision, and any other status means decided visits. */
  get(`${base}/visitorRecordByUserId`, ({ user, query }) => {
    // Compares whether both are "0", so a query of "2" matches visits with status 1 as well.
    // Without a status in the query all visits match.
    const isWanted = ({ approvalStatus }: Visit) => !query.approvalStatus || (approvalStatus === '0') === (query.approvalStatus === '0')
    // Other users get an empty page, not a refusal.
    return pageOf(isStaff(user) ? visits.filter(isWanted) : [], query)
  })

  get(`${base}/:id`, ({ user, params }) => {
    const visit = findVisit(params.id)
    if (visit.userId !== user.userId && !isStaff(user)) throw new Refusal('您无权查看该访客记录')
    return visit
  })

  put(base, ({ user, body }) => {
    const visit = findVisit(body.id)
    if (!isStaff(user)) throw new Refusal('您无权审批该访客预约')
    if (visit.approvalStatus !== '0') throw new Refusal('该访客预约已审批')
    // Compares the sent record with the stored one on these fields, before anything changes.
    refuseOutdated(body, visit, 'houseId', 'visitorName', 'visitTime', 'visitLicensePlate', 'visitReason')
    const { approvalStatus, approvalReason } = body as VisitorRegistration
    if (!['1', '2'].includes(approvalStatus)) throw new Refusal('请选择审核结果')
    // A refusal needs a reason, which the message to the user quotes.
    if (approvalStatus === '2' && !approvalReason) throw new Refusal('请填写审核事由')
    const approvalTime = dayjs().format('YYYY-MM-DD HH:mm:ss')
    // The checks are done by now, so a request that they refuse leaves the visit unchanged.
    Object.assign(visit, { approvalStatus, approvalReason, approverName: user.nickName, approvalTime })
    const place = `${visit.communityName} ${visit.visitHouse}`
    sendMessage(world, visit.userId, approvalStatus === '1'
      ? {
          title: '访客预约已通过', content: `${visit.visitTime}到访${place}，请向门岗出示通行证。`,
          path: `/pagespropertyServices/visitorRegister/visitorQrcode?id=${visit.id}`,
        }
      : { title: '访客预约未通过', content: `${place}：${approvalReason}`, path: '/pagespropertyServices/visitorRegister/visitorRecord' })
  })
}
