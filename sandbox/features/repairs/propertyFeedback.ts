/*
 * Runs the repairs and complaints that residents send to the property office, kept in one list and
 * told apart by showType. A new request is checked by readRequest, stored with progress 0 and
 * announced to the staff. Staff then move it to 1 or 2 through handle, which messages the
 * resident, who may cancel while it is open and rate it once it is done. The dictionaries
 * registered at the start also validate the types and methods in later requests.
 */
import dayjs from 'dayjs'
import type { PropertyFeedback, PropertyWorker } from '../../../src/features/repairs/api/propertyFeedback.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { encryptField } from '../../ciphers.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { homeIn } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus, addStaffMenus, isStaff } from '../../ground/mine.ts'
import { fileUrlsOf } from '../../ground/oss.ts'
import { findOwn } from '../../ground/records.ts'

type Feedback = PropertyFeedback & { id: string, userId: string, repairProgress: string }

/** The keys are values of `showType`. */
const typeDictionaries: Record<string, string> = { 1: 'repair_type', 2: 'feedback_type' }
const names: Record<string, string> = { 1: '报修', 2: '投诉' }
const paths: Record<string, string> = { 1: 'repairRequest', 2: 'feedBack' }
const detailOf = ({ id, showType }: Feedback, userType: 'user' | 'worker') =>
  `/pagespropertyServices/${paths[showType]}/detail?userType=${userType}&id=${id}`

/**
 * Waiting and in progress count as open. The other two states, 2 for done and 3 for cancelled, are
 * final, which lets the refusals below tell them apart with a single test.
 */
const isOpen = ({ repairProgress }: Feedback) => ['0', '1'].includes(repairProgress)

const craftsmen: PropertyWorker[] = [
  { userId: 'w1', name: '周师傅（水电）' }, { userId: 'w2', name: '吴师傅（木工）' }, { userId: 'w3', name: '郑师傅（弱电）' },
]

export const feedbackOf = perWorld((world) => {
  const pictures = (...names: string[]) => addPhotos(world, ...names)
  const inDays = (days: number) => dayjs().add(days, 'day')
  const home = { communityId: '101', communityName: '江畔云庭' }
  // Subtracting 8 minus the id in hours keeps records of the same day in order: number 7 is one
  // hour old and number 6 two hours. Fields in more replace the defaults.
  const record = (id: string, userId: string, daysAgo: number, more: Partial<Feedback>): Feedback => ({
    id, userId, ...home, showType: '1', repairType: '1', repairProgress: '0',
    createTime: inDays(-daysAgo).subtract(8 - Number(id), 'hour').format('YYYY-MM-DD HH:mm:ss'), ...more,
  })
  const ownHome = { address: '3幢1单元1202室' }
  // Month and day have no leading zeros, a form that the pattern in readRequest accepts.
  const visit = (days: number, slot: string) => `${inDays(days).format('YYYY-M-D')} ${slot}`
  const complaint = { showType: '2', phone: '13800000001' }
  return [
    record('7', '2', 0, {
      address: '5幢803室', repairType: '2', description: '阳台推拉门关不严，一刮风就响，麻烦看看是不是滑轮坏了。',
      mediaFile: pictures('grid-four', 'door-open'), appointmentTime: visit(1, '18:00 - 18:30'),
    }),
    record('6', '1', 0, {
      ...ownHome, description: '厨房水槽下面漏水，接了个盆，半天就满。', mediaFile: pictures('pipe', 'wrench'), appointmentTime: visit(1, '09:00 - 09:30'),
    }),
    record('5', '1', 2, {
      ...complaint, repairType: '2', repairProgress: '1', description: '地下车库 B 区的灯坏了三盏，晚上倒车看不清。',
      mediaFile: pictures('lightbulb', 'car-profile'),
      repairFeedback: '已联系维保单位，配件到货后马上更换。',
    }),
    record('4', '1', 3, {
      ...ownHome, repairType: '3', repairProgress: '1', description: '门口可视对讲没有声音，只看得到画面。', appointmentTime: visit(0, '14:00 - 14:30'),
      repairMethod: '2', isAssign: '1', assignUserId: 'w3', assignUserName: craftsmen[2].name, repairFeedback: '需要更换听筒，已申请配件。',
    }),
    record('3', '1', 6, {
      ...complaint, repairType: '1', repairProgress: '2', description: '楼上装修，中午十二点半还在用电钻，孩子睡不了午觉。', mediaFile: pictures('wrench'),
      isComplete: '1', repairFeedback: '已与 1302 室业主沟通，午休时段（12:00 至 14:30）停止施工，感谢您的监督。',
    }),
    record('2', '1', 12, {
      ...ownHome, repairType: '1', repairProgress: '2', description: '卫生间顶灯不亮。', mediaFile: pictures('lightbulb'),
      appointmentTime: visit(-11, '10:00 - 10:30'),
      repairMethod: '2', isAssign: '1', assignUserId: 'w1', assignUserName: craftsmen[0].name, isComplete: '1',
      repairFeedback: '已更换 LED 灯板，测试正常。', repairFeedbackFile: pictures('lightbulb'),
    }),
    record('1', '1', 20, {
      ...ownHome, repairType: '4', repairProgress: '3', description: '门锁有点紧，后来自己上了点油好了。', appointmentTime: visit(-19, '19:00 - 19:30'),
    }),
  ]
})

