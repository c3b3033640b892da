/*
 * Serves first aid courses with registration, articles with generated PDF files, and defibrillator
 * locations sorted by distance. Courses and registrations are kept per world and change together:
 * registering takes a place and cancelling gives it back. A course's status is worked out for each
 * reader by seenBy, and the register call uses the same result to decide whether to accept.
 * Articles and locations are built once at setup and only read afterwards.
 */
import dayjs from 'dayjs'
import type { AedPoint, FirstAidKnowledge, FirstAidTraining, TrainingRegistration } from '../../../src/features/health/api/firstAid.ts'
import { addressOf, fromGrid, toGrid, toPosition, toSpot } from '../../city.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOfUserRecords, pageOf, Refusal, type Sandbox } from '../../http.ts'
import { distance } from '../../places.ts'
import { perWorld, type World } from '../../world.ts'

/** `left` is the number of free places, and `limit` the number of all places. */
type Course = [name: string, picture: string, inDays: number, left: number, limit: number, displayStatus?: string]
/**
 * A negative number of days puts a course in the past. A status given here is final, while the
 * others depend on the reader and the free places, so the course with 0 left shows as FULL.
 */
const courses: Course[] = [
  ['心肺复苏入门：黄金四分钟', 'heartbeat', 3, 12, 30],
  ['AED 实操体验课', 'heart', 6, 4, 20],
  ['宝宝噎住了怎么办', 'baby', 9, 8, 16],
  ['家庭急救箱整理课', 'toolbox', 12, 0, 20],
  ['长者跌倒后的第一步', 'hand-heart', 15, 20, 20, 'DRAFT'],
  ['夏季中暑与溺水急救', 'swimming-pool', -120, 0, 30, 'FINISHED'],
]

type StoredRegistration = TrainingRegistration & { userId: string, trainingId: string }

/**
 * The lists are built anew for each world because registering changes remainingCount in place. Ids
 * come from the position, starting at 1, and the format string fixes the start at 09:30 whatever
 * the current time.
 */
const recordsOf = perWorld(() => ({
  registrations: [] as StoredRegistration[],
  trainings: courses.map(([trainingName, picture, inDays, remainingCount, personLimit, displayStatus], index) => ({
    id: String(index + 1), trainingName, remainingCount, personLimit, displayStatus, trainingDuration: 2,
    trainingTime: dayjs().add(inDays, 'day').format('YYYY-MM-DD 09:30:00'),
    trainingLocation: '江畔云庭 邻里中心二楼', communityName: '江畔云庭',
    coverImageUrl: index === 2 ? '' : photoOf(picture),
    trainingIntro: '由社区卫生服务中心的急救导师带教，零基础也能学会。',
    trainingContent: '1. 判断意识与呼吸\n2. 正确拨打 120\n3. 分组在假人上练习，导师逐一纠正',
    trainingNotice: '请穿便于活动的衣服，提前十分钟到场签到。',
  })),
}))

/**
 * The position of a row gives both the article's id and the number in its PDF name, so moving a
 * row changes both.
 */
const knowledge: [title: string, category: string, contentType: string, picture: string, intro: string][] = [
  ['心肺复苏怎么做：一看二喊三按压', 'CPR', 'VIDEO', 'heartbeat', '按压位置在两乳头连线中点，深度 5 到 6 厘米，每分钟 100 到 120 次。'],
  ['AED 使用四步图解', 'AED', 'ARTICLE', 'lightning', '开机、贴片、离开、放电，跟着语音提示做就对了。'],
  ['海姆立克法：剪刀石头布', 'HEIMLICH', 'VIDEO', 'hand-fist', '肚脐上两横指，向内向上快速冲击，直到异物排出。'],
  ['一岁以下宝宝噎住的处理', 'HEIMLICH', 'ARTICLE', 'baby', '五次拍背，五次压胸，交替进行。'],
  ['打 120 时该说什么', 'CPR', 'ARTICLE', 'ambulance', '说清地点、人数和症状，等对方先挂电话。'],
]

