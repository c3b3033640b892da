/*
 * Lets residents invite visitors and lets staff at the gate check an invitation. An invitation
 * starts at a house that the user has bound and goes into a list shared by all three routes.
 * Loading one has a side effect for staff: it uses up one of the allowed checks and tells the
 * resident that the visitor has arrived.
 */
import dayjs from 'dayjs'
import type { VisitInvitation } from '../../../src/features/visitors/api/visitorInvitation.ts'
import { sendMessage } from '../../ground/messages.ts'
import { isStaff } from '../../ground/mine.ts'
import { findOrRefuse } from '../../ground/records.ts'
import { pageOfUserRecords, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type House } from '../../world.ts'
import { isBound } from '../houses/houseBindings.ts'
import { checkArrival } from './visits.ts'

type Invitation = VisitInvitation & { id: string, userId: string, checks: number }

const placeOf = ({ userId, communityName, doorNumber }: House) => ({ userId, communityName, doorNumber })
const dayOf = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD')

/**
 * Newest first, with ids that count up from the end of the list, as addVisitorInvitation continues
 * them.
 */
const invitationsOf = perWorld(({ houses: [home, flat] }): Invitation[] => [
  {
    ...placeOf(flat), id: '2', visitorName: '张师傅', visitorCount: 2, visitorReason: '安装空调', visitorDate: dayOf(-9), licensePlate: '',
    checks: 1,
  },
  {
    ...placeOf(home), id: '1', visitorName: '苏姐一家', visitorCount: 3, visitorReason: '访友', visitorDate: dayOf(0),
    licensePlate: '浙AF31267', checks: 0,
  },
])
const maxChecks = 5

export function visitInvitations({ world, get, post }: Sandbox) {
  const invitations = invitationsOf(world)
  const base = '/app/visitorInvitation'

  post(`${base}/addVisitorInvitation`, ({ user, body }) => {
    const house = world.houses.find(({ id, userId }) => id === String(body.userHouseId) && userId === user.userId)
    if (!house || !isBound(house)) throw new Refusal('请先绑定房屋，再邀请访客')
    const { visitorName, visitorCount, visitorReason, visitorDate, licensePlate } = body as VisitInvitation
    checkArrival({ name: visitorName, day: visitorDate })
    // A count sent as text is refused as well, because isInteger does not convert.
    if (!Number.isInteger(visitorCount) || visitorCount < 1) throw new Refusal('请选择来访人数')
    // Nothing here removes invitations, so length + 1 is a free id: after the first two comes 3.
    invitations.unshift({
      ...placeOf(house), id: String(invitations.length + 1), visitorName, visitorCount, visitorReason, visitorDate, licensePlate, checks: 0,
    })
  })

  get(`${base}/queryVisitorInvitationList`, call => pageOfUserRecords(invitations, call, 'id', ''))

  /** Each time that staff at the gate load an invitation, the number of checks grows. */
  get(`${base}/:id`, ({ user, params }) => {
    const invitation = findOrRefuse(invitations, params.id, '邀请不存在')
    // The owner leaves here, so looking at one's own invitation costs no check and works after the
    // date has passed.
    if (invitation.userId === user.userId) return invitation
    if (!isStaff(user)) throw new Refusal('您无权查看该邀请')
    if (invitation.visitorDate < dayOf(0)) throw new Refusal('邀请已过期，请让住户重新邀请')
    // With 4 checks done the fifth load still passes and makes it 5; the sixth is refused.
    if (invitation.checks >= maxChecks) throw new Refusal(`此二维码已验证${maxChecks}次，请让住户重新邀请`)
    invitation.checks++
    sendMessage(world, invitation.userId, {
      title: '访客已到访', content: `${invitation.visitorName}已到${invitation.communityName}门岗。`,
      path: `/pagespropertyServices/visitorInvitation/myInvitation/detail?id=${invitation.id}`,
    })
    return invitation
  })
}
