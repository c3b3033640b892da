/*
 * Runs the interest groups: residents ask to join, members post topics and comments, and posts
 * collect likes. Groups, memberships, topics and comments sit in four arrays per world, seeded
 * from the tables below and then changed in place by the handlers. Joining and commenting both
 * start as waiting and are settled by a timer one minute later, while a topic that passes the text
 * check appears at once. Everything sent to the client is built for the caller, since likes,
 * membership and visible comments depend on who asks.
 */
import type {
  CommunityGroup, GroupTopic, JoinedGroup, NewTopic, OwnTopicComment, TopicComment,
} from '../../../src/features/neighbourhood/api/communityGroup.ts'
import { addPhotos, photoOf } from '../../ground/pictures.ts'
import { FullAnswer, pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { profileOf } from '../../neighbours.ts'
import { perWorld, type World } from '../../world.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { findOrRefuse, nextId } from '../../ground/records.ts'
import { inHours } from '../../ground/times.ts'

/**
 * Used for memberships and for comments alike. Topics have no such status.
 */
const [WAITING, APPROVED, REJECTED] = ['0', '1', '2']

/**
 * others counts members who have no membership record, and places is the limit that
 * decideMembership checks the total against.
 */
interface Group extends Pick<CommunityGroup, 'id' | 'groupName' | 'coverImageUrl'> {
  communityId: string
  others: number
  places: number
}
/**
 * There is at most one record for a user and group; joining again after a rejection reuses it, and
 * lookups rely on that by taking the first match.
 */
interface Membership { userId: string, groupId: string, approvalStatus: string }
/**
 * likes holds user ids in a set, so liking twice counts once.
 */
interface Post {
  id: string
  userId: string
  createTime: string
  content: string
  likes: Set<string>
}
/**
 * mediaFile is a list of file ids joined by commas, turned into URLs only when the topic is shown.
 */
interface Topic extends Post { groupId: string, mediaFile: string }
interface Comment extends Post { topicId: string, approvalStatus: string }

/**
 * Most groups take the default of 500 places. The group 105 gets 20 places with 20 others, so it
 * is full from the start and shows the rejected path.
 */
const group = (id: string, communityId: string, groupName: string, icon: string, others: number, places = 500): Group =>
  ({ id, communityId, groupName, coverImageUrl: photoOf(icon, '300x300'), others, places })

/**
 * A comment without a status counts as approved.
 */
type PastComment = [userId: string, content: string, approvalStatus?: string]

/**
 * Ages are relative, so the seeded posts look equally recent whenever the world is created.
 */
interface PastTopic {
  groupId: string
  userId: string
  hoursAgo: number
  likes: number
  content: string
  icons?: string[]
  comments?: PastComment[]
}
/**
 * Keep this ordered by rising hoursAgo. The topic lists show the array as it stands, without
 * sorting, and the ids are given out by position.
 */
const past: PastTopic[] = [
  {
    groupId: 'community-003', userId: 'n5', hoursAgo: 2, likes: 18, content: '第一茬小番茄红了！阳台朝南，每天一瓢淘米水，没打过药。',
    icons: ['cherries', 'potted-plant', 'plant'],
    comments: [
      ['n6', '这么红！是什么品种？'], ['n5', '千禧，种子还有，想要的来 5 幢 302 拿。'], ['1', '周末来拿，带自家腌的萝卜换。', WAITING],
      ['n4', '淘米水发酵一下再浇，不然容易长小飞虫。'],
    ],
  },
  {
    groupId: '101', userId: '2', hoursAgo: 5, likes: 9, content: '今早六点半江边集合，五公里，配速六分半。明天继续，欢迎新朋友。',
    icons: ['sun-horizon', 'person-simple-run'],
    comments: [
      ['1', '明天我也来，在南门等大家。'], ['n3', '膝盖刚好，能慢点跑吗？'], ['2', '当然，有人陪跑，不掉队。'],
      ['n8', '拉伸十分钟再回家，别偷懒。'], ['n7', '算我一个。'], ['n5', '带水，那边的直饮水还没修好。'], ['n6', '能带娃骑车跟着吗？'],
      ['2', '能，走内侧步道就行。'], ['n4', '年轻真好，我负责拍照。'], ['n7', '集合点是亲水平台吧？'], ['2', '对，平台的大钟下面。'],
      ['n3', '收到，明早见！'],
    ],
  },
  {
    groupId: 'community-001', userId: 'n6', hoursAgo: 8, likes: 12,
    content: '周六上午十点望江公园放风筝，有没有一起的？多带了一只蝴蝶风筝，可以借。', icons: ['balloon'],
    comments: [['n3', '我们去，带野餐垫。']],
  },
  {
    groupId: '102', userId: 'n7', hoursAgo: 11, likes: 4, content: '周四晚八点听澜体育馆 3 号场，还缺两位，水平不限，球我带。',
    icons: ['racquet'],
  },
  { groupId: '107', userId: 'n6', hoursAgo: 20, likes: 8, content: '这个月读《边城》，周日下午三点，桂语书店二楼。', icons: ['book-open'] },
  {
    groupId: 'community-003', userId: '1', hoursAgo: 26, likes: 21,
    content: '薄荷长疯了，剪了三大把，放在 3 幢 1 单元门口的篮子里，泡水、做菜都行，随便拿。',
    icons: ['plant', 'leaf', 'carrot', 'coffee', 'potted-plant'],
    comments: [['n5', '拿了一把，好香，谢谢！'], ['n4', '扦插一枝就活，很适合新手。']],
  },
  {
    groupId: '105', userId: 'n7', hoursAgo: 30, likes: 33, content: '钱塘江的日落，手机随手拍，没有调色。', icons: ['sun-horizon'],
    comments: [['n6', '求机位！']],
  },
  {
    groupId: 'community-002', userId: 'n8', hoursAgo: 44, likes: 40, content: '夜跑第 100 天打卡。从走两公里就喘，到现在慢慢跑完五公里。',
    icons: ['moon-stars'],
  },
  {
    groupId: '101', userId: '1', hoursAgo: 50, likes: 7, content: '新跑鞋第一次上脚，江边的风真舒服。', icons: ['sneaker'],
    comments: [['2', '颜色好看！'], ['1', '打折买的，店铺电话 0571-86660000。', REJECTED]],
  },
  {
    groupId: 'community-001', userId: 'n3', hoursAgo: 73, likes: 15, content: '家里有一箱 3 到 5 岁的绘本，换着看，先到先得。',
    icons: ['books', 'lego-smiley'],
  },
  {
    groupId: 'community-003', userId: 'n4', hoursAgo: 96, likes: 27,
    content: '堆肥小技巧：果皮、落叶、土，一层一层铺，两个月就能用。\n别放肉和油。',
  },
  { groupId: '102', userId: '2', hoursAgo: 120, likes: 6, content: '有人要穿线吗？我周末开机器，收个线钱就好。' },
  {
    groupId: '101', userId: 'n3', hoursAgo: 145, likes: 31, content: '半马完赛，两小时零八分，感谢团友一路陪跑。',
    icons: ['medal', 'person-simple-run'],
  },
  {
    groupId: 'community-002', userId: 'n7', hoursAgo: 170, likes: 10, content: '晚上江边有一段路灯没亮，跑步的朋友带个头灯。',
    icons: ['flashlight'],
  },
]

/**
 * Fills the set with made-up names: a count of 2 gives 邻居0 and 邻居1. They only raise the like
 * count; without an argument the set is empty, as a new post needs.
 */
const likesOf = (count = 0) => new Set(Array.from({ length: count }, (_, index) => `邻居${index}`))

export const communityGroupsOf = perWorld((world) => {
  const groups = [
    group('101', '101', '晨跑团', 'sneaker', 36),
    group('102', '101', '羽毛球搭子', 'racquet', 24),
    group('community-003', '101', '阳台种菜交流群', 'plant', 87),
    group('community-001', '101', '江畔遛娃群', 'balloon', 235),
    group('105', '101', '摄影小组', 'camera', 20, 20),
    group('community-002', '101', '夜跑打卡群', 'moon-stars', 127),
    group('107', '102', '桂语读书会', 'books', 31),
    group('108', '102', '金桂棋友', 'strategy', 12),
  ]
  const memberships: Membership[] = [
    ['1', '101', APPROVED], ['1', 'community-003', APPROVED], ['1', '107', APPROVED], ['1', '102', WAITING], ['1', '105', REJECTED],
    ['2', '101', APPROVED], ['2', '102', APPROVED], ['8', '101', APPROVED],
  ].map(([userId, groupId, approvalStatus]) => ({ userId, groupId, approvalStatus }))
  // Ids count down from 14 to 1, so the newest topic has the highest.
  const topics = past.map(({ groupId, userId, hoursAgo, likes, content, icons = [] }, index): Topic => ({
    id: String(past.length - index), groupId, userId, createTime: inHours(-hoursAgo), content, likes: likesOf(likes),
    mediaFile: addPhotos(world, ...icons),
  }))
  // Here topic is the index of the seeded topic, and the inner comments hides the outer name.
  // Comment times are spread evenly between the topic and now: with four comments on a topic 2
  // hours old, the first is 1.6 hours old and the last 0.4. Each topic's comments are then
  // reversed to put the newest first.
  const comments = past.flatMap(({ hoursAgo, comments = [] }, topic) =>
    comments.map(([userId, content, approvalStatus = APPROVED], index): Comment => ({
      id: `${topics[topic].id}-${index}`, topicId: topics[topic].id, userId, content, approvalStatus, likes: likesOf(index % 4),
      createTime: inHours(-hoursAgo * (1 - (index + 1) / (comments.length + 1))),
    })).toReversed())
  return { groups, memberships, topics, comments }
})

/**
 * Settles a waiting application and tells the applicant. It must be given the very object stored
 * in memberships, because includes compares references; a record that was removed or already
 * decided is passed over without a message.
 */
export function decideMembership(world: World, membership: Membership) {
  const { groups, memberships } = communityGroupsOf(world)
  if (!memberships.includes(membership) || membership.approvalStatus !== WAITING) return
  const group = groups.find(({ id }) => id === membership.groupId)!
  // The applicant is still waiting and not yet counted, so a group with 20 places accepts at 19
  // members and refuses at 20.
  const isFull = memberCountOf(world, group) >= group.places
  membership.approvalStatus = isFull ? REJECTED : APPROVED
  sendMessage(world, membership.userId, {
    title: isFull ? '入群申请未通过' : '入群申请已通过', path: `/pagesneighborhood/interest-community/detail?id=${group.id}`,
    content: isFull ? `${group.groupName}已满员，过几天再试试。` : `欢迎加入${group.groupName}，和邻居们打个招呼吧。`,
  })
}

/**
 * Group 101 starts with 36 others and three approved records, which makes 39. Waiting and rejected
 * records take no place.
 */
const memberCountOf = (world: World, { id, others }: Group) =>
  others + communityGroupsOf(world).memberships
    .filter(({ groupId, approvalStatus }) => groupId === id && approvalStatus === APPROVED).length

/**
 * In Node, unref lets the process exit while the timer is still pending. The optional call covers
 * platforms where setTimeout returns a plain number, which has no unref.
 */
const inMinutes = (minutes: number, run: () => void) => void setTimeout(run, minutes * 60_000).unref?.()

export function communityGroups({ world, get, post, delete: remove }: Sandbox) {
  // The handlers keep these arrays for as long as they live, so change them with push, splice or
  // unshift. Putting a new array in their place would leave the handlers on the old one.
  const { groups, memberships, topics, comments } = communityGroupsOf(world)
  const base = '/app/communityGroup'
  addResidentMenus(world, '我的社区', [['兴趣社群', 'users-three', '/pagesneighborhood/interest-community/index']])

  const findGroup = (id: unknown) => findOrRefuse(groups, id, '社群不存在')
  const findTopic = (id: unknown) => findOrRefuse(topics, id, '帖子已删除')

  // visitor may be missing; the user id is then undefined and matches no record, so someone not
  // signed in is simply not a member.
  const membershipOf = ({ visitor }: Call, id: string) =>
    memberships.find(({ userId, groupId }) => userId === visitor?.userId && groupId === id)
  const isMember = (call: Call, groupId: string) => membershipOf(call, groupId)?.approvalStatus === APPROVED

  // A waiting or rejected comment is visible to its author alone. The newest seeded topic has four
  // comments, one of them waiting: user '1' sees four, others see three.
  const commentsOn = ({ visitor }: Call, topicId: string) => comments.filter(comment =>
    comment.topicId === topicId && (comment.approvalStatus === APPROVED || comment.userId === visitor?.userId))
  const likesFor = ({ visitor }: Call, { likes }: Post) => ({ isLiked: likes.has(String(visitor?.userId)), likeCount: likes.size })

  // isJoined is true as soon as a record exists, even a waiting or rejected one; approvalStatus
  // tells these apart.
  const shownGroup = (call: Call, group: Group): CommunityGroup => ({
    id: group.id, groupName: group.groupName, coverImageUrl: group.coverImageUrl, memberCount: memberCountOf(world, group),
    topicCount: topics.filter(({ groupId }) => groupId === group.id).length,
    isJoined: Boolean(membershipOf(call, group.id)), approvalStatus: membershipOf(call, group.id)?.approvalStatus,
  })
  // commentCount uses the same filter as the comment list, so the number matches what this caller
  // can open.
  function shownTopic(call: Call, topic: Topic): GroupTopic {
    const { id, groupId, userId, createTime, content, mediaFile } = topic
    const { nickName, avatar } = profileOf(world, userId)
    return {
      id, communityGroupId: groupId, groupName: findGroup(groupId).groupName, userName: nickName, avatar, createTime, content,
      mediaFileUrl: fileUrlsOf(world, mediaFile), ...likesFor(call, topic), commentCount: commentsOn(call, id).length,
    }
  }
  const shownComment = (call: Call, comment: Comment): TopicComment => {
    const { id, topicId, userId, createTime, content } = comment
    return { id, topicId, ...profileOf(world, userId), createTime, content, ...likesFor(call, comment) }
  }
  /** The app expects a list of comments as `{ data: { rows } }`. */
  const inData = ({ fields }: FullAnswer) => fields

  // Seven digits in a row are taken for a phone number: 86660000 is stopped, while 5 幢 302 passes.
  // The verdict is returned as a normal answer, not thrown, so the app can show the message beside
  // the form.
  const judge = (text: string) => /微信|刷单|\d{7}/.test(text)
    ? { success: false, message: '内容含有广告或联系方式，请修改后再发布' }
    : { success: true, message: '' }

  get(`${base}/queryGroupPageList`, call =>
    pageOf(groups.filter(({ communityId }) => communityId === call.query.communityId).map(group => shownGroup(call, group)), call.query))
  get(`${base}/getGroupInfo/:id`, call => shownGroup(call, findGroup(call.params.id)))
  // Offers only groups in which the caller is approved, as posting elsewhere is refused.
  get(`${base}/queryJoinGroupList`, call => groups
    .filter(({ id, communityId }) => communityId === call.query.communityId && isMember(call, id))
    .map(({ id, groupName }): JoinedGroup => ({ communityGroupId: id, groupName })))

  // A waiting or approved record blocks a second application; a rejected one may be tried again.
  post(`${base}/joinCommunityGroup`, (call) => {
    const { id } = findGroup(call.body.communityGroupId)
    const existing = membershipOf(call, id)
    if (existing && existing.approvalStatus !== REJECTED) throw new Refusal(existing.approvalStatus === WAITING ? '申请正在审核中' : '您已加入该社群')
    // Object.assign changes and returns the existing record, or the new one. The timer thus holds
    // the same object that is in memberships, which decideMembership needs in order to accept it.
    const membership = Object.assign(existing ?? { userId: call.user.userId, groupId: id }, { approvalStatus: WAITING })
    if (!existing) memberships.push(membership)
    inMinutes(1, () => decideMembership(world, membership))
  })
  remove(`${base}/deleteGroupDel/:id`, (call) => {
    if (!isMember(call, call.params.id)) throw new Refusal('您还不是该社群的成员')
    // The check above has proved that the record exists, so indexOf cannot give -1, which would
    // make splice remove the last membership.
    memberships.splice(memberships.indexOf(membershipOf(call, call.params.id)!), 1)
  })

  // Lists topics, filtered by the group they belong to; groupName searches the group's name, not
  // the text of the topic. Each filter left out lets everything through, and myJoin counts only as
  // the text 'true'.
  get(`${base}/list`, (call) => {
    const { communityId, communityGroupId, myJoin, groupName = '' } = call.query
    return pageOf(topics.filter(({ groupId }) => {
      const group = findGroup(groupId)
      return (!communityId || group.communityId === communityId) && (!communityGroupId || groupId === communityGroupId)
        && (myJoin !== 'true' || isMember(call, groupId)) && group.groupName.includes(groupName.trim())
    }).map(topic => shownTopic(call, topic)), call.query)
  })
  get(`${base}/myTopicList`, call =>
    pageOf(topics.filter(({ userId }) => userId === call.user.userId).map(topic => shownTopic(call, topic)), call.query))
  get(`${base}/:id`, (call) => {
    // The detail page gets the author's picture as avatarUrl, while the lists send it as avatar.
    const { avatar, ...topic } = shownTopic(call, findTopic(call.params.id))
    return { ...topic, avatarUrl: avatar }
  })
  // Not being a member, or lacking text or a picture, is thrown as a refusal. Only the text check
  // answers with success false, and then nothing is stored.
  post(base, (call) => {
    const { communityGroupId, mediaFile, content = '' } = call.body as NewTopic
    const { userId } = call.user
    if (!isMember(call, communityGroupId)) throw new Refusal('请先加入社群')
    const files = fileIdsIn(world, mediaFile)
    if (!files.length || !content.trim()) throw new Refusal('请填写内容并上传图片')
    const verdict = judge(content)
    if (verdict.success) {
      // Goes to the front, as the lists rely on array order for newest first.
      topics.unshift({
        id: nextId(topics), groupId: communityGroupId, userId, createTime: inHours(0), content, mediaFile: files.join(','),
        likes: likesOf(),
      })
    }
    return verdict
  })

  get(`${base}/comment/list`, call =>
    inData(pageOf(commentsOn(call, call.query.topicId).map(comment => shownComment(call, comment)), call.query)))
  // The seeded comments are grouped by topic, so the caller's own have to be sorted by time across
  // topics. toSorted works on a copy. Waiting and rejected ones are included, with their status.
  get(`${base}/myCommentList`, (call) => {
    const ownComments = comments.filter(({ userId }) => userId === call.user.userId)
      .toSorted((a, b) => b.createTime.localeCompare(a.createTime))
    return inData(pageOf(ownComments.map((comment): OwnTopicComment => {
      const { userId, content } = findTopic(comment.topicId)
      const { nickName, avatar } = profileOf(world, userId)
      return {
        ...shownComment(call, comment), approvalStatus: comment.approvalStatus, topicAvatar: avatar, topicNickName: nickName,
        topicContent: content,
      }
    }), call.query))
  })
  // Membership is checked in the group of the topic, so a missing topic is refused first. Blank
  // text gets an answer with success false here, not a refusal as for a topic.
  post(`${base}/comment`, (call) => {
    const { topicId, content = '' } = call.body as { topicId: string, content?: string }
    const { userId } = call.user
    if (!isMember(call, findTopic(topicId).groupId)) throw new Refusal('请先加入社群')
    if (!content.trim()) return { success: false, message: '请填写评论内容' }
    const verdict = judge(content)
    if (verdict.success) {
      // The c prefix keeps new ids apart from seeded ones such as 14-0. The count works as a
      // number because these handlers add comments but do not remove them.
      const comment: Comment = {
        id: `c${comments.length + 1}`, topicId, userId, createTime: inHours(0), content, approvalStatus: WAITING, likes: likesOf(),
      }
      comments.unshift(comment)
      // The timer changes the stored comment itself, which from then on is visible to everyone. No
      // message is sent.
      inMinutes(1, () => (comment.approvalStatus = APPROVED))
    }
    return verdict
  })

  // Registers liking and its undoing for one kind of post. Liking names the post in the body and
  // undoing names it in the path. Both can be repeated without effect, and void keeps the set or
  // boolean they return out of the answer.
  const like = (path: string, field: string, findPost: (id: unknown) => Post) => {
    post(`${base}${path}`, ({ user, body }) => void findPost(body[field]).likes.add(user.userId))
    remove(`${base}${path}/:id`, ({ user, params }) => void findPost(params.id).likes.delete(user.userId))
  }
  like('/like', 'topicId', findTopic)
  like('/comment/like', 'commentId', id => findOrRefuse(comments, id, '评论已删除'))
}