/** The file contains no font, so the PDF viewer must have a Chinese font. */
function pdf(lines: string[]) {
  // Writes each character as four hex digits, as the UCS-2 encoding of the font expects: 'A'
  // becomes 0041. Only the first UTF-16 unit is taken, so texts must stay within the basic plane,
  // without emoji.
  const hex = (text: string) => [...text].map(letter => letter.charCodeAt(0).toString(16).padStart(4, '0')).join('')
  // Starts near the top left and moves down 36 points after each line. An empty line draws nothing
  // but still moves down, which makes a gap.
  const text = `BT /F1 20 Tf 60 760 Td 36 TL ${lines.map(line => `<${hex(line)}> Tj T*`).join(' ')} ET`
  // Objects are numbered by position, and references such as "4 0 R" are written by hand, so the
  // order must not change. The stream holds only ASCII, so its text length equals its length in
  // bytes.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [6 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> >>',
  ].map((body, index) => `${index + 1} 0 obj\n${body}\nendobj\n`)
  return `%PDF-1.4\n${objects.join('')}trailer\n<< /Root 1 0 R /Size 7 >>\n%%EOF\n`
}

/** `east` and `south` are the distances from the middle of the community, in metres. */
type Device = [community: string, name: string, where: string, east: number, south: number, photo?: boolean]
/**
 * The community id must exist in the world, because pointsOf looks it up without a fallback.
 * Negative offsets point west and north: -180 and 40 mean 180 metres west and 40 south.
 */
const devices: Device[] = [
  ['101', '江畔云庭 南门岗亭', '岗亭外墙，红色机柜，二十四小时可取', 60, 90, true],
  ['101', '江畔云庭 邻里中心', '一楼大厅服务台右侧', -180, 40],
  ['102', '金桂花园 物业服务中心', '进门左手边', 30, -60, true],
  ['103', '听澜体育馆', '游泳馆入口处', -500, 60],
  ['104', '翠湖新邨 社区卫生站', '候诊区墙上', 120, 80],
]

function pointsOf({ communities }: World): AedPoint[] {
  return devices.map(([communityId, pointName, locationDesc, east, south, hasPhoto], index) => {
    // Offsets in metres can't be added to degrees, so the community's middle is turned into grid
    // coordinates, moved there, and turned back into a position.
    const [u, v] = toGrid(toSpot(communities.find(({ id }) => id === communityId)!))
    const position = toPosition(fromGrid([u + east, v + south]))
    // A position without a known address leaves the three parts empty instead of failing.
    const { areaName = '', road = '', number = '' } = addressOf(position) ?? {}
    return {
      id: String(index + 1), pointName, locationDesc, address: areaName + road + number,
      sitePhotoUrl: hasPhoto ? photoOf('first-aid') : '',
      addressLatitude: position.latitude, addressLongitude: position.longitude,
    }
  })
}

