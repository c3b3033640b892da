/** The people and places that every part of the sandbox shares. */
import { createHmac } from 'node:crypto'
import type { UserInfo } from '../src/api/account.ts'
import type { Community, UserHouseInfo } from '../src/api/house.ts'

export interface User extends UserInfo {
  password: string
  houses: UserHouseInfo[]
}

const community = (id: string, communityName: string, areaCode: string, longitude: number, latitude: number): Community =>
  ({ id, communityId: id, communityName, areaCode, longitude, latitude, emergencyPhone: '0571-86660110' })

export function createWorld() {
  const communities = [
    community('101', '江畔云庭', '330108', 120.2103, 30.2084),
    community('102', '金桂花园', '330108', 120.2241, 30.2019),
    community('103', '听澜雅苑', '330108', 120.1986, 30.1953),
    community('104', '翠湖新邨', '330106', 120.1312, 30.2745),
  ]
  const users: User[] = []

  return {
    communities,
    users,
    userOfToken: (token?: string) => users.find(user => token && tokenOf(user) === token),
  }
}

export type World = ReturnType<typeof createWorld>

/** Follows from the user alone, so that a restart of the sandbox signs nobody out. */
export const tokenOf = ({ userId }: Pick<User, 'userId'>) =>
  `${userId}.${createHmac('sha256', 'sandbox').update(String(userId)).digest('base64url')}`
