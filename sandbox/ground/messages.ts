/*
 * Keeps each world's user messages, fills them with a history at the start, and answers the calls
 * that count, list and read them. Other features send through `sendMessage`, which stores the
 * message and, if it is new, also notifies the user. All messages of a world share one array with
 * the newest first, and each call filters it by user. A small site shows the notices that some of
 * the messages link to.
 */
import dayjs from 'dayjs'
import type { UserMessage } from '../../src/api/message.ts'
import { pageOf, type Sandbox } from '../http.ts'
import { headerCard, sendPage } from '../sites/webPage.ts'
import { perWorld, type World } from '../world.ts'
import { notify } from './phones.ts'
import { findOrRefuse } from './records.ts'

export const messagesOf = perWorld((): (UserMessage & { userId: string })[] => [])

/**
 * Give `time` only for messages from the past: they are stored without a notification. Without it,
 * the message is dated now and the user is notified.
 */
export function sendMessage(world: World, userId: string, message: Partial<UserMessage>, time?: dayjs.Dayjs) {
  const messages = messagesOf(world)
  // Counts the messages of all users in the world, so ids are unique as long as nothing is removed
  // from the array.
  const id = String(messages.length + 1)
  // `unshift` keeps the newest message first, which the list relies on. `message` is spread last
  // so that it can override the defaults, as the history does with `readStatus`.
  messages.unshift({ id, userId, readStatus: '0', createTime: dayjs(time).format('YYYY-MM-DD HH:mm:ss'), ...message })
  if (!time) notify(world, userId, message.title ?? '新消息', message.content ?? '', message.path)
}

const welcome = { title: '欢迎加入 Welmo', content: '缴费、报修、访客、邻里活动，都在这里。', path: '/pages/home/service' }

/**
 * Must run from oldest to newest, because each message is put in front of the earlier ones. A
 * fraction works too: 0.2 hours is 12 minutes ago. The date in the last text is fixed when the
 * module loads, while the sending times are worked out when a world is set up.
 */
const earlierMessages: [hoursAgo: number, message: Partial<UserMessage>][] = [
  [9000, welcome],
  [1500, { title: '保洁服务已完成', content: '感谢您的信任，欢迎在订单里评价孙阿姨的服务。', path: '/pages/car/order?types=0' }],
  [700, { title: '电梯维保完成', content: '3 幢 1 单元电梯已恢复运行，感谢您的理解。', path: 'sandbox:/notices/lift' }],
  [300, { title: '优惠券已到账', content: '清凉一夏券已放入您的优惠券，满 80 元减 15 元。', path: '/pagesSub/mime/coupon/coupon' }],
  [170, { title: '房屋认证已通过', content: '您已成为江畔云庭 3幢1单元1202室的业主，可以使用门禁、访客和缴费服务。', path: '/pagesSub/house/house' }],
  [100, { content: '您的账号在新设备上登录。如非本人操作，请尽快修改密码。' }],
  [75, {
    title: '宋韵特展开放预约', content: '滨江博物馆 12 月 20 日起开展，社区居民可免费预约。',
    path: 'partner:/partner/culture/pages/auth/sso-login', appId: 'culture',
  }],
  [50, { title: '冬至包饺子，邀您参加', content: '周日下午两点在邻里中心一楼，面粉和馅料已备好，带上家人就行。', path: 'sandbox:/notices/dumplings' }],
  [20, { title: '停水通知', content: '二次供水水箱清洗，本周六 09:00 至 12:00 小区 1 至 6 幢停水，请提前储水。', path: 'sandbox:/notices/water' }],
  [3, { title: '物业费账单已出', content: '江畔云庭 3幢1单元1202室，本期应缴 266.40 元，请于月底前缴费。', path: '/pagesSub/pfp/index' }],
  [0.2, { title: '服务订单已接单', content: `孙阿姨将于${dayjs().add(2, 'day').format('M月D日')} 08:00 上门陪诊，请保持电话畅通。`, path: 'pages/car/order?tab=1' }],
]
/**
 * Messages of the history younger than this many hours start as unread: the one from 100 hours ago
 * is unread, the one from 170 hours ago is read.
 */
const unreadHours = 110

/**
 * The keys are the last parts of the `sandbox:/notices/…` paths in the messages above, so renaming
 * one means changing both.
 */
const notices: Record<string, [title: string, place: string, text: string, note: string]> = {
  dumplings: ['冬至包饺子', '周日 14:00 · 邻里中心一楼', '面粉、馅料和热汤都已备好，带上家人和围裙就行。', '名额 40 位，先到先得；孩子请由家长陪同。'],
  water: ['停水通知', '周六 09:00 至 12:00 · 1 至 6 幢', '二次供水水箱清洗消毒，期间停水。恢复供水后请先放水几分钟，待水清后再用。', '如需帮助，请联系物业服务中心 0571-86660110。'],
  lift: ['电梯维保完成', '3 幢 1 单元', '更换了曳引钢丝绳和门机皮带，经检验合格，已恢复运行。', '下次维保在两周后，届时提前一天通知。'],
}

export function messages({ world, get, post, site }: Sandbox) {
  earlierMessages.forEach(([hoursAgo, message]) => sendMessage(
    world, '1', { ...message, readStatus: hoursAgo < unreadHours ? '0' : '1' }, dayjs().subtract(hoursAgo, 'hour'),
  ))
  // The first user is skipped, as the history for user 1 already contains the welcome. These
  // messages have no `time`, so they count as new and trigger a notification.
  world.users.slice(1).forEach(({ userId }) => sendMessage(world, userId, welcome))

  // The filtered array is new, but it holds the stored messages themselves. That is why setting
  // `readStatus` on them below changes what later calls see.
  const ofUser = (userId: string) => messagesOf(world).filter(message => message.userId === userId)
  const unread = (userId: string) => ofUser(userId).filter(({ readStatus }) => readStatus === '0')

  get('/app/userMessage/unreadCount', ({ user }) => ({ unreadCount: unread(user.userId).length }))
  get('/app/userMessage/list', ({ user, query }) =>
    pageOf(ofUser(user.userId).filter(({ readStatus }) => !query.readStatus || readStatus === query.readStatus), query))
  post('/app/userMessage/read/:id', ({ user, params }) => {
    // Searches only the user's own messages, so the id of another user's message isn't found.
    findOrRefuse(ofUser(user.userId), params.id, '消息不存在').readStatus = '1'
  })
  post('/app/userMessage/readAll', ({ user }) => unread(user.userId).forEach(message => (message.readStatus = '1')))

  site('/notices/', (_request, response, { pathname }) => {
    // For `/notices/lift` the split gives an empty part, `notices` and `lift`, so index 2 is the
    // key. An unknown key shows a page saying that the notice was withdrawn.
    const [title, place, text, note] = notices[pathname.split('/')[2]] ?? ['通知已撤下', '江畔云庭物业服务中心', '请留意新的通知。', '']
    sendPage(response, title, `${headerCard(title, place)}<section class="card">${text}<br><small>${note}</small></section>`)
  })
}
