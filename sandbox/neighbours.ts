/*
 * Gives the nickname and avatar for a user id, from the world's users or from a fixed cast of
 * invented people.
 */
import { fileUrlsOf } from './ground/oss.ts'
import { iconOf } from './ground/pictures.ts'
import type { World } from './world.ts'

const inventedPeople: Record<string, [nickName: string, icon: string]> = {
  n1: ['3幢的李阿姨', 'woman'], n2: ['小张', 'man'], n3: ['豆豆爸', 'man-beard'], n4: ['陈伯', 'old-man'],
  n5: ['林姐', 'woman-bun'], n6: ['小满妈妈', 'woman-curly'], n7: ['阿哲', 'man-curly'], n8: ['5幢老周', 'old-man'],
}

export function profileOf(world: World, userId: string) {
  const user = world.users.find(user => user.userId === userId)
  const [nickName, icon] = inventedPeople[userId] ?? []
  // An invented icon wins over a stored avatar, and an id found nowhere still gets a name.
  return { nickName: user?.nickName ?? nickName ?? '已注销用户', avatar: icon ? iconOf(icon) : fileUrlsOf(world, user?.avatar) }
}
