/*
 * Runs the borrowing of items, with a stock per community and a list of borrowings per world. A
 * selected item waits for staff to hand it out, and the stock drops at that moment; a scanned item
 * leaves the stock at once and needs no staff. Handlers first find the borrowing with the right
 * owner and status, then check the input, then change stock and record, so a refusal leaves both
 * untouched. Messages tell staff about new, changed and cancelled requests and borrowers about
 * what staff did.
 */
import dayjs from 'dayjs'
import type { BorrowRecord, BorrowRequest, RentalItem } from '../../../src/features/borrowing/api/rentalBorrow.ts'
import { rentalBorrowType, rentalStatus } from '../../../src/utils/rentalStates.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { FullAnswer, pageOfUserRecords, pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { isBound } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus, addStaffMenus, isStaff } from '../../ground/mine.ts'
import { nextId } from '../../ground/records.ts'
import { inHours } from '../../ground/times.ts'

type Item = RentalItem & { communityId: string }
type Borrowing = BorrowRecord & { id: string, userId: string }

const { WAITING_RECEIVE, RENTING, PROPERTY_CANCELLED, CANCELLED, COMPLETED } = rentalStatus
const { SELECT, SCAN } = rentalBorrowType
const folder = '/pagespropertyServices/RentalBorrow'
/**
 * Keeps the first 16 characters, which drops the seconds.
 */
const minuteIn = (hours: number) => inHours(hours).slice(0, 16)

/**
 * The position decides the item's id, and the sample borrowings refer to items by that number, so
 * new items belong at the end. The drill with a count of 0 shows an item that is out of stock.
 */
const stock: [name: string, category: string, count: number][] = [
  ['电动螺丝刀', '1', 4], ['折叠手推车', '2', 3], ['人字梯', '1', 2], ['工具箱', '1', 3], ['冲击钻', '1', 0], ['平板拖车', '2', 1],
  ['折叠桌', '3', 6], ['塑料凳', '3', 24], ['户外音响', '3', 1], ['轮椅', '4', 2], ['应急雨伞', '4', 15], ['打气筒', '4', 2],
]
/**
 * Each community has its own items and counts: ids 1 to 12 in 101, 101 to 112 in 102, and 201 to
 * 212 in 103. The step of 100 keeps ids apart as long as `stock` has no more than 100 entries.
 */
export const rentalItemsOf = perWorld(() => ['101', '102', '103'].flatMap((communityId, place) =>
  stock.map(([itemName, rentalCategoryType, remainingStock], index): Item =>
    ({ itemId: String(place * 100 + index + 1), itemName, remainingStock, rentalCategoryType, communityId }))))

export const borrowingsOf = perWorld((world) => {
  const borrowings: Borrowing[] = []
  // Takes `hours` from now as the borrowing time. `itemId` also serves as the position in `stock`,
  // so it must be from 1 to 12, the items of the first community. The stock isn't reduced, since
  // its counts are what remains.
  const add = (userId: string, itemId: number, status: string, type: string, hours: number, more: Partial<Borrowing> = {}) => {
    const { nickName = '', phonenumber } = world.users.find(user => user.userId === userId)!
    // Scanned items skip the handover by staff, so they get no outbound fields, and neither do
    // requests that are waiting or cancelled.
    const isHandedOut = type === SELECT && [RENTING, COMPLETED].some(handedOut => handedOut === status)
    borrowings.unshift({
      id: String(borrowings.length + 1), userId, rentalItemId: String(itemId), itemName: stock[itemId - 1][0], borrowerName: nickName,
      contactInfo: phonenumber, isHomeDelivery: '0', borrowerStock: 1, borrowTime: minuteIn(hours), planReturnTime: minuteIn(hours + 48),
      type, status,
      ...(isHandedOut && { outboundTime: minuteIn(hours + 1), outboundStock: more.borrowerStock ?? 1, outboundRemark: '配件齐全，已当面试用' }),
      ...(status === COMPLETED && { returnTime: minuteIn(hours + 30), inboundStock: more.borrowerStock ?? 1, isDamage: '0' }), ...more,
    })
  }
  // The calls run from the oldest entry to the newest, because `add` puts each one at the front
  // and numbers it by the length of the list.
  add('1', 10, CANCELLED, SELECT, -900)
  add('1', 8, COMPLETED, SELECT, -600, { borrowerStock: 8, isHomeDelivery: '1' })
  add('1', 12, COMPLETED, SCAN, -400)
  add('1', 9, PROPERTY_CANCELLED, SELECT, -300)
  add('1', 4, COMPLETED, SELECT, -200, {
    isDamage: '1', returnMedia: addPhotos(world, 'toolbox'), returnRemark: '箱扣松动，已登记维修',
  })
  add('2', 7, RENTING, SELECT, -20, { borrowerStock: 2 })
  add('1', 11, RENTING, SCAN, -6)
  add('1', 3, RENTING, SELECT, -4)
  add('2', 6, WAITING_RECEIVE, SELECT, 3)
  add('1', 2, WAITING_RECEIVE, SELECT, 2, { isHomeDelivery: '1' })
  return borrowings
})

