/*
 * Simulates renovation filings from draft to final inspection, with the property office played by
 * a timer. Residents save, submit or advance a filing through the routes; write checks and merges
 * the body, and handleLater passes the stored object to handleRenovation three minutes later. That
 * function acts on the status it finds then, approving, returning or closing the filing, and
 * messages the resident. Routes and timers share the same mutable objects in one list, so the
 * status field decides what may happen next.
 */
import dayjs from 'dayjs'
import type {
  Contractor, RenovationDraft, RenovationFiling, RenovationInspection,
} from '../../../src/features/renovation/api/renovation.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type User, type World } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { isBound, ownedHouse } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { findOrRefuse, findOwn, nextId } from '../../ground/records.ts'

/** The dictionary `decoration_status` below says what each `status` means. */
type Filing = RenovationFiling & { id: string, userId: string }

const inDays = (days: number) => inHours(days * 24)
/**
 * Keeps the first ten characters, which relies on inHours putting a ten character date in front of
 * the time.
 */
const dayIn = (days: number) => inDays(days).slice(0, 10)

/**
 * The callback reads drawingsMissing, a const declared further down, so it may run only after this
 * module has finished loading.
 */
export const renovationsOf = perWorld((world) => {
  const pictures = (...names: string[]) => addPhotos(world, ...names)
  const idCard = {
    IdType: '0', IdFrontImg: pictures('identification-card'), IdBackImg: pictures('identification-card'), IdNumber: '11010519491231002X',
  }
  const idCardOf = (prefix: string) => Object.fromEntries(Object.entries(idCard).map(([field, value]) => [prefix + field, value]))

  // All dates are relative to now, so the samples never age. With daysAgo 20 the work began 15
  // days ago and ends in 30, which suits a filing under construction. The fields in more are
  // spread last and override the defaults.
  function filing(id: string, userId: string, daysAgo: number, status: string, decorationContent: string, more: Partial<Filing> = {}) {
    // Each seeded userId must own a house in the world, or the destructuring fails.
    const { houseId, communityId, communityName, doorNumber, authName, authPhone } = world.houses.find(house => house.userId === userId)!
    const isCompany = more.registrationType === '0'
    const contractor: Partial<Contractor> = {
      ...idCardOf('responsiblePerson'), responsiblePersonName: isCompany ? '沈国强' : authName,
      responsiblePersonPhone: isCompany ? '13900000021' : authPhone,
      constructionStartDate: dayIn(5 - daysAgo), constructionEndDate: dayIn(50 - daysAgo), serviceItems: '2', decorationContent,
      ...isCompany && {
        businessLicenseImg: pictures('file-text'), contractorName: '杭州筑美装饰工程有限公司', unifiedCreditCode: '91330108MA2XY0000X',
        qualificationCertificate: pictures('scroll'), powerOfAttorney: pictures('note-pencil'), licensePlate: '浙A6T88Q',
      },
    }
    return {
      id, userId, status, houseId, communityId, communityName, doorNumber, registrationType: '1', applyType: '0', propertyType: '0',
      ...idCardOf('owner'), ownerName: authName, ownerPhone: authPhone, propertyProofImg: pictures('scroll'), decorationBudget: 36000,
      decorationContractImg: isCompany ? pictures('note-pencil') : '', registrationTime: inDays(-daysAgo), contractor, ...more,
    } as Filing
  }

  // Approval falls one day after registration: for daysAgo 20 the audit time lies 19 days back.
  const accepted = (daysAgo: number) => ({ auditTime: inDays(1 - daysAgo), depositAmount: 2000 })
  return [
    filing('5', '1', 1, '2', '阳台拆除推拉门，与客厅打通，重铺地砖。', { auditRemark: drawingsMissing }),
    filing('4', '2', 2, '3', '次卧改书房，定制书柜，墙面重刷。', { depositAmount: 2000 }),
    filing('1', '1', 20, '1', '厨房换橱柜和台面，卫生间重做防水、换洁具。', { ...accepted(20), registrationType: '0', decorationBudget: 128000 }),
    filing('3', '1', 150, '8', '儿童房刷漆，安装衣柜。', {
      ...accepted(150), inspectionRemark: '楼道里的装修垃圾还没有清走，请清理后再申请验收。',
      inspection: {
        inspectionResult: '1', inspectionRemark: '楼道里的装修垃圾还没有清走，请清理后再申请验收。', totalRefundAmount: 0, inspectionProofImgs: pictures('trash'),
      },
    }),
    filing('2', '1', 400, '7', '客厅和主卧更换木地板。', {
      ...accepted(400),
      inspection: {
        inspectionResult: '1', inspectionRemark: '现场已清理；电梯轿厢有一处划痕。', totalRefundAmount: 1700, depositDeductReason: '电梯轿厢修补费 300 元',
        inspectionProofImgs: pictures('elevator', 'broom'),
      },
    }),
  ]
})

