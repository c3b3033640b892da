/*
 * Creates the sandbox's data in memory: communities, users, houses, and a place for the records of
 * features. Each call of `createWorld` gives a separate world, whose functions share its lists and
 * change them in place, so references to the lists stay valid. Sign-in rests on signed tokens
 * instead of stored sessions: `createToken` signs a phone number together with its count of
 * cancelled accounts, and `userOfToken` computes the signature again to check it.
 */
import { createHmac, randomUUID } from 'node:crypto'
import type { UserInfo } from '../src/api/account.ts'
import type { Community, UserHouseInfo } from '../src/api/house.ts'
import { settings } from './settings.ts'

export type User = UserInfo & { userId: string }
export type House = UserHouseInfo & { userId: string }

const community = (
  id: string, communityName: string, areaCode: string, longitude: number, latitude: number, isTemporaryParking = 'N',
): Community => ({
  id, communityId: id, communityName, areaCode, longitude, latitude, addressLongitude: longitude, addressLatitude: latitude,
  emergencyPhone: '0571-86660110', isTemporaryParking,
})

/** The keys are the ids of communities. */
export const propertyNames: Record<string, string> = {
  101: '云庭物业服务有限公司', 102: '金桂物业管理有限公司', 103: '听澜生活服务有限公司', 104: '翠湖物业管理有限公司',
}

/** The keys are ids of communities, and the values are the ids of their childcare centres. */
export const institutionIds: Record<string, string | undefined> = { 101: '1', 102: '2' }

/**
 * `more` comes last, so it can add a role or replace one of the usual values.
 */
const person = (userId: string, phonenumber: string, nickName: string, sex = '0', more = {}): User => ({
  userId, userName: phonenumber, nickName, phonenumber, sex, avatar: '', ...more,
})

/**
 * The last ten digits of the phone plus 1e10 for each cancelled account, so each new account of a
 * phone gets another id. For 13800000001, that is 3800000001 at first and 13800000001 after one
 * cancellation.
 */
const idOf = (phone: string, cancelledCount: number) => String(Number(phone) % 1e10 + cancelledCount * 1e10)