/**
 * `rentalItemId` comes from the body for a new request. A change passes the stored id instead, so
 * a request can't be switched to another item.
 */
function readRequest(world: World, { body, user }: Call, rentalItemId = body.rentalItemId): BorrowRequest {
  const item = rentalItemsOf(world).find(({ itemId }) => itemId === String(rentalItemId))
  if (!item) throw new Refusal('物品不存在')
  // The user needs a bound house in the community that owns the item; a house elsewhere isn't
  // enough.
  if (!world.houses.some(house => house.userId === user.userId && house.communityId === item.communityId && isBound(house))) {
    throw new Refusal('请先绑定该小区的房屋')
  }
  const { borrowTime, planReturnTime, borrowerStock, isHomeDelivery } = body as BorrowRequest
  if (!['0', '1'].includes(isHomeDelivery)) throw new Refusal('请选择取件方式')
  // The count isn't converted, so the text "2" is refused just like 0 or 1.5.
  if (!(Number.isInteger(borrowerStock) && borrowerStock > 0)) throw new Refusal('请输入租借数量')
  // Equal times are refused, and so is an invalid date, because its comparison is false.
  if (!dayjs(borrowTime).isBefore(planReturnTime)) throw new Refusal('归还时间必须晚于租借时间')
  const { nickName = '', phonenumber } = user
  // Builds the request from named fields instead of spreading the body, so a client can't set the
  // status or the owner. Any type other than `SCAN` counts as `SELECT`.
  return {
    rentalItemId: item.itemId, itemName: item.itemName, borrowerName: nickName, contactInfo: phonenumber, borrowTime, planReturnTime,
    borrowerStock, isHomeDelivery, type: body.type === SCAN ? SCAN : SELECT,
  }
}