const drawingsMissing = '涉及拆改，请在“其他资料和说明”里补充施工图纸后重新提交。'
/**
 * Demolition or rewiring words call for drawings unless additional images are attached. The seeded
 * balcony filing matches, while painting a room and fitting a wardrobe does not.
 */
const needsDrawings = ({ decorationContent, additionalProofImgs }: Contractor) =>
  /拆|砸|打通|改水电/.test(decorationContent) && !additionalProofImgs

/**
 * Only statuses 0 and 6 lead to a change. If several timers are pending for one filing, a later
 * one usually finds it already moved on and does nothing.
 */
export function handleRenovation(world: World, filing: Filing) {
  const { id, userId, status, communityName, doorNumber, depositAmount = 0 } = filing
  const notifyResident = (title: string, content: string, page: string) =>
    sendMessage(world, userId, { title, content: `${communityName}${doorNumber}：${content}`, path: `/pagesProperty/renovation/${page}` })

  if (status === '0' && needsDrawings(filing.contractor)) {
    Object.assign(filing, { status: '2', auditRemark: drawingsMissing })
    notifyResident('装修备案待修改', drawingsMissing, `form?id=${id}`)
  } else if (status === '0') {
    // Clears the remark of an earlier rejection. Setting auditTime also opens the short view of
    // the filing to neighbours, see seenBy.
    Object.assign(filing, { status: '1', auditTime: inHours(0), auditRemark: '', depositAmount: 2000 })
    notifyResident('装修备案已通过', '可以按申报的时间开工了，请把装修凭证贴在门口。', `voucher?id=${id}`)
  } else if (status === '6') {
    const inspection: RenovationInspection = { inspectionResult: '0', inspectionRemark: '现场已清理，公共区域完好。', totalRefundAmount: depositAmount }
    Object.assign(filing, { status: '7', inspection, inspectionRemark: '' })
    notifyResident('装修验收已通过', `押金 ${depositAmount} 元已原路退还。`, 'renovation')
  }
}

/**
 * Leaves out IdNumber, so isComplete adds it by hand for the owner and the agent.
 */
const ofPerson = (prefix: string) => ['IdType', 'IdFrontImg', 'IdBackImg', 'Name', 'Phone'].map(field => prefix + field)
/**
 * Any falsy value counts as missing, so an empty string fails and so does a budget of 0.
 */
const lacks = (record: object, fields: string[]) => fields.some(field => !(record as Record<string, unknown>)[field])

/**
 * Which fields are required depends on three choices: a company property needs company papers
 * instead of the owner's identity, an agent needs an identity and an authorization, and a
 * contracted job needs the contract and the firm's certificates. The choices are compared as
 * strings, so numbers in the body work too.
 */
function isComplete(filing: RenovationDraft) {
  const byCompany = String(filing.registrationType) === '0'
  return !lacks(filing, [
    'registrationType', 'applyType', 'propertyProofImg', 'decorationBudget',
    ...String(filing.propertyType) === '1'
      ? ['businessLicenseImg', 'companyName', 'unifiedCreditCode', 'companyPhone']
      : [...ofPerson('owner'), 'ownerIdNumber'],
    ...String(filing.applyType) === '1' ? [...ofPerson('agent'), 'agentIdNumber', 'agentAuthorizationImg'] : [],
    ...byCompany ? ['decorationContractImg'] : [],
  ]) && !lacks(filing.contractor, [
    ...ofPerson('responsiblePerson'), 'constructionStartDate', 'serviceItems', 'decorationContent',
    ...byCompany ? ['businessLicenseImg', 'contractorName', 'unifiedCreditCode', 'qualificationCertificate', 'powerOfAttorney'] : [],
  ])
}

