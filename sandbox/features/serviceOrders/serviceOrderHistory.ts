/*
 * Fills a sandbox world with sample service orders for two users. Each row of `histories` goes
 * through `bookOrder`, which creates an unpaid order in the world's shared order list and counts
 * its visit, and is then overwritten with the state, times and payment details that the row asks
 * for. Check logs, photos and a paid extra are added to suit that state. None of the rows sets
 * `movedAt`, so paid orders stay in their state until something moves them on. The visit counts
 * for tomorrow are set last, after the bookings have changed them.
 */
import dayjs from 'dayjs'
import { addPhotos } from '../../ground/pictures.ts'
import type { Sandbox } from '../../http.ts'
import { bookedVisitCountsOf } from '../catalogue/catalogue.ts'
import { bookOrder, createCheckLog, clockIn, timeFormat, visitAt, type StoredServiceOrder } from './serviceOrders.ts'
import { catalogueOf } from '../../ground/services.ts'
import { clockOf } from '../../ground/times.ts'

/**
 * `option` is an index into the service's `charges`, and `inDays` counts from today, with negative
 * values for past visits. The fields in `more` are applied last, so they win over whatever
 * `bookOrder` filled in.
 */
type Past = [service: string, option: number, inDays: number, hour: number, state: string, more?: Partial<StoredServiceOrder>]

/**
 * `isAcceptedByWorker` looks at `employeePhone` alone, so this number decides whether an order
 * counts as the worker's own or a colleague's.
 */
const worker = { employeeNickName: '孙阿姨', employeePhone: '13800000006' }
const colleague = { employeeNickName: '郑秀兰', employeePhone: '13905710208' }
const online = { payWay: '1', channelCode: 'WECHAT', payStatus: '3' }
const fromBalance = { payWay: '2', channelCode: 'BALANCE', payStatus: '3' }
const offline = { payWay: 'OFFLINE', channelCode: 'OFFLINE', payStatus: '3' }
const byCard = { payWay: '9', channelCode: '', payStatus: '3', orderMethod: '2', cardOrderId: '885' }

/**
 * The keys are user ids. Expressions with `dayjs()` in the rows run once, when the module loads:
 * at 10:00, `Number(dayjs().hour() >= 8)` gives 1, so that visit is at 8:00 tomorrow, 22 hours
 * away, and at 7:00 it gives 0, one hour away.
 */
const histories: Record<string, Past[]> = {
  1: [
    ['除甲醛检测', 0, -120, 10, '5', { ...online, ...worker, ratingStars: 5, commentContent: '当场读数，数值都正常，放心了。', commentTags: '1,2' }],
    ['衣橱整理', 0, -80, 14, '5', { ...byCard, ...worker, cardOrderId: '882', singleVisitCardId: '882' }],
    ['灶具清洗', 0, -75, 14, '8', { ...offline, ...worker }],
    ['挂机空调清洗', 1, -52, 9, '10', { ...fromBalance, payStatus: '4', refundMoney: 168, finallyRealMoney: 0 }],
    ['油烟机深度清洗', 1, -30, 15, '5', { ...fromBalance, ...worker, ratingStars: 4, commentContent: '风轮洗得很干净，就是晚到了十分钟。', commentTags: '2,3' }],
    ['全屋深度保洁', 1, -18, 9, '5', { ...online, ...worker }],
    ['马桶疏通', 0, -9, 16, '0', { payStatus: '2' }],
    ['日常保洁', 1, -1, 14, '7', { ...online, ...worker }],
    ['双面擦玻璃', 0, 0, dayjs().hour(), '4', { ...online, ...worker }],
    ['衣橱整理', 0, 3, 10, '9', { ...online, payStatus: '5', refundMoney: 268, finallyRealMoney: 0 }],
    // This visit begins in less than a day, so a change costs a fee.
    ['日常保洁', 0, Number(dayjs().hour() >= 8), 8, '6', byCard],
    ['半天陪诊', 0, 2, 8, '3', { ...fromBalance, ...worker }],
    ['滚筒洗衣机清洗', 0, 1, 15, '2', online],
    ['冰箱除味清洗', 2, 3, 10, '1', { remark: '冰箱在厨房，麻烦带鞋套。', payBefore: Date.now() + 3600000 }],
  ],
  2: [
    ['马桶疏通', 0, -14, 10, '5', { ...online, ...worker, ratingStars: 5, commentContent: '十分钟就通了，收费和说的一样。', commentTags: '1,4' }],
    ['日常保洁', 0, 1, 10, '3', {
      ...online, ...colleague,
      work: { receiveStatus: '3', takeBefore: 0, rejectReason: '明天上午已有另一家的预约，时间冲突', checkLogs: [] },
    }],
    ['上门喂猫', 1, 5, 17, '2', fromBalance],
    ['冰箱除味清洗', 0, 0, dayjs().hour(), '3', { ...online, ...worker, remark: '家里有猫，进门请随手关门。' }],
  ],
}
const home = '浙江省杭州市滨江区听雨路78号江畔云庭 西兴街道'
const doors: Record<string, string> = { 1: '3幢1单元1202室', 2: '5幢803室' }