export function rentalBorrow({ world, get, post, put, delete: remove }: Sandbox) {
  const borrowings = borrowingsOf(world)
  const base = '/app/rentalBorrowRecord'
  // Adds to the world's dictionaries in place. The status keys must match the codes in
  // `rentalStatus`.
  Object.assign(dictionariesOf(world), {
    rental_category_type: { 1: '维修工具', 2: '搬运', 3: '聚会活动', 4: '便民' },
    rental_borrow_status: { 0: '待租借', 2: '待领取', 3: '租借中', 4: '归还待审批', 8: '物业取消', 9: '已取消', 10: '已归还' },
  })
  addResidentMenus(world, '我的社区', [['物品借用', 'toolbox', `${folder}/rentalList`]])
  addStaffMenus(world, 'property', [['租借出入库', 'package', `${folder}/RentalOutbound`]])

  // Someone else's borrowing gets the same refusal as an unknown id, except for staff. Passing
  // `status` makes sure that a step starts from the expected state, for example when a page is out
  // of date.
  function findBorrowing({ user }: Call, id: unknown, status?: string) {
    const borrowing = borrowings.find(borrowing => borrowing.id === String(id))
    if (!borrowing || (borrowing.userId !== user.userId && !isStaff(user))) throw new Refusal('借用记录不存在')
    if (status && borrowing.status !== status) throw new Refusal('借用状态已变化，请刷新后重试')
    return borrowing
  }
  // Stricter than `findBorrowing`: staff can't change or delete a resident's request through the
  // residents' calls.
  function findOwnBorrowing(call: Call, id: unknown, status?: string) {
    const borrowing = findBorrowing(call, id, status)
    if (borrowing.userId !== call.user.userId) throw new Refusal('借用记录不存在')
    return borrowing
  }
  // Checks the role first, because `findBorrowing` alone would let borrowers through for their own
  // records.
  function findBorrowingAsStaff(call: Call, status: string) {
    if (!isStaff(call.user)) throw new Refusal('您没有出入库权限')
    return findBorrowing(call, call.body.id, status)
  }
  const itemOf = ({ rentalItemId }: BorrowRequest) => rentalItemsOf(world).find(({ itemId }) => itemId === rentalItemId)!
  const tellBorrower = ({ userId }: Borrowing, title: string, content: string, page: string) =>
    sendMessage(world, userId, { title, content, path: `${folder}/${page}` })
  // The wording depends on the status, so a cancellation must set `CANCELLED` before calling this.
  function tellStaff({ id, status, borrowerName, borrowerStock, itemName }: Borrowing, title: string) {
    const content = `${borrowerName}${status === CANCELLED ? '不借了：' : '想借'}${borrowerStock}件${itemName}。`
    for (const { userId } of world.users.filter(isStaff)) {
      sendMessage(world, userId, { title, content, path: `${folder}/detail/BorrowOutbound?id=${id}` })
    }
  }

  // Callers must have checked that `count` is a positive whole number. Call this before changing
  // the borrowing, so that a refusal for lack of stock leaves the record as it was.
  function takeOut(borrowing: BorrowRequest, count: number) {
    const item = itemOf(borrowing)
    if (count > item.remainingStock) throw new Refusal(`库存不足，仅剩${item.remainingStock}件`)
    item.remainingStock -= count
  }

  // Returns the matching items in one go, without paging. Without a `communityId` the items of all
  // communities match.
  get(`${base}/queryRentalItemPage`, ({ query: { communityId, itemName = '' } }) => new FullAnswer({
    rows: rentalItemsOf(world)
      .filter(item => (!communityId || item.communityId === communityId) && item.itemName.includes(itemName.trim())),
  }))
  get(`${base}/list`, call => pageOfUserRecords(borrowings, call, 'status'))
  // Users who aren't staff get an empty page, not a refusal.
  get(`${base}/communityList`, ({ user, query }) =>
    pageOf(isStaff(user) ? borrowings.filter(({ status }) => !query.status || status === query.status) : [], query))
  get(`${base}/:id`, call => findBorrowing(call, call.params.id))

  post(base, (call) => {
    const request = readRequest(world, call)
    const isScanned = request.type === SCAN
    // Runs before the record is added, so a scan without enough stock leaves no borrowing behind.
    if (isScanned) takeOut(request, request.borrowerStock)
    borrowings.unshift({ ...request, id: nextId(borrowings), userId: call.user.userId, status: isScanned ? RENTING : WAITING_RECEIVE })
    // `borrowings[0]` is the request just added at the front.
    if (!isScanned) tellStaff(borrowings[0], '新的租借申请')
  })
  put(base, (call) => {
    const borrowing = findOwnBorrowing(call, call.body.id, WAITING_RECEIVE)
    // Restores the stored type, since a body with `SCAN` would otherwise turn a waiting request
    // into a scanned one. The stock needs no correction, as a waiting request hasn't taken
    // anything yet.
    Object.assign(borrowing, readRequest(world, call, borrowing.rentalItemId), { type: borrowing.type })
    tellStaff(borrowing, '租借申请已修改')
  })
  put(`${base}/residentCancel`, (call) => {
    const borrowing = findOwnBorrowing(call, call.body.id, WAITING_RECEIVE)
    borrowing.status = CANCELLED
    tellStaff(borrowing, '租借申请已取消')
  })
  remove(`${base}/:id`, (call) => {
    const borrowing = findOwnBorrowing(call, call.params.id)
    // A waiting request must be cancelled before it can be deleted, and a running one must be
    // returned.
    if (![CANCELLED, PROPERTY_CANCELLED, COMPLETED].some(ended => ended === borrowing.status)) throw new Refusal('租借中不能删除')
    borrowings.splice(borrowings.indexOf(borrowing), 1)
  })

  put(`${base}/propertyCancel`, (call) => {
    const borrowing = findBorrowingAsStaff(call, WAITING_RECEIVE)
    borrowing.status = PROPERTY_CANCELLED
    tellBorrower(borrowing, '暂时借不到', `您申请的${borrowing.itemName}暂不能租借，如需帮助请联系物业服务中心。`, 'RentalBorrowRecord')
  })
  put(`${base}/outbound`, (call) => {
    const borrowing = findBorrowingAsStaff(call, WAITING_RECEIVE)
    const { outboundTime, outboundStock, outboundMedia, outboundRemark } = call.body as BorrowRecord
    // The fields must be present but may be empty, so a photo or remark is optional here.
    if (outboundMedia === undefined || outboundRemark === undefined) throw new Refusal('出库信息不完整')
    if (!(Number.isInteger(outboundStock) && outboundStock! > 0)) throw new Refusal('请填写出库数量')
    // Staff may hand out fewer items than requested, but not more.
    if (outboundStock! > borrowing.borrowerStock) throw new Refusal(`住户租借的是${borrowing.borrowerStock}件，请核对后再出库`)
    // Takes the count actually handed out, not the one requested: with 3 requested, 2 handed out
    // and 2 in stock, 0 remain.
    takeOut(borrowing, outboundStock!)
    Object.assign(borrowing, { outboundTime, outboundStock, outboundMedia, outboundRemark, status: RENTING })
    const way = borrowing.isHomeDelivery === '1' ? '正在送来' : '已备好，请到物业服务中心领取'
    tellBorrower(borrowing, '物品已出库', `您借的${borrowing.itemName}${way}。`, `detail/ResidentOutbound?id=${borrowing.id}`)
  })
  put(`${base}/restock`, (call) => {
    // The first lookup is there to learn the type, so it doesn't check the status; the second one
    // does.
    const isScanned = findBorrowing(call, call.body.id).type === SCAN
    // Residents take and return scanned items by themselves. All other items are returned to the staff.
    const borrowing = isScanned ? findBorrowing(call, call.body.id, RENTING) : findBorrowingAsStaff(call, RENTING)
    // A missing count becomes -1, which the range check below refuses.
    const { returnTime, inboundStock = -1, isDamage, returnMedia, returnRemark } = call.body as BorrowRecord
    if (returnMedia === undefined || returnRemark === undefined) throw new Refusal('入库信息不完整')
    // Scanned borrowings have no `outboundStock`, so the requested count is the upper limit for
    // them.
    const count = borrowing.outboundStock ?? borrowing.borrowerStock
    // Zero is allowed, and a partial return also completes the borrowing.
    if (!Number.isInteger(inboundStock) || inboundStock < 0 || inboundStock > count) throw new Refusal('入库数量有误')
    if (!['0', '1'].includes(String(isDamage))) throw new Refusal('请选择是否有损坏')
    if (isDamage === '1' && !returnMedia) throw new Refusal('请上传损坏凭证照片或视频')
    // A damaged item must be repaired, so it doesn't go back into stock.
    if (isDamage === '0') itemOf(borrowing).remainingStock += inboundStock
    // `COMPLETED` makes a second return fail the status check, so the stock can't grow twice.
    Object.assign(borrowing, { returnTime, inboundStock, isDamage, returnMedia, returnRemark, status: COMPLETED })
    // Borrowers who returned a scanned item themselves need no message about it.
    if (call.user.userId === borrowing.userId) return
    const page = isScanned ? 'BorrowScanDetail' : 'BorrowComplete'
    tellBorrower(borrowing, '物品已归还', `您借的${borrowing.itemName}已入库，谢谢您的爱护。`, `detail/${page}?id=${borrowing.id}`)
  })
}
