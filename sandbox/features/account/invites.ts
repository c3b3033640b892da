/*
 * Keeps who invited whom in one list per world, with one binding for each invited user. The invite
 * code is calculated from the user id and not stored, so a code is resolved by calculating the
 * codes of the world's users until one matches. The counts and the list of invited users are
 * filtered from the bindings on each call and include a new binding at once.
 */
import dayjs from 'dayjs'
import type { UserInvitee, UserInviteInfo } from '../../../src/features/account/api/invitations.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

const timeFormat = 'YYYY-MM-DD HH:mm:ss'
/**
 * User '1' gets 'WM000001'. An id longer than six characters is kept whole, so different ids do
 * not end up with the same code through shortening.
 */
const inviteCodeOf = (userId: string) => `WM${userId.padStart(6, '0')}`
export const inviteQrContentOf = (userId: string) => JSON.stringify({ type: 'invite', code: inviteCodeOf(userId) })

/**
 * Sorted from the latest to the oldest, the same order that a new binding keeps.
 */
const neighbours: [nickName: string, hoursAgo: number, photo?: string][] = [
  ['沈阿婆', 3, 'old-woman'], ['楼下的小赵', 22], ['豆豆妈妈', 30, 'woman'], ['老李头', 75, 'old-man'], ['程程', 100], ['爱遛狗的阿May', 150, 'paw-print'],
  ['许师傅', 260, 'man-curly'], ['一只柚子', 400, 'cat'], ['方医生', 410, 'woman'], ['小满', 600], ['钱江潮', 800, 'man'], ['Luna', 900],
]

interface Binding extends UserInvitee { inviterId: string, inviteBindTime: string }

const invitesOf = perWorld((world): Binding[] => neighbours.map(([nickName, hoursAgo, photo], index) => ({
  inviterId: '1', userId: String(9001 + index), nickName,
  avatar: photo && addPhotos(world, photo),
  inviteBindTime: dayjs().subtract(hoursAgo, 'hour').format(timeFormat),
})))

export function invites({ world, get, post }: Sandbox) {
  const bindings = invitesOf(world)
  const invitedBy = (userId: string) => bindings.filter(({ inviterId }) => inviterId === userId)

  get('/app/userInvite/info', ({ user: { userId, nickName, userName, avatar } }): UserInviteInfo => {
    const invitees = invitedBy(userId)
    // Counts calendar days, not spans of 24 hours. At 10:00, the binding from 3 hours ago belongs
    // to today, and those from 22 and 30 hours ago belong to yesterday.
    const countOn = (day: dayjs.Dayjs) => invitees.filter(({ inviteBindTime }) => day.isSame(inviteBindTime, 'day')).length
    return {
      nickName, userName, avatar,
      inviteCode: inviteCodeOf(userId), inviteQrContent: inviteQrContentOf(userId), inviteUserCount: invitees.length,
      todayInviteUserCount: countOn(dayjs()), yesterdayInviteUserCount: countOn(dayjs().subtract(1, 'day')),
    }
  })
  get('/app/userInvite/page', ({ user, query }) => pageOf(invitedBy(user.userId), query))
  post('/app/userInvite/bind', ({ user, body: { inviteCode } }) => {
    // Has to be refused here, because the search below would find the user as their own inviter.
    if (inviteCode === inviteCodeOf(user.userId)) throw new Refusal('不能绑定自己的邀请码')
    // A user can be bound only once, whoever the inviter was.
    if (bindings.some(({ userId }) => userId === user.userId)) throw new Refusal('您已绑定过邀请人')
    const inviter = world.users.find(({ userId }) => inviteCodeOf(userId) === inviteCode)
    if (!inviter) throw new Refusal('邀请码无效')
    const { userId, nickName, userName, avatar } = user
    // Added at the front to keep the latest first. Name and avatar are taken from the user at this
    // moment, and the list shows them from the binding.
    bindings.unshift({ inviterId: inviter.userId, userId, nickName, userName, avatar, inviteBindTime: dayjs().format(timeFormat) })
  })
}
