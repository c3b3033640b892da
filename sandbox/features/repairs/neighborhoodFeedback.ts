/*
 * Handles feedback that residents send to their neighbourhood and that staff close with a reply.
 * One save route covers both steps: a body without an id goes to add, which stores the record and
 * messages the staff, and a body with an id goes to finish, which marks it done and messages its
 * author. Reads go through shown, which adds the picture URLs to a copy so that they are never
 * stored.
 */
import type { NeighborhoodFeedback } from '../../../src/features/repairs/api/neighborhoodFeedback.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type User } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus, isStaff } from '../../ground/mine.ts'
import { fileUrlsOf } from '../../ground/oss.ts'

type Stored = NeighborhoodFeedback & { id: string, userId: string, repairProgress: string }

/**
 * Doubles as the dictionary sent to clients and as the check for feedbackType in add.
 */
const types: Record<string, string> = { 1: '环境卫生', 2: '道路设施', 3: '噪音扰民', 4: '文体活动', 5: '其他建议' }

export const neighborhoodFeedbackOf = perWorld((world): Stored[] => {
  const pictures = (...names: string[]) => addPhotos(world, ...names)
  const common = { userId: '1', neighborhoodId: '101', communityName: '江畔云庭', phone: '13800000001' }
  return [
    {
      ...common, id: '2', feedbackType: '2', repairProgress: '0', createTime: inHours(-6), description: '滨文路口的人行道缺了两块砖，下雨积水，推婴儿车过不去。',
      mediaFile: pictures('wall', 'baby'),
    },
    {
      ...common, id: '1', feedbackType: '4', repairProgress: '3', createTime: inHours(-200), description: '江边步道能不能加几张长椅？老人走累了没地方坐。',
      mediaFile: pictures('tree'), repairFeedback: '已在步道北段增设 6 张长椅，欢迎来坐坐。',
    },
  ]
})

const detailOf = ({ id }: Stored, userType: 'user' | 'worker') =>
  `/pagesneighborhood/feedBackDetail/feedBackDetail?userType=${userType}&id=${id}`

export function neighborhoodFeedback({ world, get, post }: Sandbox) {
  const records = neighborhoodFeedbackOf(world)
  Object.assign(dictionariesOf(world), { neighborhood_feedback_type: types })
  addResidentMenus(world, '邻里生活', [['意见反馈', 'chat-circle-dots', '/pagesneighborhood/feedBackRequest/feedBackRequest']])

  const shown = (record: Stored) => ({ ...record, mediaFileUrl: fileUrlsOf(world, record.mediaFile) })

  // A missing record and one of another resident get the same refusal, so the answer does not
  // reveal which ids exist.
  function findFeedback(id: unknown, user: User) {
    const record = records.find(record => record.id === String(id))
    if (!record || !(record.userId === user.userId || isStaff(user))) throw new Refusal('记录不存在')
    return record
  }

  function add({ user, body }: Call) {
    const { neighborhoodId, feedbackType, description, mediaFile, phone } = body as NeighborhoodFeedback
    const place = world.communities.find(({ id }) => id === String(neighborhoodId))
    if (!place || !types[feedbackType] || !description?.trim() || !mediaFile) throw new Refusal('请填写完整信息')
    if (!isMobilePhone(phone)) throw new Refusal('请输入正确的联系方式')
    // The id counts on records never being removed: with the two seeded ones the next id is 3. The
    // community name is taken from the world, not from the body.
    const record: Stored = {
      id: String(records.length + 1), userId: user.userId, neighborhoodId, communityName: place.communityName, feedbackType, description,
      mediaFile,
      phone, repairProgress: '0', createTime: inHours(0),
    }
    records.unshift(record)
    // Each staff member gets a message whose link opens the worker view of the record.
    for (const { userId } of world.users.filter(isStaff)) {
      sendMessage(world, userId, { title: '新的意见反馈', content: `${place.communityName}：${description}`, path: detailOf(record, 'worker') })
    }
  }

  function finish({ user, body }: Call) {
    const record = findFeedback(body.id, user)
    // The lookup above also succeeds for the author, so the right to close a record needs its own
    // check.
    if (!isStaff(user)) throw new Refusal('您没有处理权限')
    if (record.repairProgress === '2') throw new Refusal('该反馈已处理')
    // A reply that is already stored is kept; otherwise a stock sentence fills in. Any reply text
    // in the body is not read.
    Object.assign(record, { repairProgress: '2', repairFeedback: record.repairFeedback ?? '已现场处理完毕，感谢您的建议。' })
    sendMessage(world, record.userId, { title: '意见反馈已处理', content: record.description, path: detailOf(record, 'user') })
  }

  post('/app/neighborhoodFeedback/save', call => call.body.id ? finish(call) : add(call))
  get('/app/neighborhoodFeedback/myList', call => pageOfUserRecords(records.map(shown), call, 'repairProgress'))
  get('/app/neighborhoodFeedback/:id', ({ user, params }) => shown(findFeedback(params.id, user)))
}
