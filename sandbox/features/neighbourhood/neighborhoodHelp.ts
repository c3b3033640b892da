/*
 * Serves requests for help between neighbours and moves them through their states. A new request
 * is waiting and unapproved; a timer approves it, a neighbour accepts it and the publisher
 * completes it. The helper may step back, which makes it waiting again, and the publisher may
 * revoke it only while it waits. Reward points leave the publisher's account on publishing and go
 * to the helper on completion or back on revocation. Handlers find a request through `findHelp` or
 * `findOwnHelp`, change the shared object in place, and show it through `seenBy`, which holds back
 * private fields.
 */
import type { HelpComment, HelpRequest, NewHelpRequest, OwnHelpComment } from '../../../src/features/neighbourhood/api/neighborhoodHelp.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOfUserRecords, pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { profileOf } from '../../neighbours.ts'
import { perWorld, type World } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { isBound } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { inHours } from '../../ground/times.ts'
import { addPoints, pointsOf, spendPoints } from '../points/points.ts'

/**
 * Likes and collections are kept as sets of user ids, so a repeated tap counts once; `seenBy`
 * turns them into the counts and flags that are left out here.
 */
interface Help extends Omit<HelpRequest, 'isLiked' | 'likeCount' | 'isCollected' | 'collectCount' | 'commentCount'> {
  mediaFile: string
  rewardIntegral: number
  likes: Set<string>
  collections: Set<string>
}

interface Comment extends HelpComment { helpId: string, userId: string, approvalStatus: string }

const WAITING = '0'
const ACCEPTED = '1'
const DONE = '2'
const REVOKED = '-1'

const detailOf = ({ id }: Help) => `/pagesneighborhood/neighborhoodHelp/detail?id=${id}`

type Past = [
  userId: string, hoursAgo: number, content: string, more?: Partial<Help> & { icons?: string[], liked?: number },
  comments?: [userId: string, content: string][],
]

const past: Past[] = [
  ['n1', 3, '家里的水龙头有点漏水，哪位邻居会修？可以送自己包的粽子。', { icons: ['drop'], liked: 6 }, [['n4', '先把水槽下面的阀门关上，我晚点过去看看。'], ['1', '我家有生料带，需要的话来拿。']]],
  ['1', 6, '出差三天，想请邻居帮忙每天喂一次猫、换一次水。猫很乖，不出门。', {
    rewardIntegral: 60, icons: ['cat'], liked: 36, phone: '13800000001', secretInfo: '3幢1单元1202室，猫粮在玄关柜第二层',
  }, [['n5', '好可爱！我周五以后有空。']]],
  ['2', 9, '快递柜里有一箱牛奶，腰扭了搬不动，想请人帮忙送到 5 幢。', {
    rewardIntegral: 20, liked: 4, phone: '13800000002', secretInfo: '取件码 6-2-8817，送到5幢803室门口就行', helpStatus: ACCEPTED, helpUserId: '1',
    acceptTime: inHours(-8),
  }],
  ['n2', 20, '周末想借一把电钻装书架，用完马上还。', { icons: ['wrench'], liked: 3 }, [['n3', '我有，晚上八点后来 2 幢拿。']]],
  ['n5', 27, '孩子的自行车链条掉了，弄了半天装不回去，求一位会修车的邻居。', { rewardIntegral: 15, icons: ['bicycle', 'wrench', 'link'], liked: 5 }],
  ['1', 30, '周六上午搬一张书桌下楼，两个人就够，大概二十分钟。', {
    rewardIntegral: 40, icons: ['desktop'], liked: 7, phone: '13800000001', secretInfo: '3幢1单元1202室', helpStatus: ACCEPTED, helpUserId: '2',
    acceptTime: inHours(-26),
  }],
  ['n4', 49, '手机字太小，想请年轻人教我调大，再教一教怎么视频。', {
    liked: 22, helpStatus: DONE, helpUserId: '1', acceptTime: inHours(-47), completeTime: inHours(-45),
  }, [
    ['1', '已经教会啦，陈伯学得很快！'], ['n4', '谢谢小王，昨天和孙子视频了半个小时。'],
  ]],
  ['n3', 52, '明早七点有没有去高铁东站的车？可以分摊车费。', { liked: 2 }],
  ['1', 74, '打印机坏了，想请邻居帮忙打印两页材料。', {
    rewardIntegral: 10, liked: 3, phone: '13800000001', helpStatus: DONE, helpUserId: '2', acceptTime: inHours(-73),
    completeTime: inHours(-72),
  }],
  ['n1', 98, '多包了二十个粽子，放在 3 幢一楼大厅，想请人帮忙分给值班的保安师傅。', { icons: ['onigiri', 'package'], liked: 31, helpStatus: DONE, helpUserId: 'n2' }],
  ['1', 120, '找人一起拼单买桶装水。', { helpStatus: REVOKED }],
  ['n5', 145, '阳台的多肉长太密了，想请懂花的邻居来帮忙分盆，分出来的送您。', { icons: ['potted-plant', 'plant', 'cactus', 'leaf', 'flower'], liked: 18 }],
  ['n3', 170, '家里有一台旧钢琴想换个位置，需要四个人搭把手，请喝奶茶。', { icons: ['piano-keys'], liked: 8 }],
]