export function propertyFeedback({ world, get, post, put }: Sandbox) {
  const records = feedbackOf(world)
  const dictionaries = dictionariesOf(world)
  Object.assign(dictionaries, {
    repair_type: { 1: '水电维修', 2: '门窗五金', 3: '弱电对讲', 4: '门锁钥匙', 5: '公共设施' },
    feedback_type: { 1: '噪音扰民', 2: '设施设备', 3: '环境卫生', 4: '服务态度', 5: '停车秩序' },
    repair_progress: { 0: '待处理', 1: '处理中', 2: '已完成', 3: '已撤单' },
    repair_method: { 1: '电话指导', 2: '上门维修', 3: '转交专业单位' },
  })
  addResidentMenus(world, '我的社区', [['物业投诉', 'chat-centered-text', '/pagespropertyServices/feedBack/feedBackRequest']])
  addStaffMenus(world, 'property', [['投诉反馈', 'chat-centered-text', '/pagespropertyServices/feedBack/feedBackRecordProperty']])

  const base = '/app/userCommunityFeedback'
  // Works on a copy, so the derived status and picture URLs never get into the stored record.
  const shown = (record: Feedback): Feedback =>
    ({ ...record, approvalStatus: record.repairProgress, mediaFileUrl: fileUrlsOf(world, record.mediaFile) })

  // The caller decides who may read. A record that exists but is not readable gets the same
  // refusal as a missing one.
  function findFeedback(id: unknown, mayRead: (record: Feedback) => boolean) {
    const record = records.find(record => record.id === String(id))
    if (!record || !mayRead(record)) throw new Refusal('记录不存在')
    return record
  }

  // Returns only the fields that belong to the kind of request: address, appointment and voice
  // file for a repair, phone for a complaint. It sets no id, owner or progress, so merging the
  // result into an existing record keeps them.
  function readRequest({ user, body }: Call) {
    const { showType, communityId, repairType, appointmentTime = '', phone = '', description = '', mediaFile = '', voiceFile = '' } = body
    const { communityName } = homeIn(world, user, communityId)
    // The known showType is tested first, because the second lookup would fail on an undefined
    // dictionary. Type 2 with showType 1 means doors and fittings, with showType 2 facilities.
    if (!(typeDictionaries[showType] && dictionaries[typeDictionaries[showType]][repairType])) {
      throw new Refusal(`请选择${names[showType] ?? ''}类型`)
    }
    const common = { showType, communityId: String(communityId), repairType: String(repairType), description, mediaFile }
    if (showType === '1') {
      if (description.length > 500) throw new Refusal('描述不能超过500字')
      if (!/^\d{4}-\d{1,2}-\d{1,2} \d\d:\d\d - \d\d:\d\d$/.test(appointmentTime)) throw new Refusal('请选择期望上门时间')
      return { ...common, communityName, address: String(body.address ?? ''), appointmentTime, voiceFile }
    }
    if (!isMobilePhone(phone)) throw new Refusal('请输入正确的联系方式')
    if (!description || !mediaFile) throw new Refusal('请填写投诉描述并上传图片')
    return { ...common, communityName, phone }
  }

  function tellStaff(record: Feedback, event: string) {
    // A repair may come without a description, so the name of its type stands in for it.
    const subject = record.description || dictionaries[typeDictionaries[record.showType]][record.repairType]
    const content = `${record.communityName}${record.address ?? ''}：${subject}`
    for (const { userId } of world.users.filter(isStaff)) {
      sendMessage(world, userId, { title: `${names[record.showType]}${event}`, content, path: detailOf(record, 'worker') })
    }
  }

  // The showType comparison is strict, so a query without it matches no record, while a missing
  // repairProgress matches every state. Phone numbers are blanked in lists; the detail route
  // returns them encrypted.
  const listOf = (query: Record<string, string>, isIncluded: (record: Feedback) => boolean) => pageOf(records
    .filter(record => isIncluded(record) && record.showType === query.showType)
    .filter(({ repairProgress }) => !query.repairProgress || repairProgress === query.repairProgress)
    .map(record => ({ ...shown(record), phone: undefined })), query)

  get(`${base}/myList`, ({ user, query }) => {
    if (query.showType === '2' && !query.repairProgress) throw new Refusal('请选择投诉进度')
    return listOf(query, ({ userId }) => userId === user.userId)
  })
  get(`${base}/checkList`, ({ user, query }) => {
    if (!isStaff(user)) throw new Refusal('您没有处理权限')
    return listOf(query, () => true)
  })
  get(`${base}/communityWorkerList`, ({ user }) => {
    if (!isStaff(user)) throw new Refusal('您没有处理权限')
    // Offers the staff accounts of this world together with the fixed craftsmen, who need no user
    // account.
    return [...world.users.filter(isStaff).map(({ userId, nickName }) => ({ userId, name: nickName })), ...craftsmen]
  })

  get(`${base}/cancel`, (call) => {
    const record = findOwn(records, call, call.query.id)
    if (!isOpen(record)) throw new Refusal(record.repairProgress === '2' ? '已处理完成，无法撤单' : '已撤单')
    record.repairProgress = '3'
    tellStaff(record, '已撤单')
  })

  get(`${base}/:id`, ({ user, params }) => {
    const record = shown(findFeedback(params.id, ({ userId }) => userId === user.userId || isStaff(user)))
    return { ...record, phone: record.phone && encryptField(record.phone) }
  })

  post(base, (call) => {
    // The id is the list length plus one, which stays unique because requests are cancelled by
    // status and not removed here.
    const record: Feedback = {
      ...readRequest(call), id: String(records.length + 1), userId: call.user.userId, repairProgress: '0',
      createTime: dayjs().format('YYYY-MM-DD HH:mm:ss'),
    }
    records.unshift(record)
    tellStaff(record, '待处理')
  })

  // May run several times on one record until isComplete is 1: any other value leaves the progress
  // at 1, which is still open.
  function handle(record: Feedback, { body }: Call) {
    if (!isOpen(record)) throw new Refusal(record.repairProgress === '3' ? '住户已撤单' : '已处理完成，请勿重复提交')
    const isRepair = record.showType === '1'
    if (isRepair && !dictionaries.repair_method[body.repairMethod]) throw new Refusal('请选择维修方式')
    if (!isRepair && !body.repairFeedback) throw new Refusal('请填写投诉反馈')
    const { appointmentTime, repairMethod, isAssign, assignUserId, assignUserName, isComplete, repairFeedback, repairFeedbackFile } = body
    // Overwrites all of these fields, so one that the body omits becomes undefined. The client has
    // to send back the values it wants to keep.
    Object.assign(record, {
      appointmentTime, repairMethod, isAssign, assignUserId, assignUserName, isComplete, repairFeedback, repairFeedbackFile,
      repairProgress: isComplete === '1' ? '2' : '1',
    })
    const state = isComplete === '1' ? '已完成' : '正在处理'
    // The visit is announced only while work is still to be done. If there is neither an
    // assignment nor a reply, the message falls back to a sentence saying the request was
    // accepted.
    const assignment = isAssign === '1' && isComplete !== '1' ? `已安排${assignUserName}上门。` : ''
    sendMessage(world, record.userId, {
      title: `${names[record.showType]}${state}`, content: `${assignment}${repairFeedback ?? ''}` || '物业已受理，请留意电话。',
      path: detailOf(record, 'user'),
    })
  }

  put(base, (call) => {
    const { user, body } = call
    const record = findFeedback(body.id, ({ userId }) => userId === user.userId || isStaff(user))
    // Staff can be residents too. On a record of someone else they always act as handlers; on
    // their own they do so only if the body has a repair method or a reply, and otherwise edit it
    // like any resident.
    if (isStaff(user) && (record.userId !== user.userId || body.repairMethod || body.repairFeedback)) return handle(record, call)
    // Once staff have set the progress to 1, the request can no longer be edited, though it can
    // still be cancelled.
    if (record.repairProgress !== '0') throw new Refusal('物业已开始处理，无法修改')
    Object.assign(record, readRequest(call))
  })

  post(`${base}/evaluate`, (call) => {
    const record = findOwn(records, call, call.body.id)
    const { evaluateStar } = call.body
    if (record.repairProgress !== '2') throw new Refusal('处理完成后才能评价')
    // Every accepted rating is at least 1 and therefore truthy, so this test is enough to allow
    // only one.
    if (record.evaluateStar) throw new Refusal('您已评价过')
    // The comparison is strict, so the number 5 passes and the string 5 is refused.
    if (![1, 2, 3, 4, 5].includes(evaluateStar)) throw new Refusal('请选择星级')
    record.evaluateStar = evaluateStar
  })
}