export function createWorld() {
  const communities = [
    community('101', '江畔云庭', '330108', 120.2103, 30.2084, 'Y'),
    community('102', '金桂花园', '330108', 120.2241, 30.2019),
    community('103', '听澜雅苑', '330108', 120.1986, 30.1953, 'Y'),
    community('104', '翠湖新邨', '330106', 120.1312, 30.2745),
  ]
  const users = [
    person('1', '13800000001', '王晓梅', '1'),
    person('2', '13800000002', '陈建国'),
    person('3', '13800000003', '林小雨', '1'),
    person('4', '13800000004', '周明'),
    person('5', '13800000005', '刘管家', '0', { role: 'property' }),
    person('6', '13800000006', '孙阿姨', '1', { role: 'housekeeping' }),
    person('7', '13800000007', '何收银', '1', { role: 'cashier' }),
    person('8', '13800000008', '李明'),
    person('9', '13800000009', '赵雨桐', '1'),
  ]

  let houseCount = 0
  // Both ids must exist in the lists above, or the destructuring throws. The new house is only
  // returned; the caller has to add it to `houses`.
  function house(userId: string, communityId: string, doorNumber: string, more: Partial<House> = {}): House {
    const { communityName, areaCode, emergencyPhone, isTemporaryParking } = communities.find(({ id }) => id === communityId)!
    const { nickName: authName, phonenumber: authPhone } = users.find(user => user.userId === userId)!
    const id = String(++houseCount)
    // The remainder keeps the month between 01 and 09, so the fixed "0" always fits: house 1 gets
    // "2025-02-12", house 9 gets "2025-01-12". A house with status "0" has no time.
    const approvalTime = more.approvalStatus === '0' ? undefined : `2025-0${houseCount % 9 + 1}-12 10:24:00`
    return {
      id, houseId: `9${id}`, userId, communityId, communityName, areaCode, emergencyPhone, isTemporaryParking, doorNumber,
      propertyName: propertyNames[communityId], institutionId: institutionIds[communityId],
      authName, authPhone, identity: '1', approvalStatus: '1', approvalTime, isUnbind: '0', isDefault: '0', ...more,
    }
  }
  // The order gives the ids: the first house has id "1" and `houseId` "91". Two rows below name
  // "91" to share that home, so a new row belongs at the end.
  const houses = [
    house('1', '101', '3幢1单元1202室', { isDefault: '1' }),
    house('1', '102', '7幢2单元501室', { identity: '2' }),
    house('2', '101', '5幢803室', { isDefault: '1' }),
    house('3', '103', '2幢1单元602室', { approvalStatus: '0' }),
    house('5', '101', '6幢1单元101室', { isDefault: '1' }),
    house('6', '102', '1幢302室', { isDefault: '1' }),
    house('7', '101', '6幢2单元102室', { isDefault: '1' }),
    house('8', '101', '3幢1单元1202室', { houseId: '91', identity: '3', isDefault: '1' }),
    house('9', '101', '3幢1单元1202室', { houseId: '91', identity: '2', approvalStatus: '0' }),
    house('3', '103', '2幢1单元601室', { approvalStatus: '2', approvalReason: '门牌号与房产证不一致，请核对后重新申请' }),
    house('1', '104', '6幢2单元301室', { identity: '2', isUnbind: '1' }),
  ]

  /** A new account must not get the records of a cancelled account with the same phone number. */
  const cancelledAccounts = new Map<string, number>()
  const cancelledCountOf = (phone: string) => cancelledAccounts.get(phone) ?? 0
  // The random part makes each sign-in's token different, even for the same phone.
  const createToken = (phone: string) => tokenOf(phone, cancelledCountOf(phone), randomUUID())

  function userOfPhone(phone: string) {
    return users.find(({ phonenumber }) => phonenumber === phone)
  }

  // Doesn't look for an existing account with this phone; `userOfToken` does so before it calls
  // this.
  function addUser(phone: string) {
    const user = person(idOf(phone, cancelledCountOf(phone)), phone, `邻居${phone.slice(-4)}`)
    users.push(user)
    return user
  }

  function removeUser({ userId, phonenumber }: User) {
    // The count is part of each token, so raising it makes the tokens of the removed account
    // invalid and gives the phone's next account a new id.
    cancelledAccounts.set(phonenumber, cancelledCountOf(phonenumber) + 1)
    users.splice(users.findIndex(user => user.userId === userId), 1)
    // `filter` makes a list of its own first, so removing houses during the loop skips none.
    for (const removed of houses.filter(house => house.userId === userId)) houses.splice(houses.indexOf(removed), 1)
  }

  /** The token contains the phone number, so that users stay signed in when the sandbox restarts. */
  function userOfToken(token = '') {
    // The count in the token is passed over, because the comparison below uses the current one
    // from the map.
    const [phone, , signInId] = Buffer.from(token.split('.')[0], 'base64url').toString().split('/')
    // The token is valid only if building it again gives the same text. A valid token for a phone
    // without an account creates the account.
    return phone && token === tokenOf(phone, cancelledCountOf(phone), signInId) ? userOfPhone(phone) ?? addUser(phone) : undefined
  }

  /** The records of the features. `perWorld` adds them. */
  const records = new Map<unknown, unknown>()

  return { communities, users, houses, cancelledAccounts, records, house, userOfPhone, addUser, removeUser, userOfToken, createToken }
}

export type World = ReturnType<typeof createWorld>

/** Each world has its own records, which `create` makes at their first use. */
export function perWorld<Records>(create: (world: World) => Records) {
  return (world: World) => {
    // The function `create` is itself the key, so two calls of `perWorld` with the same function
    // share their records. `has` also covers a `create` whose result is undefined.
    if (!world.records.has(create)) world.records.set(create, create(world))
    return world.records.get(create) as Records
  }
}

/** Each sign-in has its own `signInId`. A token without it is valid too. */
export function tokenOf(phone: string, cancelledCount = 0, signInId = '') {
  // Empty parts at the end are dropped: a phone alone stays "13800000001". With a sign-in id the
  // empty count keeps its place, as in "13800000001//ID", so that `userOfToken` can split the
  // parts by position.
  const name = Buffer.from([phone, cancelledCount || '', signInId].join('/').replace(/\/+$/, '')).toString('base64url')
  return `${name}.${createHmac('sha256', settings.SANDBOX_TOKEN_KEY).update(name).digest('base64url')}`
}