export const helpsOf = perWorld((world) => {
  // The oldest row gets `h1` and the newest the highest number, so new ids can count on from
  // there. Every fourth row, starting with the first, is collected by user 1. Likes are filled
  // with invented names just to reach the wanted count. `more` comes last so that a row can
  // override the defaults.
  const helps = past.map(([userId, hoursAgo, content, { icons = [], liked = 0, ...more } = {}], index): Help => ({
    id: `h${past.length - index}`, userId, ...profileOf(world, userId), content, createTime: inHours(-hoursAgo), rewardIntegral: 0,
    neighborhoodId: '101', helpStatus: WAITING, approvalStatus: '1', collections: new Set(index % 4 ? [] : ['1']),
    mediaFile: addPhotos(world, ...icons),
    likes: new Set(Array.from({ length: liked }, (_, place) => `邻居${place}`)), ...more,
  }))
  // Comments are spread evenly between the request and now: with two comments on a request 3 hours
  // old, the first is 2 hours old and the second 1 hour. Each group is then reversed, newest
  // first. `help` is an index here, not a request.
  const comments = past.flatMap(([, hoursAgo, , , comments = []], help) => comments.map(([userId, content], index): Comment => ({
    id: `${helps[help].id}-${index}`, helpId: helps[help].id, userId, ...profileOf(world, userId), content, approvalStatus: '1',
    createTime: inHours(-hoursAgo * (1 - (index + 1) / (comments.length + 1))),
  })).toReversed())
  return { helps, comments }
})

/**
 * Does nothing if the request was approved already or revoked while it waited, so the timer can't
 * publish a withdrawn request or notify twice.
 */
export function approveHelp(world: World, help: Help) {
  if (help.approvalStatus !== '0' || help.helpStatus !== WAITING) return
  help.approvalStatus = '1'
  sendMessage(world, help.userId, { title: '求助已发布', content: `邻居们可以看到了：${help.content}`, path: detailOf(help) })
}

const shorten = (text: string) => text.length > 12 ? `${text.slice(0, 12)}…` : text