export function serviceOrderHistory({ world }: Sandbox) {
  const { communities: [community], users } = world
  const { services } = catalogueOf(world)
  const visits = bookedVisitCountsOf(world)

  for (const [userId, past] of Object.entries(histories)) {
    // A key of `histories` without a matching user makes this destructuring throw.
    const { nickName: contactPerson, phonenumber: contactPhone } = users.find(user => user.userId === userId)!
    const place = {
      address: `${home} ${doors[userId]}`, addressLatitude: String(community.latitude), addressLongitude: String(community.longitude),
      contactPerson, contactPhone,
    }
    past.forEach(([title, option, inDays, hour, appointmentStatus, more], index) => {
      // Titles must match the catalogue exactly, because a missing service fails on the next use
      // of `service`.
      const service = services.find(service => service.title === title)!
      const appointmentDate = dayjs().add(inDays, 'day').format('YYYY-MM-DD')
      // `bookOrder` doesn't call `checkVisit`, which is why visits in the past can be booked here.
      const order = bookOrder(world, userId, service.charges![option].id, {
        ...place, appointmentDate, appointmentTime: `${appointmentDate} ${clockOf(hour)}-${clockOf(hour + 1)}`,
        slotConfigId: service.stockControlEnabled === 'Y' ? `${service.id}${hour}` : '',
      })
      // Future visits were booked today and others two days before the visit, less 47 minutes per
      // remaining row. In the list of 14, the last row was created 47 minutes ago, and the fifth,
      // with `inDays` -30, 32 days and 470 minutes ago.
      const created = dayjs().add(inDays > 0 ? 0 : inDays - 2, 'day').subtract((past.length - index) * 47, 'minute')
      // The clone gives each order its own nested `work` and `checkLogs`. Without it, later pushes
      // would change `histories` and show up in other worlds.
      Object.assign(order, { appointmentStatus, createTime: created.format(timeFormat) }, structuredClone(more))
      // This must come before the check logs, which are dropped or fail without `work`. A `work`
      // given by the row, such as the rejected one, is kept.
      if (['3', '4', '5', '7', '8'].includes(appointmentStatus)) order.work ??= { receiveStatus: '2', takeBefore: 0, checkLogs: [] }
      if (['4', '5', '7', '8'].includes(appointmentStatus)) {
        clockIn(order, createCheckLog(order, '1', visitAt(order.appointmentTime), addPhotos(world, 'door-open')))
      }
      if (['5', '7', '8'].includes(appointmentStatus)) {
        order.work!.checkLogs.push(createCheckLog(order, '3', visitAt(order.appointmentTime).add(1, 'hour'), addPhotos(world, 'sparkle')))
      }
      if (order.ratingStars) order.commentTime = `${appointmentDate} 20:15:00`
      if (appointmentStatus === '4') {
        // This extra has a `reason` and is already paid, so `show` reports it as an
        // `adjustmentAmount` of 30.
        order.priceAdjustments.push({
          id: `${order.id}01`, orderId: order.id, adjustmentAmount: 30, realMoney: 30, reason: '3', ...online,
          createTime: dayjs().format(timeFormat),
        })
      }
    })
  }

  const tomorrow = dayjs().add(1, 'day').format('YYYY-MM-DD')
  // The keys have the same form as in `countVisit`. `set` replaces a count instead of adding to
  // it, so bookings from the loop above don't raise these above 3.
  for (const { id } of services) for (const hour of [9, 10]) visits.set(`${tomorrow} ${id}${hour}`, 3)
}
