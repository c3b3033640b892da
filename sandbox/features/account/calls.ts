/*
 * Describes the account calls for coupons, family members and invitations: which fields a request
 * may bring in its query or body, and which fields an answer contains. A key is the method and the
 * path, with a colon before each path parameter. The answers are lists of names separated by white
 * space, so a line break within one has no meaning.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by adding and changing a member, where changing also needs the id. `as const` keeps the
 * literal 'text', which would otherwise widen to string.
 */
const member = { name: 'text', phone: 'text', relation: 'text', avatar: 'text' } as const

export const calls: Calls = {
  'GET /app/coupon/center/list': {
    answer: `templateId couponName couponType faceValue discountRate minAmount useScope issuedNum stock unlimitedStock stockProgress
      buttonState greyed receiveLimit receivedCount receiveRule receiveStartTime receiveEndTime receiveLimitCount receiveLimitPeriod
      receiveAudience receiveWeekdays dailyReceiveUnlimited dailyReceiveStartTime dailyReceiveEndTime expireType expireDays expireStart
      expireEnd nextOpenTime`,
  },
  'POST /app/coupon/receive/:templateId': { body: { requestId: 'text' } },
  'GET /app/userFamilyMember/list': { query: { delFlag: 'text' }, answer: 'id name phone relation avatar avatarUrl' },
  'POST /app/userFamilyMember': { body: member },
  'PUT /app/userFamilyMember': { body: { ...member, id: 'id' } },
  'DELETE /app/userFamilyMember/:id': {},
  'GET /app/userInvite/info': {
    answer: 'nickName avatar inviteCode inviteQrContent inviteUserCount todayInviteUserCount yesterdayInviteUserCount',
  },
  'GET /app/userInvite/page': {
    query: pageFields,
    answer: 'total userId nickName avatar inviteBindTime',
  },
  'POST /app/userInvite/bind': { body: { inviteCode: 'text' } },
}