export function neighborhoodHelp({ world, get, post, delete: remove }: Sandbox) {
  const { helps, comments } = helpsOf(world)
  // Only goes up, so deleting a request doesn't free its id for the next one, as using the array
  // length would.
  let count = helps.length
  const base = '/app/neighborhoodHelp'
  Object.assign(dictionariesOf(world), {
    help_status: { [WAITING]: '待帮忙', [ACCEPTED]: '已接单', [DONE]: '已完成', [REVOKED]: '已撤销' },
    help_publisher_cancel_reason: { 1: '问题已经解决', 2: '内容填错了', 3: '时间有变', 4: '其他' },
    help_taker_cancel_reason: { 1: '临时有事', 2: '联系不上邻居', 3: '和描述的不一样', 4: '其他' },
  })

  // Sets and private fields are taken out of the copy first. The phone and the secret text return
  // only for the publisher and the current helper; the helper's name, phone and door number are
  // added only for the publisher.
  function seenBy({ visitor }: Call, { likes, collections, phone, secretInfo, ...help }: Help): HelpRequest {
    // A visitor who isn't signed in must get a string here, not undefined: a waiting request has
    // no `helpUserId`, and undefined would equal it and hand out the phone and secret text.
    const me = visitor?.userId ?? ''
    const isPublisher = help.userId === me
    const helper = world.users.find(({ userId }) => userId === help.helpUserId)
    return {
      ...help, mediaFileUrl: fileUrlsOf(world, help.mediaFile),
      isLiked: likes.has(me), likeCount: likes.size, isCollected: collections.has(me), collectCount: collections.size,
      commentCount: comments.filter(({ helpId }) => helpId === help.id).length,
      ...((isPublisher || help.helpUserId === me) && { phone, secretInfo }),
      ...(isPublisher && helper && {
        helperNickName: helper.nickName, helperPhone: helper.phonenumber,
        helperRoomNumber: world.houses
          .find(house => house.userId === helper.userId && house.communityId === help.neighborhoodId && isBound(house))?.doorNumber,
      }),
    }
  }

  function findHelp({ visitor }: Call, id: unknown) {
    const help = helps.find(help => help.id === String(id))
    // A request that isn't approved looks missing to everyone but its publisher.
    if (!help || (help.approvalStatus !== '1' && help.userId !== visitor?.userId)) throw new Refusal('该求助不存在或已删除')
    return help
  }
  // `role` names the field that must hold the caller: `userId` for the publisher's actions,
  // `helpUserId` for the helper's. The required status keeps a transition from running twice,
  // which for completion would pay the reward twice.
  function findOwnHelp(status: string, role: 'userId' | 'helpUserId', call: Call) {
    const help = findHelp(call, call.params.id)
    if (help[role] !== call.user.userId) throw new Refusal('您无权操作该求助')
    if (help.helpStatus !== status) throw new Refusal('该求助的状态已变化，请刷新后查看')
    return help
  }
  // Call this before changing anything, since it throws when the reason isn't in the dictionary.
  const checkReason = ({ body }: Call, type: string) => {
    if (!dictionariesOf(world)[type][body.cancelReason]) throw new Refusal('请选择原因')
  }
  const notifyNeighbour = (userId: string | undefined, title: string, help: Help) =>
    userId && sendMessage(world, userId, { title, content: help.content, path: detailOf(help) })

  get(`${base}/list`, (call) => {
    const { neighborhoodId, content = '', orderByLike } = call.query
    const found = helps.filter(help => help.neighborhoodId === neighborhoodId && help.approvalStatus === '1' && help.helpStatus !== REVOKED
      && help.content.includes(content))
    const sorted = orderByLike === 'true' ? found.toSorted((a, b) => b.likes.size - a.likes.size) : found
    return pageOf(sorted.map(help => seenBy(call, help)), call.query)
  })
  // These lists skip the approval and revocation checks of the public one, so publishers also find
  // their unapproved and revoked requests. Without `helpStatus` all states are listed.
  const serveList = (path: string, isIncluded: (help: Help, userId: string) => boolean) => get(`${base}/${path}`, (call) => {
    const { helpStatus } = call.query
    const own = helps.filter(help => isIncluded(help, call.user.userId) && (!helpStatus || help.helpStatus === helpStatus))
    return pageOf(own.map(help => seenBy(call, help)), call.query)
  })
  serveList('myList', ({ userId }, me) => userId === me)
  serveList('myHelpList', ({ helpUserId }, me) => helpUserId === me)
  serveList('myCollectList', ({ collections }, me) => collections.has(me))
  get(`${base}/:id`, call => seenBy(call, findHelp(call, call.params.id)))

  post(base, ({ user, body }) => {
    const {
      content = '', mediaFile, rewardIntegral = '0', phone = '', secretInfo = '', neighborhoodId,
    } = body as Partial<NewHelpRequest>
    const reward = Number(rewardIntegral)
    // Objections to the form come back as an ordinary answer with `success: false`, while an
    // unknown neighbourhood throws.
    const refuse = (message: string) => ({ success: false, message })
    if (!world.communities.some(({ id }) => id === String(neighborhoodId))) throw new Refusal('小区不存在')
    if (!content.trim()) return refuse('请填写内容')
    if (/刷单|兼职|贷款/.test(content)) return refuse('内容含有广告，请修改后再发布')
    if (!Number.isInteger(reward) || reward < 0) return refuse('积分必须为整数')
    const account = { userId: user.userId, communityId: String(neighborhoodId) }
    if (reward > pointsOf(world, account)) return refuse('积分不足')
    // Points are taken only after the checks above have passed, so a refused form costs nothing. A
    // reward of 20 is held from here until completion or revocation, since neither acceptance nor
    // a helper's withdrawal moves points.
    spendPoints(world, account, reward, `邻里互助：${shorten(content)}`)
    const help: Help = {
      id: `h${++count}`, userId: user.userId, ...profileOf(world, user.userId), content, phone, secretInfo, rewardIntegral: reward,
      mediaFile: fileIdsIn(world, mediaFile).join(','), neighborhoodId: String(neighborhoodId),
      createTime: inHours(0), helpStatus: WAITING, approvalStatus: '0', likes: new Set(), collections: new Set(),
    }
    helps.unshift(help)
    // Approval follows after 10 seconds. `unref` lets a Node process end while the timer is
    // pending; the optional call covers browsers, where `setTimeout` returns a number.
    setTimeout(approveHelp, 10_000, world, help).unref?.()
    return { success: true, message: '' }
  })

  post(`${base}/accept/:id`, (call) => {
    const help = findHelp(call, call.params.id)
    if (help.userId === call.user.userId) throw new Refusal('不能接自己的求助')
    if (help.helpStatus !== WAITING || help.approvalStatus !== '1') throw new Refusal('该求助已被接单或撤销')
    Object.assign(help, { helpStatus: ACCEPTED, helpUserId: call.user.userId, acceptTime: inHours(0) })
    notifyNeighbour(help.userId, `${call.user.nickName}愿意帮忙`, help)
  })
  post(`${base}/complete/:id`, (call) => {
    const help = findOwnHelp(ACCEPTED, 'userId', call)
    Object.assign(help, { helpStatus: DONE, completeTime: inHours(0) })
    addPoints(world, { userId: help.helpUserId!, communityId: help.neighborhoodId }, help.rewardIntegral, `邻里互助：${help.nickName}的感谢`)
    const thanks = help.rewardIntegral ? `送您 ${help.rewardIntegral} 积分，谢谢帮忙` : '谢谢您帮忙'
    notifyNeighbour(help.helpUserId, `${help.nickName}${thanks}`, help)
  })
  post(`${base}/cancelByPublisher/:id`, (call) => {
    const help = findOwnHelp(WAITING, 'userId', call)
    checkReason(call, 'help_publisher_cancel_reason')
    help.helpStatus = REVOKED
    addPoints(world, { userId: help.userId, communityId: help.neighborhoodId }, help.rewardIntegral, '邻里互助：撤销求助，退回积分')
  })
  post(`${base}/cancelByHelper/:id`, (call) => {
    const help = findOwnHelp(ACCEPTED, 'helpUserId', call)
    checkReason(call, 'help_taker_cancel_reason')
    // Clearing `helpUserId` also ends the helper's view of the phone and secret text in `seenBy`.
    // The reward stays held for the next helper.
    Object.assign(help, { helpStatus: WAITING, helpUserId: undefined, acceptTime: undefined })
    notifyNeighbour(help.userId, `${call.user.nickName}不能来帮忙了`, help)
  })
  // The comments stay in their array; `myCommentList` drops those whose request is gone.
  post(`${base}/deleteByUser/:id`, call => void helps.splice(helps.indexOf(findOwnHelp(REVOKED, 'userId', call)), 1))

  // Adding an id twice or deleting an absent one leaves a set as it is, so repeating either call
  // changes nothing.
  for (const [path, field] of [['like', 'likes'], ['collect', 'collections']] as const) {
    post(`${base}/${path}`, call => void findHelp(call, call.body.helpId)[field].add(call.user.userId))
    remove(`${base}/${path}/:id`, call => void findHelp(call, call.params.id)[field].delete(call.user.userId))
  }

  get(`${base}/comment/list`, ({ query }) => pageOf(comments.filter(({ helpId }) => helpId === query.helpId), query))
  get(`${base}/myCommentList`, call => pageOfUserRecords(comments.flatMap((comment): (OwnHelpComment & Comment)[] => {
    const help = helps.find(({ id }) => id === comment.helpId)
    return help ? [{ ...comment, helpAvatar: help.avatar, helpNickName: help.nickName, helpContent: help.content }] : []
  }), call, 'approvalStatus'))
}
