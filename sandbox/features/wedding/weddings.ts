/*
 * Answers the wedding endpoints from memory. The works are a fixed list built once from a table,
 * while favorites and appointments belong to one world and are changed in place by the handlers.
 * Both are filtered by the user's id before they are paged. Lookups of a single work share one
 * helper, which refuses an unknown id.
 */
import type { WeddingAppointment, WeddingConfig, WeddingWork } from '../../../src/features/wedding/api/wedding.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

const scenes: [workName: string, picture: string, size: string, description: string][] = [
  ['江边草坪婚礼', 'champagne', '400x520', '六十位亲友，日落时分交换誓言。'],
  ['中式庭院喜宴', 'rose/lamp-pendant', '400x400', '灯笼、团扇与一场热闹的拜堂。'],
  ['森系小教堂', 'church', '400x480', '白纱与绿植，简单而安静。'],
  ['向日葵主题', 'flower', '400x360', '新娘最喜欢的花铺满长桌。'],
  ['星空晚宴', 'star', '400x500', '千盏小灯点亮社区礼堂。'],
]
/**
 * An id is the row's position plus one, so the first scene is '1' and the fifth is '5'. Reordering
 * the table changes which work an id means.
 */
const works = scenes.map(([workName, picture, size, description], index): WeddingWork => ({
  id: String(index + 1), configId: '1', workName, description, carouselImageUrl: photoOf(picture, size),
  content: `<p>${description}</p><p>从布置到司仪全程由社区婚庆团队负责。</p>`,
}))

/**
 * One world's lists hold the records of all its users, so each record carries its `userId`.
 */
const recordsOf = perWorld(() => ({
  favorites: [] as { userId: string, workId: string }[],
  appointments: [] as (WeddingAppointment & { userId: string })[],
}))

export function weddings({ world, get, post }: Sandbox) {
  const { favorites, appointments } = recordsOf(world)
  dictionariesOf(world).sys_user_sex ??= { 0: '男', 1: '女' }
  // The id is compared as text, so 3 and '3' find the same work.
  const findWork = (id: unknown) => {
    const work = works.find(work => work.id === String(id))
    if (!work) throw new Refusal('作品不存在或已下架')
    return work
  }

  get('/app/wedding/communityConfig', ({ query }): WeddingConfig | null => {
    const community = world.communities.find(({ id }) => id === query.communityId)
    // The work list also treats 104 as a community without weddings, so change both conditions
    // together.
    if (!community || community.id === '104') return null
    const { longitude, latitude } = community
    return {
      id: '1', remark: '把最好的一天，办在家门口', contactPhone: '0571-88015200', wechat: 'welmo-wedding', communityName: '邻里婚庆会所',
      carouselImageUrl: ['champagne', 'flower-tulip'].map(name => photoOf(name, '750x420')).join(),
      communityLongitude: longitude, communityLatitude: latitude, address: '邻里中心三楼',
    }
  })
  // Other ids get the same works, even if no such community exists.
  get('/app/wedding/work/list', ({ query }) => pageOf(['', '104'].includes(query.communityId) ? [] : works, query))
  get('/app/wedding/work/detail', ({ query }) => findWork(query.id))

  const findFavorites = (userId: string) => favorites.filter(favorite => favorite.userId === userId)
  get('/app/wedding/favorite/check', ({ user, query }) => findFavorites(user.userId).some(({ workId }) => workId === query.workId))
  // A favorite has no id of its own, so the work's id serves as both `id` and `workId`.
  get('/app/wedding/favorite/list', ({ user, query }) => pageOf(findFavorites(user.userId).map(({ workId }) => {
    const { workName, carouselImageUrl } = findWork(workId)
    return { id: workId, workId, workName, carouselImageUrl }
  }), query))
  post('/app/wedding/favorite/toggle', ({ user, body }) => {
    // The id is taken from the work found, not from the body. It is therefore text, which the
    // strict comparisons with stored favorites need.
    const { id: workId } = findWork(body.workId)
    const existing = findFavorites(user.userId).find(favorite => favorite.workId === workId)
    // Filtering keeps the same objects, so `indexOf` finds the favorite in the shared list.
    if (existing) favorites.splice(favorites.indexOf(existing), 1)
    else favorites.unshift({ userId: user.userId, workId })
    // `existing` was read before the change, so its negation is the new state: a favorite that was
    // found has just been removed.
    return { isFavorite: !existing }
  })

  get('/app/wedding/appointment/myList', ({ user, query }) => pageOf(appointments.filter(({ userId }) => userId === user.userId), query))
  post('/app/wedding/appointment/submit', ({ user, body }) => {
    // Appointments are not removed here, so the length gives a new number each time: the first
    // gets id '1' and order number HQ20260001.
    const id = String(appointments.length + 1)
    const { configId, workId, customerName, sex, customerPhone, appointmentDate, orderSource, remark } = body as WeddingAppointment
    // An unknown work is refused while this object is being built, before the list changes. New
    // appointments go to the front, so the newest is listed first.
    appointments.unshift({
      id, userId: user.userId, orderNo: `HQ2026${id.padStart(4, '0')}`, orderStatus: 'pending',
      workName: workId ? findWork(workId).workName : '',
      configId, workId, customerName, sex, customerPhone, appointmentDate, orderSource, remark,
    })
  })
}
