/**
 * What each release of the app has stored on the phone of a user who was paying. Newer releases must be able to read this data. Before you
 * rename anything in the storage, add an entry for the current release, and don't change the older entries.
 *
 * In March 2027, delete the entries of December 2026. In that of 1 January 2027, rename `id` to `number`, as the next release has done.
 */
interface Booking {
  /**
   * Goes into the held order and the payment alike, so both refer to the same order.
   */
  orderId: string
  /**
   * Needs a space between date and time, because the text is split there.
   */
  appointmentTime: string
  /**
   * Only the oldest entry uses this, to mark the kept visit and, as `begunOn`, the payment.
   */
  address: string
  /**
   * Takes the place of `address` in the later entries. The kept visit, the held order and the
   * payment all carry the same one.
   */
  visit: string
}

/**
 * The part before the space serves as both `date` and `appointmentDate`, and the full text is kept
 * beside them.
 */
const visitTime = (appointmentTime: string) => {
  const [date, time] = appointmentTime.split(' ')
  return { date, time, appointmentTime, appointmentDate: date, slotConfigId: '100113' }
}
/**
 * Holds the fields that are the same in all three entries, so an edit here changes each of them.
 * What differs is added after the spread: `id`, `thing`, and either `begunOn` or `visit`. The
 * oldest entry names the order in `thing`, the later ones the specification and the time.
 */
const payment = (orderId: string, appointmentTime: string) => ({
  scene: 'order', primaryAction: `/pagesOrder/orderDetail?orderId=${orderId}`, secondaryAction: '/pages/home/home',
  retryAction: `/pagesOrder/orderDetail?orderId=${orderId}`, extra: { amount: 128, appointmentTime }, payChannel: 'WECHAT',
  amount: 128, way: 'app', number: orderId, user: '1', stage: 'opened', patience: 15,
})
/**
 * `lostAddress` is spread last and brings what differs between the entries: `shown` is a single
 * number in the older two and a list in the newest, which alone has `begun`. The draft is the same
 * for all.
 */
const others = (lostAddress: { shown: number[] | number, begun?: number }) => ({
  'user:1:unanswered': {
    address: {
      before: ['1', '2', '3'], by: ['address', 'doorNumber', 'contactPerson', 'contactPhone'], whole: 1011322548, time: Date.now(),
      ...lostAddress,
    },
  },
  'draft:1:help': { changes: { content: ['', '想借一把梯子'] } },
})

/**
 * Each entry is a function, so its times count from the moment of the call: `payableUntil` lies 15
 * * 60 * 1000 = 900000 ms ahead, however late the test runs. The held order moves too: the oldest
 * entry has the user inside the value, the later ones in the key, and the newest replaces `marks`
 * by the full order in `wanted`.
 */
export const phoneStorage: Record<string, (booking: Booking) => Record<string, unknown>> = {
  '24 December 2026': ({ orderId, appointmentTime, address }) => ({
    ...others({ shown: -295756718 }),
    'user:1:kept:bookingVisit': { address, value: visitTime(appointmentTime) },
    'service-order:held': { userId: '1', marks: { specificationId: '10012', appointmentTime }, id: orderId },
    'payments': [{
      ...payment(orderId, appointmentTime), id: `${Date.now()}-paq3dq4hwmj`, begunOn: address, thing: `service-order:${orderId}:`,
    }],
  }),
  '25 December 2026': ({ orderId, appointmentTime, visit }) => ({
    ...others({ shown: -295756718 }),
    'user:1:kept:bookingVisit': { visit, value: visitTime(appointmentTime) },
    'user:1:service-order:held': { visit, value: { marks: { specificationId: '10012', appointmentTime }, id: orderId } },
    'payments': [{
      ...payment(orderId, appointmentTime), id: `${Date.now()}-bp8604bju6s`, visit, thing: `service-order:10012:${appointmentTime}:`,
    }],
  }),
  '1 January 2027': ({ orderId, appointmentTime, visit }) => ({
    ...others({ shown: [856004049, -1822058573, 29264221, 1399267415], begun: Date.now() }),
    'user:1:kept:bookingVisit': { visit, value: visitTime(appointmentTime) },
    'user:1:unpaidOrders': [{
      kind: 'service-order', thing: '1001', numbers: [orderId, orderId], text: `日常保洁 3小时 ${appointmentTime}`, amount: 128,
      payableUntil: Date.now() + 15 * 60 * 1000,
    }],
    'user:1:service-order:held': {
      visit,
      value: {
        id: orderId,
        wanted: {
          addressLatitude: 30.2084, addressLongitude: 120.2103, addressId: '1', userId: '1', menuId: '101', serviceMenuName: '日常保洁',
          serviceId: '1001', specificationId: '10012', serviceName: '日常保洁', contactPerson: '王晓梅', contactPhone: '13800000001',
          address: '浙江省杭州市滨江区听雨路78号江畔云庭 西兴街道 3幢1单元1202室', appointmentTime, appointmentDate: appointmentTime.split(' ')[0],
          slotConfigId: '100113', prepayment: 128, appointmentStatus: '1', remark: '', payStatus: '1', orderMoney: 128, realMoney: 128,
          userCouponId: '',
        },
      },
    },
    'payments': [{
      ...payment(orderId, appointmentTime), id: `${Date.now()}-vhm7wj992u`, visit, thing: `service-order:10012:${appointmentTime}:`,
    }],
  }),
}