export function firstAid({ world, get, post, delete: remove, site }: Sandbox) {
  // These are the stored arrays themselves, so the handlers below see each other's changes.
  const { trainings, registrations } = recordsOf(world)
  const points = pointsOf(world)

  function findRow<Row extends { id: string }>(rows: Row[], id: unknown) {
    const found = rows.find(row => row.id === String(id))
    if (!found) throw new Refusal('内容不存在或已下架')
    return found
  }

  // A fixed status comes first, then the reader's own registration, then the free places. Someone
  // registered for a course that has since filled up therefore still sees REGISTERED and not FULL.
  // The result is a copy, so one reader's status doesn't stick to the stored course.
  const seenBy = (userId = '') => (training: (typeof trainings)[number]): FirstAidTraining => ({
    ...training,
    displayStatus: training.displayStatus
      ?? registrations.find(row => row.userId === userId && row.trainingId === training.id)?.status
      ?? (training.remainingCount ? 'ENROLLING' : 'FULL'),
  })

  get('/app/firstAidTraining/list', ({ query, visitor }) =>
    pageOf(trainings.filter(({ trainingName }) => trainingName.includes(query.trainingName ?? '')).map(seenBy(visitor?.userId)), query))
  get('/app/firstAidTraining/myRegisters', call => pageOfUserRecords(
    registrations.filter(({ trainingId }) => !call.query.trainingId || trainingId === call.query.trainingId), call, 'status',
  ))
  get('/app/firstAidTraining/:id', ({ params, visitor }) => seenBy(visitor?.userId)(findRow(trainings, params.id)))

  post('/app/firstAidTraining/register', ({ user, body }) => {
    const training = findRow(trainings, body.trainingId)
    // One status answers both questions, whether the user is already registered and whether the
    // course is open. Since ENROLLING needs a free place, the count can't drop below 0.
    const { displayStatus } = seenBy(user.userId)(training)
    if (displayStatus === 'REGISTERED') throw new Refusal('您已报名该培训')
    if (displayStatus !== 'ENROLLING') throw new Refusal('该培训已不能报名')
    training.remainingCount--
    const { trainingName, trainingTime, trainingLocation } = training
    // The list length is added to the time so that two registrations made in a row within one
    // millisecond get different ids.
    registrations.unshift({
      id: String(registrations.length + Date.now()), userId: user.userId, trainingId: training.id, trainingName, trainingTime,
      trainingLocation,
      registerTime: dayjs().format('YYYY-MM-DD HH:mm:ss'), status: 'REGISTERED',
    })
  })
  remove('/app/firstAidTraining/cancelRegister/:id', ({ params, user }) => {
    // Searching only the caller's registrations makes another user's id look like a missing one.
    // The filtered list holds the same objects as the stored one, so indexOf finds the right
    // entry.
    const registration = findRow(registrations.filter(({ userId }) => userId === user.userId), params.id)
    // The registration is removed and not just marked, so the course opens to this user again.
    registrations.splice(registrations.indexOf(registration), 1)
    findRow(trainings, registration.trainingId).remainingCount++
  })

  // Dates go back one day per row, so the rows already stand newest first. A video article gets a
  // video address, and the others get a PDF address with their own number.
  const items = knowledge.map(([title, category, contentType, picture, contentIntro], index): FirstAidKnowledge => ({
    id: String(index + 1), title, category, contentType, contentIntro, publishTime: `2026-11-${20 - index} 10:00:00`,
    coverImageUrl: index === 4 ? '' : photoOf(picture),
    ...(contentType === 'VIDEO' ? { videoFileUrl: '/cdn/video/safety.mp4' } : { contentFileUrl: `/cdn/papers/first-aid-${index + 1}.pdf` }),
  }))
  get('/app/firstAidKnowledge/list', ({ query }) =>
    pageOf(items.filter(({ category }) => !query.category || category === query.category), query))
  get('/app/firstAidKnowledge/:id', ({ params }) => findRow(items, params.id))
  site('/cdn/papers/', (_, response, url) => {
    // The number in the file name counts from 1: first-aid-2.pdf gives index 1, the second row. A
    // name without a number gives NaN, finds no row, and falls back to the title for a missing
    // document.
    const [title, , , , intro] = knowledge[Number(/(\d+)\.pdf$/.exec(url.pathname)?.[1]) - 1] ?? ['没有这份文档', '', '', '', '']
    // The lookbehind splits after a comma or full stop and keeps the mark on its line, so an intro
    // of three clauses gives three lines. The empty string leaves a gap below the title.
    response.writeHead(200, { 'Content-Type': 'application/pdf' }).end(pdf([title, '', ...intro.split(/(?<=[，。])/)]))
  })

  get('/app/aedPoint/list', ({ query }) => {
    const here = { latitude: Number(query.latitude), longitude: Number(query.longitude) }
    const metres = (point: AedPoint) => distance(here, {
      latitude: Number(point.addressLatitude), longitude: Number(point.addressLongitude),
    })
    // The distance goes into copies, because it depends on the caller's position and the points
    // are shared between requests.
    return points.map(point => ({ ...point, distance: metres(point) })).toSorted((a, b) => a.distance - b.distance)
  })
  get('/app/aedPoint/:id', ({ params }) => findRow(points, params.id))
}