export function renovations({ world, get, post, put, delete: remove }: Sandbox) {
  const filings = renovationsOf(world)
  const base = '/app/decorationRegistration'
  Object.assign(dictionariesOf(world), {
    decoration_status: {
      0: '待审核', 1: '施工中', 2: '待修改', 3: '待缴押金', 4: '已缴押金', 5: '整改中', 6: '待验收', 7: '已完成', 8: '验收未通过', 12: '草稿',
    },
    decoration_registration_type: { 1: '自行装修', 0: '装修公司承接' },
    decoration_apply_type: { 0: '业主本人', 1: '代理人' },
    decoration_property_type: { 0: '个人', 1: '公司' },
    decoration_inspection_result: { 0: '合格', 1: '有问题' },
    decoration_service_items: { 1: '全屋装修', 2: '局部改造', 3: '水电改造', 4: '门窗更换', 5: '墙面翻新' },
  })
  // The seed must contain a filing with status 3. Its owner starts with a payment reminder dated
  // one day back.
  const unpaid = filings.find(({ status }) => status === '3')!
  sendMessage(world, unpaid.userId, {
    title: '请缴纳装修押金', content: '请到物业前台缴纳押金 2000 元，缴纳后在这里提交。', path: `/pagesProperty/renovation/deposit-pay?id=${unpaid.id}`,
  }, dayjs().subtract(1, 'day'))

  // The includes check skips a filing that was deleted while the timer ran. Where timers are
  // objects, as in Node, unref lets the process exit without waiting for them; the optional call
  // covers runtimes that return a number.
  const handleLater = (filing: Filing) =>
    void setTimeout(() => filings.includes(filing) && handleRenovation(world, filing), 3 * 60_000).unref?.()

  const findOwnFiling = (call: Call, id: unknown) => findOwn(filings, call, id, '备案不存在')

  // The owner and property staff get the whole record. A neighbour with a bound house in the same
  // community gets six fields, without phone numbers or identity papers, and only once the filing
  // has an audit time.
  function seenBy(user: User, filing: Filing) {
    if (filing.userId === user.userId || user.role === 'property') return filing
    const isNeighbour = world.houses
      .some(house => house.userId === user.userId && isBound(house) && house.communityId === filing.communityId)
    if (!isNeighbour || !filing.auditTime) throw new Refusal('您无权查看该备案')
    const { id, status, communityName, doorNumber, ownerName, auditTime } = filing
    return { id, status, communityName, doorNumber, ownerName, auditTime }
  }

  // Merges the body into the given object in place, so the checks must come first to leave a
  // refused filing unchanged. House and community fields come from the user's own house, not from
  // the body.
  function write({ user, body }: Call, filing: Partial<Filing>, status: string) {
    const { houseId, communityId, communityName, doorNumber } = ownedHouse(world, user, body.houseId)
    // Drafts and filings returned for changes may be saved incomplete. Any other status being
    // written needs the full set of fields.
    const isDraft = ['12', '2'].includes(status)
    if (!isDraft && !isComplete(body)) throw new Refusal('备案资料不完整，请补充后提交')
    // Read before the merge, because afterwards these names would hold whatever the client sent.
    // Writing them back last keeps the id, the owner and the results of the audit out of the
    // client's reach; on a new filing the audit fields are reset to undefined.
    const { id, userId, registrationTime, auditTime, auditRemark, inspectionRemark, depositAmount, inspection } = filing
    return Object.assign(filing, body, {
      houseId, communityId, communityName, doorNumber, id, userId, registrationTime, auditTime, auditRemark, inspectionRemark,
      depositAmount, inspection, status,
    }) as Filing
  }

  function add(call: Call, status: string) {
    const filing = write(call, { id: nextId(filings), userId: call.user.userId, registrationTime: inHours(0) }, status)
    filings.unshift(filing)
    return filing
  }

  // Status 8, a failed inspection, is not in this list. Saving and resubmitting let it through
  // themselves, while deletion goes through here and is refused.
  function findUnapproved(call: Call, id: unknown) {
    const filing = findOwnFiling(call, id)
    if (!['0', '2', '3', '12'].includes(filing.status)) throw new Refusal('物业已通过该备案，无法修改')
    return filing
  }

  get(`${base}/list`, call => pageOfUserRecords(filings, call, 'status'))
  get(`${base}/:id`, ({ user, params }) => seenBy(user, findOrRefuse(filings, params.id, '备案不存在')))

  post(`${base}/saveDraft`, (call) => {
    if (!call.body.id) return add(call, '12').id
    const filing = findOwnFiling(call, call.body.id)
    // Saving keeps the current status, so a returned filing stays at 2 until it is resubmitted
    // with PUT.
    return write(call, filing.status === '8' ? filing : findUnapproved(call, filing.id), filing.status).id
  })
  post(base, call => handleLater(add(call, '0')))
  // Resubmits a filing. A draft or a returned one goes to 0 and is audited again, while one that
  // failed inspection goes to 6 and is inspected again.
  put(base, (call) => {
    const filing = findOwnFiling(call, call.body.id)
    const hasFailedInspection = filing.status === '8'
    // A filing that waits for its deposit ("3") keeps its status.
    const nextStatus = hasFailedInspection ? '6' : filing.status === '3' ? '3' : '0'
    handleLater(write(call, hasFailedInspection ? filing : findUnapproved(call, filing.id), nextStatus))
  })

  /** The resident reports that the deposit is paid, or that the work is done. */
  post(`${base}/updateToPendingInspection`, (call) => {
    const { id, status } = call.body
    const filing = findOwnFiling(call, id)
    // Maps each requested status to the ones it may follow. Paying the deposit leads from 3 back
    // to 0 so that the audit runs, and finished work leads from 1 or 8 to 6. A request for 7 has
    // no entry and is refused.
    const before: Record<string, string[]> = { 0: ['3'], 6: ['1', '8'] }
    if (!before[status]?.includes(filing.status)) throw new Refusal('当前状态无法进行此操作')
    filing.status = status
    handleLater(filing)
  })

  // The lookup throws before splice runs. It has to return the stored object itself, since indexOf
  // compares by identity and a copy would give -1, which removes the last filing.
  remove(`${base}/:id`, call => void filings.splice(filings.indexOf(findUnapproved(call, call.params.id)), 1))
}
