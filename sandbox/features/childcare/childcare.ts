/*
 * Serves childcare institutions, visits to them, enrolments and enrolment payments. Institutions,
 * teachers, certificates and photos are constants, while classes, visits and enrolments are looked
 * up per world. An enrolment is created first and gets a payment order only when pay/create is
 * called; callbacks given to startPayment then record the result on both. Visits and enrolments
 * are found through findOwnWhere, which limits a caller to their own rows.
 */
import dayjs from 'dayjs'
import type {
  ChildcareAppointment, ChildcareClass, ChildcareEnrollment, ChildcareEnrollmentForm, ChildcareInstitution, ChildcarePackage,
  ChildcareVisit,
} from '../../../src/features/childcare/api/childcare.ts'
import { photoOf } from '../../ground/pictures.ts'
import { Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { cancelPayment, startPayment } from '../../ground/payments.ts'
import { countFrom } from '../../ground/records.ts'

type Institution = ChildcareInstitution & { id: string, communityId: string }
/**
 * apptPeriod must be a key of periods, because the handlers that read a visit look it up without a
 * check.
 */
type StoredVisit = ChildcareAppointment & { apptNo: string, userId: string, apptPeriod: string }
/**
 * Payment status is kept in two places. The enrolment's own payStatus becomes paid only in onPaid,
 * while the order's follows the latest attempt and can also be failed.
 */
type StoredEnrollment = ChildcareEnrollment & {
  userId: string
  /** The `orderCode` isn't the same as the `enrollNo`. */
  order?: { orderCode: string, payStatus: string }
}

/** The values of `status`, and of `payStatus`. */
const [pending, completed, cancelled] = ['01', '03', '04']
const [unpaid, failed, paid] = ['1', '2', '3']

/**
 * highlights and swiperConfig are JSON text, not arrays, so a reader has to parse them. The second
 * institution leaves them out, as it does the logo.
 */
const institutions: Institution[] = [
  {
    id: '1', communityId: '101', institutionName: '小禾苗托育园', subTitle: '江畔云庭社区普惠托育点', slogan: '离家三分钟，孩子有人疼',
    logoImageUrl: photoOf('plant', '240x240'), brandTags: '普惠托育,医育结合,透明厨房',
    highlights: JSON.stringify(['老师全部持证上岗', '营养师每周配餐', '家长随时看监控', '社区医生每周巡诊'].map(text => ({ icon: '✓', text }))),
    swiperConfig: JSON.stringify([{ text: '秋季班开放报名', sub: '先参观，再决定' }, { text: '每周五亲子开放日', sub: '和宝宝一起画一画' }]),
    address: '江畔云庭6幢一层', phone: '0571-86660160', openHours: '周一至周五 7:30-18:00', ageRangeMin: 6, ageRangeMax: 36,
    capacityTotal: 60, capacityCurrent: 47,
    intro: '小禾苗由社区和市妇幼保健院一起办。园里有三个活动室、一间午睡房和一个朝南的小院子，孩子每天至少在户外玩两小时。',
  },
  {
    id: '2', communityId: '102', institutionName: '桂香宝贝屋', subTitle: '金桂花园托育点', slogan: '慢慢长大，不着急', brandTags: '小班照护',
    address: '金桂花园2幢底商', phone: '', openHours: '周一至周六 8:00-17:30', ageRangeMin: 12, ageRangeMax: 36, capacityTotal: 20, capacityCurrent: 12,
  },
]

/**
 * Packages are stored inside their class, but the handlers separate them before sending class
 * details.
 */
type Class = ChildcareClass & { institutionId: string, packages: ChildcarePackage[] }
/**
 * A price may be a number or text, which is why the handlers convert it with Number before testing
 * or charging it.
 */
const childcarePackage = (
  id: string, packageName: string, price: number | string, priceUnit: string, description: string,
): ChildcarePackage =>
  ({ id, packageName, price, priceUnit, description })

/**
 * A function, so each call builds new class objects instead of sharing one set. The samples cover
 * the special cases: class 13 has no vacancy, so enrolling in it is refused, and package 123 costs
 * 0, so it takes the free path.
 */
const createClasses = (): Class[] => [
  {
    id: '11', institutionId: '1', className: '芽芽班', ageMin: 6, ageMax: 12, teacherRatio: '1:3', featureTags: '抚触,辅食添加', vacancy: 2,
    features: JSON.stringify(['每天两次抚触和被动操', '按月龄添加辅食，过敏单独记录', '午睡时每十五分钟巡看一次']),
    packages: [
      childcarePackage('111', '全日托月卡', 3280, '月', '周一至周五 7:30-18:00，含三餐两点'),
      childcarePackage('112', '半日托月卡', 1980, '月', '上午或下午，含一餐一点'),
    ],
  },
  {
    id: '12', institutionId: '1', className: '苗苗班', ageMin: 12, ageMax: 24, teacherRatio: '1:5', featureTags: '感统游戏,语言启蒙', vacancy: 6,
    features: JSON.stringify(['在软垫上爬、钻、滚，练平衡', '每天一本绘本、一首儿歌']),
    packages: [
      childcarePackage('121', '全日托月卡', 2680, '月', '周一至周五 7:30-18:00，含三餐两点'),
      childcarePackage('122', '临时托十次卡', 888.5, '十次', '提前一天预约，每次四小时'),
      childcarePackage('123', '免费体验日', 0, '次', '家长陪同，半天'),
    ],
  },
  {
    id: '13', institutionId: '1', className: '禾禾班', ageMin: 24, ageMax: 36, teacherRatio: '1:7', featureTags: '自己吃饭,入园准备', vacancy: 0,
    features: JSON.stringify(['自己吃饭、穿鞋、收玩具']),
    packages: [childcarePackage('131', '全日托月卡', 2380, '月', '周一至周五 7:30-18:00，含三餐两点')],
  },
  {
    id: '21', institutionId: '2', className: '桂花班', ageMin: 12, ageMax: 36, teacherRatio: '1:4', featureTags: '混龄', vacancy: 8,
    features: '',
    packages: [childcarePackage('211', '全日托月卡', 2580, '月', '含午餐和两次点心')],
  },
]

/**
 * The order matters: the institution answer takes the first two rows as principals and the rest as
 * class teachers. String() is needed because a row mixes text and numbers, so TypeScript gives
 * every element the wider type.
 */
const teachers = [
  ['叶知秋', '园长', '01', 'woman-bun', '早期教育,家园沟通', '高级育婴师', 16, '带过六百多个孩子，记得住每一个的小名。'],
  ['许安', '保健医生', '01', 'woman', '儿童保健,急救', '执业医师', 11, ''],
  ['唐小满', '芽芽班主班老师', '02', 'woman', '抚触,辅食', '育婴师（三级）', 6, '说话轻，抱得稳。'],
  ['沈一鸣', '苗苗班主班老师', '02', 'man', '感统游戏,音乐', '保育师、幼儿教师资格证', 4, '一把尤克里里哄睡一屋子。'],
  ['顾阿姨', '保育员', '02', 'woman-curly', '', '保育师', 0, ''],
].map(([teacherName, roleTitle, teacherType, icon, skillTags, certificate, workYears, intro], index) => ({
  id: String(index + 1), teacherName, roleTitle, teacherType, avatarImageUrl: photoOf(String(icon), '240x240', String(teacherName)),
  skillTags, certificate, workYears, intro,
}))

const certificates = [['托育机构备案回执', 'scroll'], ['食品经营许可证', 'file-text'], ['消防安全检查合格证', 'medal']]
  .map(([certName, icon]) => ({ certName, certImageUrl: photoOf(icon, '600x800') }))
const photos = [['午睡房', 'bed'], ['小院子', 'flower'], ['活动室', 'lego-smiley'], ['', 'palette']]
  .map(([photoTitle, icon]) => ({ refType: '01', photoTitle, photoImageUrl: photoOf(icon) }))

const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')
/**
 * The keys are the only accepted values of apptPeriod. The list of visits shows the label, and the
 * single visit uses the start time.
 */
const periods: Record<string, { label: string, starts: string }> = {
  '01': { label: '上午', starts: '09:00:00' }, '02': { label: '下午', starts: '14:00:00' },
}

export const childcareClassesOf = perWorld(createClasses)

export const childcareVisitsOf = perWorld((): StoredVisit[] => [{
  apptNo: 'YY20260318001', userId: '1', status: 'COMPLETED', institutionId: '1', parentName: '王晓梅', parentPhone: '13800000001',
  babyAgeRange: '02',
  apptDate: '2026-03-20', apptPeriod: '01', userRemark: '想看看午睡房', createTime: '2026-03-18 20:14:00',
}])

const mother = { userId: '1', institutionId: '1', parentName: '王晓梅', parentPhone: '13800000001', remark: '' }
/**
 * This sample is paid but has no order, because it never went through pay/create. Its price and
 * names repeat package 122 of class 12.
 */
export const childcareEnrollmentsOf = perWorld((): StoredEnrollment[] => [{
  ...mother, enrollNo: 'TY20260402001', classId: '12', className: '苗苗班', packageId: '122', packageName: '临时托十次卡', packagePrice: 888.5,
  priceUnit: '十次', realMoney: 888.5, payTime: '2026-04-02 09:31:20', babyName: '李果果', babyBirthday: '2024-11-08', babyGender: '1',
  status: completed, payStatus: paid, createTime: '2026-04-02 09:30:00',
}])

/**
 * Another user's row and a missing row give the same refusal. The stored row itself is returned,
 * so callers can change it in place.
 */
const findOwnWhere = <Row extends { userId: string }>(rows: Row[], { user }: Call, matches: (row: Row) => boolean) => {
  const found = rows.find(row => row.userId === user.userId && matches(row))
  if (!found) throw new Refusal('记录不存在')
  return found
}

/**
 * The sample visit and enrolment both end in 001, so counting begins at 2.
 */
const nextNumber = countFrom(2)

export function childcare({ world, get, post, put }: Sandbox) {
  const base = '/app/childcare'
  const classesOf = (institutionId: string) => childcareClassesOf(world).filter(entry => entry.institutionId === institutionId)
  const visits = childcareVisitsOf(world)
  const enrollments = childcareEnrollmentsOf(world)
  // Visits and enrolments share one counter: if a visit takes 002, the next enrolment gets 003. A
  // number is the prefix, the day and the count, such as YY20260318002. The count is padded to
  // three digits but not cut, so 1000 makes the number one digit longer.
  const createNumber = (prefix: string) => `${prefix}${dayjs().format('YYYYMMDD')}${String(nextNumber(world)).padStart(3, '0')}`

  // Classes are sent as pairs of classInfo and packages, unlike the class list below, which omits
  // packages. Only institution "1" has certificates, photos and teachers; the other gets null for
  // each.
  get(`${base}/institution/:communityId`, ({ params }) => {
    const institution = institutions.find(({ communityId }) => communityId === params.communityId)
    if (!institution) throw new Refusal('该社区未配置托育服务')
    const isLarge = institution.id === '1'
    return {
      institution,
      classes: classesOf(institution.id).map(({ packages, ...classInfo }) => ({ classInfo, packages })),
      certificates: isLarge ? certificates : null,
      photos: isLarge ? photos : null,
      teachers: isLarge ? { principals: teachers.slice(0, 2), classTeachers: teachers.slice(2) } : null,
    }
  })
  get(`${base}/class/list/:id`, ({ params }) => classesOf(params.id).map(({ packages: _packages, ...classInfo }) => classInfo))
  get(`${base}/teacher/list/:id`, ({ params }) => params.id === '1' ? teachers : [])

  post(`${base}/appointment`, ({ user, body }) => {
    const sent = body as ChildcareVisit
    if (!institutions.some(({ id }) => id === String(sent.institutionId))) throw new Refusal('托育机构不存在')
    // A date without a time is read as midnight, so today is already past and tomorrow is the
    // first day accepted. An unreadable date also fails isAfter. Refusing unknown periods here
    // protects the later lookups of label and starts.
    if (!periods[sent.apptPeriod] || !dayjs(sent.apptDate).isAfter(dayjs())) throw new Refusal('该时间不可预约')
    const apptNo = createNumber('YY')
    // The body is spread first, so the number, owner, status and time set here win over anything
    // sent.
    visits.unshift({ ...sent, apptNo, userId: user.userId, status: 'PENDING', createTime: now() })
    return { apptNo }
  })
  get(`${base}/appointment/my-list`, ({ user }) => visits.filter(({ userId }) => userId === user.userId)
    .map(visit => ({ ...visit, apptPeriodLabel: periods[visit.apptPeriod].label })))
  // Joins the day with the start of the period: 2026-03-20 with period "01" gives "2026-03-20
  // 09:00:00".
  get(`${base}/appointment/:apptNo`, (call) => {
    const {
      apptNo, apptDate, apptPeriod, parentName, parentPhone, status,
    } = findOwnWhere(visits, call, ({ apptNo }) => apptNo === call.params.apptNo)
    return {
      appointmentNo: apptNo, visitTime: `${apptDate} ${periods[apptPeriod].starts}`, intentClassName: '', parentName, parentPhone, status,
    }
  })
  put(`${base}/appointment/:apptNo/cancel`, (call) => {
    const visit = findOwnWhere(visits, call, ({ apptNo }) => apptNo === call.params.apptNo)
    // Only a pending visit can be cancelled, so a second cancellation is refused as well.
    if (visit.status !== 'PENDING') throw new Refusal('该预约已处理，不能取消')
    visit.status = 'CANCELLED'
  })

  post(`${base}/enrollment`, ({ user, body }) => {
    const sent = body as ChildcareEnrollmentForm
    // The class must belong to the institution and the package to that class, so a package from
    // another class is refused even though it exists.
    const chosen = classesOf(String(sent.institutionId)).find(({ id }) => id === sent.classId)
    const offer = chosen?.packages.find(({ id }) => id === sent.packageId)
    if (!chosen || !offer) throw new Refusal('班级或套餐不存在，请重新选择')
    if (!chosen.vacancy) throw new Refusal('该班级名额已满')
    const enrollNo = createNumber('TY')
    // A price of 0 makes the enrolment free, and it then doesn't start as unpaid.
    const isFree = !Number(offer.price)
    // The names and price are copied from the class and package after the body is spread, so a
    // price sent by the caller has no effect. Being copies, they also stay as they were at
    // enrolment if the class changes later.
    enrollments.unshift({
      ...sent, enrollNo, userId: user.userId, className: chosen.className, packageName: offer.packageName, packagePrice: offer.price,
      priceUnit: offer.priceUnit, status: pending, payStatus: isFree ? '' : unpaid, createTime: now(),
    })
    return { enrollNo }
  })
  get(`${base}/enrollment/my-list`, ({ user }) => enrollments.filter(({ userId }) => userId === user.userId))
  get(`${base}/enrollment/:enrollNo`, call => findOwnWhere(enrollments, call, ({ enrollNo }) => enrollNo === call.params.enrollNo))

  post(`${base}/enrollment/pay/create`, (call) => {
    const enrollment = findOwnWhere(enrollments, call, ({ enrollNo }) => enrollNo === call.body.enrollNo)
    if (enrollment.status === cancelled) throw new Refusal('报名已取消，请重新报名')
    const { enrollNo, className, packageName, packagePrice, userId } = enrollment
    // A retry reuses the same order instead of making a second one. The code is the enrolment
    // number with its prefix swapped: TY20260402001 becomes ZF20260402001.
    const order = enrollment.order ??= { orderCode: enrollNo.replace('TY', 'ZF'), payStatus: unpaid }
    const started = startPayment(world, {
      orderNo: order.orderCode, userId, subject: `${className} · ${packageName}`, amount: Number(packagePrice),
      // Reads the enrolment each time it is called, so it sees a payment that finished after this
      // request.
      isPaid: () => enrollment.payStatus === paid,
      // Updates both statuses together, so the payment query and the enrolment list agree. The
      // price becomes the amount paid.
      onPaid({ payTime }) {
        order.payStatus = paid
        Object.assign(enrollment, { payStatus: paid, payTime, realMoney: packagePrice })
      },
      // Only the payment has failed. The enrolment stays, so the parent can pay again.
      onFailed: () => void (order.payStatus = failed),
    }, call.body, call.origin)
    // A new attempt after a failure sets the order back to unpaid. This runs after startPayment,
    // so if that throws, the earlier status remains. It checks the enrolment, so an order that is
    // already paid stays paid.
    order.payStatus = enrollment.payStatus === paid ? paid : unpaid
    return started
  })
  // An enrolment gets its order in pay/create, so an order code finds nothing before then.
  const findByPayment = (call: Call) => findOwnWhere(enrollments, call, ({ order }) => order?.orderCode === call.query.orderCode)
  // payTime is undefined until onPaid has set it.
  get(`${base}/enrollment/pay/query`, (call) => {
    const { order, payTime } = findByPayment(call)
    return { outTradeNo: order!.orderCode, payStatus: order!.payStatus, payTime }
  })
  get(`${base}/enrollment/pay/cancelPending`, (call) => {
    const { order } = findByPayment(call)
    // A paid order must be refused before cancelPayment is called, or its status would be
    // overwritten with failed.
    if (order!.payStatus === paid) throw new Refusal('订单已支付')
    cancelPayment(world, order!.orderCode)
    // Only the order is marked failed. The enrolment keeps its own status, so pay/create can start
    // another attempt with the same code.
    order!.payStatus = failed
  })
}
