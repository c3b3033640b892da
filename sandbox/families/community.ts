import type { ActivityRecord } from '../../src/api/communityActivity.ts'
import type { CommunityGroup } from '../../src/api/communityGroup.ts'
import type { CornerShop } from '../../src/api/cornerShop.ts'
import type { HelpRequest } from '../../src/api/neighborhoodHelp.ts'
import { pageOf, Refusal, type Sandbox } from '../http.ts'

const hour = 3600_000

/** A moment so many hours from now, as the service writes it in the community's own time zone. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')

const photo = (icon: string) => `/cdn/photo/${icon}.jpg?size=640x400`

/** Registration opens, registration ends, the activity starts and ends: hours from now. */
type Times = [number, number, number, number]

const activity = (id: string, activityName: string, icon: string, activityDescription: string, times: Times, more: Partial<ActivityRecord> = {}): ActivityRecord => {
  const [registrationStartTime, registrationEndTime, startTime, endTime] = times.map(inHours)
  return {
    id, activityName, activityDescription, coverImageUrl: photo(icon), registrationStartTime, registrationEndTime, startTime, endTime,
    score: 20, isOnline: '0', signUpStatus: '0', ...more,
  }
}

export function community({ get, post, delete: remove }: Sandbox) {
  const theme = [
    activity('t1', '冬至包饺子，邻里一家亲', 'dumpling', '带上围裙，和面擀皮包饺子，热气腾腾过冬至。', [-48, 20, 24, 28]),
    activity('t2', '社区读书会：慢下来的一小时', 'open-book', '每人带一本正在读的书，分享一段话。', [-24, 70, 72, 74], { score: 10 }),
    activity('t3', '家庭急救知识讲座', 'adhesive-bandage', '社区医生教你心肺复苏和异物梗阻急救。', [-24, 90, 96, 98], { isOnline: '1' }),
  ]
  const volunteer = [
    activity('v1', '楼道清洁小队招募', 'broom', '周末两小时，让楼道亮起来。', [-24, 30, 48, 50]),
    activity('v2', '陪伴独居老人聊天', 'older-person', '每周三下午，听老人讲讲过去的故事。', [-72, -24, -1, 2], { signUpStatus: '1', score: 30 }),
    activity('v3', '垃圾分类引导员', 'recycling-symbol', '早高峰一小时，引导邻居正确投放。', [-96, -72, -48, -46]),
  ]
  const groups: CommunityGroup[] = [['晨跑团', 'running-shoe'], ['羽毛球搭子', 'badminton'], ['阳台种菜', 'potted-plant'], ['宝妈互助', 'baby-bottle'], ['摄影小组', 'camera']]
    .map(([groupName, icon], index) => ({ id: `g${index}`, groupName, coverImageUrl: `/cdn/photo/${icon}.jpg?size=300x300` }))
  const helps: HelpRequest[] = [
    { id: 'h1', nickName: '3幢的李阿姨', avatar: '/cdn/icon/woman.png', createTime: inHours(-3), content: '家里的水龙头有点漏水，哪位邻居会修？可以送自己包的粽子。' },
    { id: 'h2', nickName: '小张', avatar: '/cdn/icon/man.png', createTime: inHours(-20), content: '周末想借一把电钻装书架，用完马上还。' },
  ]
  const shops: CornerShop[] = [
    { id: 's1', shopName: '老街面馆', coverImageUrl: photo('steaming-bowl'), avgRating: 4.8, totalRank: 1, address: '江陵路 128 号' },
    { id: 's2', shopName: '拾光花店', coverImageUrl: photo('bouquet'), avgRating: 4.25, totalRank: 21, address: '滨文路 36 号' },
    { id: 's3', shopName: '阿力修鞋配钥匙', coverImageUrl: photo('key'), avgRating: 0, totalRank: 0, address: '江畔云庭南门' },
  ]

  get('/app/communityActivity/queryCommunityActivityList', ({ query }) => {
    const list = query.activityType === '1' ? theme : volunteer
    // Quiet communities have less going on.
    return pageOf(query.communityId === '101' ? list : list.slice(0, query.communityId === '102' ? 1 : 0), query)
  })
  get('/app/communityActivity/:id', ({ params }) => {
    const found = [...theme, ...volunteer].find(({ id }) => id === params.id)
    if (!found) throw new Refusal('活动不存在')
    return found
  })
  get('/app/communityGroup/queryGroupPageList', ({ query }) => pageOf(query.communityId === '101' ? groups : [], query))
  get('/app/neighborhoodHelp/list', ({ query }) => ({ rows: query.neighborhoodId === '101' ? helps.slice(0, Number(query.pageSize)) : [] }))
  post('/app/neighborhoodHelp/like', () => undefined)
  remove('/app/neighborhoodHelp/like/:id', () => undefined)
  get('/app/neighborhoodCornerShop/list', ({ query }) => ({ rows: query.areaCode === '330108' ? shops : [] }))
}
