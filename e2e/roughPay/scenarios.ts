/*
 * Describes each way of paying in the app as one entry of a table: how the sandbox is prepared and
 * where the resident starts, which element to tap next on each page, how a screen tells paid from
 * unpaid, and how the server's records count it. The runner calls `open` once, before it counts
 * what is already paid, and then compares `isPaid` with `paid` at each look. The tap helpers keep
 * no state: they read the page afresh and return one element, so a reload or a failed tap just
 * leads to the same step again. A helper that finds nothing costs one turn, because the runner
 * catches the timeout.
 */
import dayjs from 'dayjs'
import type { Locator } from '@playwright/test'
import type { VenueReservation } from '../../src/features/venues/api/venue.ts'
import { addCard, cardsOf } from '../../sandbox/features/serviceOrders/cardOrders.ts'
import { chargeOrdersOf } from '../../sandbox/features/servicePoint/chargeOrders.ts'
import { childcareEnrollmentsOf } from '../../sandbox/features/childcare/childcare.ts'
import { feePaymentsOf } from '../../sandbox/features/fees/propertyFees.ts'
import { bookOrder, serviceOrdersOf } from '../../sandbox/features/serviceOrders/serviceOrders.ts'
import { rentBookingsOf } from '../../sandbox/features/venues/venueRent.ts'
import { venueReservationsOf } from '../../sandbox/features/venues/venueReservations.ts'
import { balanceOf } from '../../sandbox/features/payment/wallet.ts'
import { washCarOrdersOf } from '../../sandbox/features/washCar/washCarOrders.ts'
import { washPackagesOf } from '../../sandbox/features/washCar/washCarPackages.ts'
import { conversationsOf } from '../../sandbox/sites/assistant.ts'
import type { World } from '../../sandbox/world.ts'
import type { Screen } from './screen.ts'

/**
 * A uniform view of the different order records. `made` builds new objects at each call, so the
 * runner can keep an earlier list and later compare its states by `number`.
 */
export interface MadeOrder {
  state: 'unpaid' | 'paid' | 'cancelled'
  /** The number of its payments. */
  number: string
  /** All that the resident has chosen in the form. If they choose the same again, the app must find the order. */
  choice: string
  /**
   * Where it is set, it is also part of `choice`, so the same goods with another coupon are
   * another choice.
   */
  coupon?: string
  /** What the order is for, such as an hour at an address. Without this, all orders of the run are for the same thing. */
  thing?: string
  /** Bookings are for the same thing if their hours overlap. */
  hours?: [from: string, to: string]
  /** True if the server can't cancel the order, so it may stay unpaid. */
  staysUnpaid?: boolean
}

/**
 * The keys of `pay` and `isPaid` are page paths without a leading slash or a query, while `open`
 * and `orders` give addresses with a leading slash. The resident adds the slash and cuts off the
 * query before comparing the two.
 */
export interface Scenario {
  /**
   * Prepares the world and returns the start address. It may add an order at each call, so it must
   * run once per run, and before the runner counts the payments that exist already.
   */
  open: (world: World) => string
  /** Adds orders that the app must leave alone: a paid one for the same thing, and an unpaid one for another thing at the same price. */
  addEarlierOrders?: (world: World) => void
  /** A pattern for the paths of the calls that may fail. */
  calls: RegExp
  /** The number of paid orders in the server's records. */
  paid: (world: World) => number
  /** The resident's orders of this kind, or undefined if each try to pay may make its own order. */
  made: ((world: World) => MadeOrder[]) | undefined
  /** For each page: the name of the next button on the way to the cashier, or a function that returns the next element to tap. */
  pay: Record<string, string | ((top: Locator, screen: Screen, method: string) => Promise<Locator>)>
  /** Returns undefined if the page doesn't say whether the order is paid. */
  isPaid: Record<string, (screen: Screen, tried: boolean) => boolean | undefined>
  /** The address of the resident's orders, if the first page doesn't show orders. */
  orders?: string
  onlineOnly?: boolean
  /**
   * If the resident closes the payment app, the runner may close the open payments and delete the
   * order, but only for scenarios with this mark.
   */
  isMadeByPaying?: boolean
  /** The provider may report the payment to the server up to two minutes late. */
  isLate?: boolean
}

/**
 * An empty negative lookahead fails at every position. As the `unpaid` pattern of `readPaid`, it
 * lets a page say "paid" or nothing, but not "unpaid".
 */
const never = /(?!)/
/**
 * The paid pattern wins if both match: a list with one completed and one cancelled order of the
 * service reads as paid. If neither matches, the result is undefined, and the runner then compares
 * nothing.
 */
export const readPaid = (field: 'title' | 'cards' | 'text', paid: RegExp, unpaid: RegExp) => (screen: Screen) => {
  // `flat` lets a single string and a list of cards take the same path. Each card is tested alone,
  // so a pattern can't join the state of one card to the title of the next. The patterns must not
  // have the `g` flag, because `test` would then remember its position between calls.
  const isSaid = (word: RegExp) => [screen[field]].flat().some(text => word.test(text))
  return isSaid(paid) || (isSaid(unpaid) ? false : undefined)
}
/**
 * A form shows no order, so it can't prove a payment. It counts as "not paid" only when the
 * resident has tried to pay and the form is idle without a hint; before that, it says nothing.
 */
export const readForm = ({ busy, hint }: Screen, tried: boolean) => tried && !busy && !hint ? false : undefined

/** Returns a function that lists the resident's orders. */
const listMade = <Order extends { userId: string }>(ordersOf: (world: World) => Order[], read: (order: Order) => MadeOrder) =>
  (world: World) => ordersOf(world).filter(({ userId }) => userId === '1').map(read)
/**
 * Every status that isn't named counts as paid, even undefined: with '1' as unpaid and ['0'] as
 * cancelled, '3' gives 'paid'. A further status without a payment must therefore be added to one
 * of the two arguments.
 */
const stateOf = (status: string | undefined, unpaid: string, cancelled: string[]) =>
  status === unpaid ? 'unpaid' : cancelled.includes(status!) ? 'cancelled' : 'paid'
/** Only the first day of a pass counts, because a run that begins a second pass later has only single tickets. */
const hoursOf = ({ reservationDate, startTime, endTime }: Partial<VenueReservation>): [string, string] =>
  [`${reservationDate} ${startTime || '00:00'}`, `${reservationDate} ${endTime || '24:00'}`]

/**
 * `id` goes into the booking, `serviceId` into the address of the service's page, and `title`
 * finds the order in lists. The card patterns of `serviceOrder` repeat the title, so they must
 * change with it.
 */
const service = { id: '10061', title: '卫生间深度保洁', serviceId: '1006' }
/**
 * Adds a new unpaid order at each call and returns its id. The digits in the format aren't date
 * tokens, so dayjs copies "13:00-14:00" as it stands. It is the same hour, two days ahead, that
 * `chooseVisit` picks in the form.
 */
const book = (world: World) => bookOrder(world, '1', service.id, {
  contactPerson: '王晓梅', contactPhone: '13800000001', address: '江畔云庭1幢101室',
  appointmentDate: dayjs().add(2, 'day').format('YYYY-MM-DD'), appointmentTime: dayjs().add(2, 'day').format('YYYY-MM-DD 13:00-14:00'),
}).id
const paidOrder = /待服务|服务中|待评价|已完成/
/**
 * A cancelled order reads as unpaid, so showing one after the server has taken the money counts as
 * a difference.
 */
const unpaidOrder = /待支付|已取消/
/**
 * Shared by the scenarios that pay for this service. Spreading is shallow, so a scenario that adds
 * a page to `isPaid` must spread `serviceOrder.isPaid` again, or it loses the two pages below.
 */
const serviceOrder = {
  calls: /benefit\/userOrder(\/pay|\/cancel\w*|\/\d+)?(\?|$)/,
  // This counts by `payStatus`, whereas `made` derives the state from `appointmentStatus`. Paid
  // orders that the sandbox has from the beginning don't matter, because the runner subtracts the
  // count at the start.
  paid: (world: World) => serviceOrdersOf(world).filter(({ userId, payStatus }) => userId === '1' && payStatus === '3').length,
  made: listMade(serviceOrdersOf, ({ id, appointmentStatus, userCouponId, appointmentTime, address, specificationId, remark }) => ({
    state: stateOf(appointmentStatus, '1', ['0']), number: id, coupon: userCouponId, thing: `${appointmentTime} ${address}`,
    choice: [specificationId, appointmentTime, address, remark, userCouponId].join(' '),
  })),
  isPaid: {
    'pagesOrder/orderDetail': readPaid('title', paidOrder, unpaidOrder),
    'pages/car/order': readPaid('cards', /(待服务|服务中|待评价|已完成) 卫生间深度保洁/, /(待支付|已取消) 卫生间深度保洁/),
  },
}
/**
 * The list may hold other orders, so the title picks the article. If several match, `tap` takes
 * the first.
 */
const payVisit = async (top: Locator) => top.locator('article').filter({ hasText: service.title }).getByRole('button', { name: '去支付' })

/** The unpaid booking of 1号羽毛球场. */
const reservationId = '3100'
/**
 * `made` lists all of the resident's bookings, so that a second booking is noticed, while `paid`
 * and the list pattern look at booking 3100 alone.
 */
const venue = {
  calls: /communityNewVenue\w*Reservation\//,
  // A second payment for the same booking doesn't raise this count. The runner notices it from the
  // payments themselves, because it takes the larger of the two numbers.
  paid: (world: World) => venueReservationsOf(world).filter(({ id, payStatus }) => id === reservationId && payStatus === '3').length,
  made: listMade(venueReservationsOf, ({ id, reservationType, status, userCouponId, newVenueId, detailId, packageId, ...booking }) => ({
    state: stateOf(status, '1', ['4', '6']), number: reservationType + id, coupon: userCouponId as string, hours: hoursOf(booking),
    choice: [reservationType, newVenueId, detailId, packageId, ...hoursOf(booking), userCouponId].join(' '),
  })),
  isPaid: {
    'pagesProperty/venueRent/reservationResult': readPaid('title', /待使用|使用中/, /待支付|待付款|取消/),
    'pages/car/order': readPaid('text', /3100 (待使用|使用中)/, /3100 (待支付|已取消)/),
  },
}
/**
 * Takes two turns: the first taps the tab while it isn't selected, and the next one finds the pay
 * button. The button is sought only in a page whose tab is selected, so an order under another tab
 * isn't paid by mistake.
 */
export async function payVenue(top: Locator) {
  // The tab is sought from the whole page because `has` searches inside each match of `top`. A
  // locator that began with `top` would look for a top page within the top page and find nothing.
  const tab = (selected: boolean) => top.page().getByRole('tab', { name: '共享空间', selected })
  return await tab(false).count() ? tab(false) : top.filter({ has: tab(true) }).getByRole('button', { name: '去支付' })
}

/** The prepaid card 陪诊安心卡. */
const packageId = '6'
/**
 * `number` must be the number that the payments carry, hence the prefix: the runner compares it
 * with the provider's number when the server closes an order.
 */
const card = {
  calls: /benefit\/servicePackageOrder/,
  paid: (world: World) => cardsOf(world)
    .filter(card => card.userId === '1' && card.packageId === packageId && card.payStatus === '3').length,
  made: listMade(cardsOf, ({ id, payStatus, packageId, buyQuantity }) => ({
    state: stateOf(payStatus, '1', ['2']), number: `card${id}`, choice: `${packageId} ${buyQuantity}`,
  })),
  isPaid: {
    'pagesOrder/cardOrder/orderDetail': readPaid('title', /已完成/, unpaidOrder),
    'pages/car/order': readPaid('cards', /已完成 陪诊安心卡/, /(待支付|已取消) 陪诊安心卡/),
  },
}
/**
 * `count` doesn't wait. If the tab is missing or already selected, it gives 0 and the button of
 * the card's order is next.
 */
async function payCard(top: Locator) {
  const cards = top.getByRole('tab', { name: '卡券订单', selected: false })
  return await cards.count() ? cards : top.locator('article').filter({ hasText: '陪诊安心卡' }).getByRole('button', { name: '去支付' })
}
/**
 * The deadline is 15 × 60000 = 900000 ms after the start, which is longer than the 600000 ms that
 * a run may last.
 */
const addCardOrder = (world: World) =>
  addCard(world, '1', packageId, { orderMoney: 398, payStatus: '1', payBefore: Date.now() + 15 * 60000 }).id

/**
 * Handles three states of the form, the latest first: a price on the button means that the form
 * can be sent, an open time picker is filled in, and otherwise the picker is opened.
 */
export async function chooseVisit(top: Locator, { text }: Screen) {
  if (/去支付 ¥/.test(text)) return top.getByRole('button', { name: /^去支付/ })
  if (!await top.locator('.appointment-time').isVisible()) return top.getByText('请选择上门时间')
  // These two taps are made here, so they are neither doubled nor counted for the troubles that
  // follow a certain tap. Only the returned element goes through the resident's `tap`. The day
  // comes first, and then the hour within it.
  await top.getByRole('tab', { name: '后天' }).tap({ timeout: 3000 })
  await top.getByRole('button', { name: '13:00-14:00' }).tap({ timeout: 3000 })
  return top.getByRole('button', { name: '确定' })
}

const findFirstOrder = async (top: Locator) => top.locator('article').first()
/**
 * Set once, when the module loads. It is the beginning of today's order numbers, so the list
 * patterns, which add the remaining digits, pass over washes from other days.
 */
const washNumber = `WC${dayjs().format('YYYYMMDD')}`
/**
 * Goes by what the page shows now: the way of washing, if it is offered, then the package, and
 * then the payment. The first match decides, even if a later one is also there.
 */
async function chooseWash(top: Locator) {
  const ways = top.getByRole('radio', { name: '立即洗车' })
  if (await ways.count()) return ways.first()
  return await top.getByText('选择套餐').count() ? top.getByText('选择套餐') : top.getByRole('button', { name: '选择支付方式' })
}

/** The resident opens the earlier conversation from the list, because the assistant starts with a new conversation. */
async function payInConversation(top: Locator) {
  // The first visible step wins, so the order of the list matters. `exact` is needed because the
  // conversation's title is also part of the service's full title. `last` and `first` narrow the
  // matches to one element, because `isVisible` throws if a locator matches several.
  const steps = [
    top.getByText('深度保洁', { exact: true }), top.getByRole('link', { name: '支付 ¥' }).last(),
    top.getByRole('button', { name: '去支付' }).first(), top.getByRole('button', { name: '优享服务' }),
  ]
  for (const step of steps) if (await step.isVisible()) return step
  // Nothing of the conversation is visible, so the list of earlier conversations has to be opened
  // first.
  return top.getByRole('button', { name: '历史记录' })
}

/**
 * Returns a step for `pay` that fills in one field and then leads to the button.
 */
const fill = (placeholder: string, value: string, button: string) => async (top: Locator) => {
  const field = top.getByPlaceholder(placeholder)
  // Text that is already there stays, so a repeated turn doesn't type again. If the field is
  // missing, the read fails after three seconds and the turn ends.
  if (!await field.inputValue({ timeout: 3000 })) await field.fill(value)
  return top.getByRole('button', { name: button })
}

/**
 * A ready, unpaid enrollment for the run that starts from the records. Its `packageId` must be the
 * one in the address of the enrollment form, because `childcare.paid` counts by it in both
 * scenarios.
 */
const enrollment = {
  classId: '12', className: '苗苗班', packageId: '121', packageName: '全日托月卡', packagePrice: 2680, priceUnit: '月',
  enrollNo: 'TY20260901009', userId: '1', status: '01', payStatus: '1', createTime: '2026-09-01 10:00:00',
}
const childcareRecords = '/pagesChildcare/pages/my-records?tab=enrollment'
/**
 * The payments carry the enrollment's number with other letters in front: TY20260901009 becomes
 * ZF20260901009. Any `payStatus` but '3' counts as unpaid here, so no enrollment is listed as
 * cancelled.
 */
const childcare = {
  calls: /childcare\/enrollment/,
  paid: (world: World) => childcareEnrollmentsOf(world)
    .filter(({ packageId, payStatus }) => packageId === enrollment.packageId && payStatus === '3').length,
  made: listMade(childcareEnrollmentsOf, ({ enrollNo, payStatus, className, packageName, remark }) => ({
    state: payStatus === '3' ? 'paid' : 'unpaid', number: enrollNo!.replace('TY', 'ZF'), staysUnpaid: true,
    choice: [className, packageName, remark].join(' '),
  })),
  pay: { 'pagesChildcare/pages/enrollment-success': '去支付', 'pagesChildcare/pages/my-records': '去支付' },
  isPaid: {
    'pagesChildcare/pages/enrollment-success': readPaid('text', /支付状态 已支付/, /支付状态 待支付/),
    'pagesChildcare/pages/my-records': readPaid('cards', /全日托月卡.*支付状态 已支付/, /全日托月卡.*支付状态 待支付/),
  },
  onlineOnly: true,
}

/**
 * Finds the step of the form from the text of the latest look, and returns the one tap that brings
 * it further.
 */
async function enrol(top: Locator, { text }: Screen) {
  const next = top.getByRole('button', { name: '下一步' })
  // The last step. The agreement must be ticked before the button is used, which takes a turn of
  // its own. `tap` hits the middle of an element, so the icon is the target and not the whole
  // checkbox with its label.
  if (text.includes('确认报名信息')) {
    const agreement = top.getByRole('checkbox')
    const isAgreed = await agreement.getAttribute('aria-checked') === 'true'
    return isAgreed ? top.getByRole('button', { name: /^提交并支付/ }) : agreement.locator('.van-checkbox__icon')
  }
  // The open picker lies over the form, so it is confirmed before the fields below are looked at.
  if (await top.locator('.van-picker').isVisible()) return top.getByRole('button', { name: '确认' })
  // A step that doesn't ask for the date of birth needs no input from the resident.
  if (!text.includes('出生日期')) return next
  // `fill` replaces the content, so doing this again in the next turn, after the date is chosen,
  // changes nothing.
  for (const [placeholder, value] of [['请输入宝宝姓名', '李豆豆'], ['请输入家长姓名', '王晓梅'], ['请输入手机号', '13800000001']]) {
    await top.getByPlaceholder(placeholder).fill(value, { timeout: 3000 })
  }
  // The placeholder is in the text only while no date is chosen. Tapping it opens the picker that
  // the check above confirms in the next turn.
  return text.includes('请选择出生日期') ? top.getByText('请选择出生日期') : next
}

/**
 * The first turn selects the way to pay and the next one pays. Only the first three characters
 * must be in the label: 余额支付 is sought as 余额支.
 */
async function payByChannel(top: Locator, _: Screen, method: string) {
  const way = top.getByRole('radio').filter({ hasText: method.slice(0, 3) })
  return await way.getAttribute('aria-checked') === 'true' ? top.getByRole('button', { name: '立即支付' }) : way
}

/**
 * Makes an order that is itself paid but has one unpaid extra of 45 yuan. The count of paid orders
 * is no help here, so the scenario counts paid extras.
 */
function agreeOnMore(world: World) {
  const id = book(world)
  const order = serviceOrdersOf(world).find(order => order.id === id)!
  const createTime = dayjs().format('YYYY-MM-DD HH:mm:ss')
  const more = { id: `${order.id}01`, orderId: order.id, adjustmentAmount: 45, realMoney: 45, reason: '1', payStatus: '1', createTime }
  // Changes the booked record in place, so the server sees the extra when the app asks for the
  // order.
  Object.assign(order, { appointmentStatus: '4', payStatus: '3', priceAdjustments: [more] })
  return order.id
}

/** `amount` is in yuan. */
const extraPayment = (amount: number): Pick<Scenario, 'calls' | 'paid' | 'made' | 'isLate'> => ({
  calls: /servicePriceAdjustments|userOrder\/(confirm|editApp|applyRef)\w*/,
  // The amount tells this extra from others in the sandbox, so it must equal what the scenario
  // makes the resident pay. Statuses '3' and '4' both count as paid, and an extra without a status
  // doesn't.
  paid: world => serviceOrdersOf(world).flatMap(({ priceAdjustments }) => priceAdjustments)
    .filter(({ adjustmentAmount, payStatus }) => adjustmentAmount === amount && ['3', '4'].includes(payStatus ?? '')).length,
  made: undefined,
  isLate: true,
})
/**
 * A toast soon disappears, so its absence says nothing: `||` turns false into undefined.
 */
const readSuccessToast = ({ toast }: Screen) => toast.includes('支付成功') || undefined

/**
 * Opens the dialog, enters the amount, picks a reason and pays, with one returned tap per turn.
 */
async function agreeWithWorker(top: Locator) {
  const amount = top.getByPlaceholder('请输入金额')
  if (!await amount.isVisible()) return top.getByRole('button', { name: '补差价' })
  // The list of reasons is sought from the whole page, in the host of the dialogs. While it is
  // open, it comes before the form beneath it.
  const reasons = top.page().locator('.dialog-host').getByRole('button', { name: '更换配件' })
  if (await reasons.isVisible()) return reasons
  // Must stay equal to the amount given to `extraPayment`, or `paid` would not count the payment.
  await amount.fill('45', { timeout: 3000 })
  const reason = top.getByPlaceholder('请选择补差价原因')
  // The field is empty until a reason is chosen, and tapping it opens the list.
  return await reason.inputValue({ timeout: 3000 }) ? top.getByRole('dialog').getByRole('button', { name: '去支付' }) : reason
}
/**
 * Changes the first visit that was booked with a card. The sandbox must contain one.
 * `Object.assign` returns the same record, so callers can read its id.
 */
function visitByCard(world: World) {
  const visit = serviceOrdersOf(world).find(({ singleVisitCardId }) => singleVisitCardId)!
  return Object.assign(visit, { appointmentStatus: '4' })
}

/** Moves a visit to five hours from now, because changing or cancelling it then costs a fee. */
function delayToSoon(world: World) {
  const order = serviceOrdersOf(world)
    .find(({ userId, orderMethod, appointmentStatus }) => userId === '1' && orderMethod === '2' && appointmentStatus === '6')!
  // Date and hour come from the same moment, so they stay together past midnight: at 21:30 the
  // visit moves to the next day, 02:00-02:59.
  const time = dayjs().add(5, 'hour')
  return Object.assign(order, {
    appointmentStatus: '3', appointmentDate: time.format('YYYY-MM-DD'), appointmentTime: time.format('YYYY-MM-DD HH:00-HH:59'),
  }).id
}
/**
 * Like `chooseVisit`, but for an existing order: the visible day tab shows that the picker is
 * open.
 */
async function chooseDate(top: Locator) {
  const day = top.getByRole('tab', { name: '后天' })
  if (!await day.isVisible()) return top.getByRole('button', { name: '修改上门时间' })
  await day.tap({ timeout: 3000 })
  await top.getByRole('button', { name: '13:00-14:00' }).tap({ timeout: 3000 })
  return top.getByRole('button', { name: '确定' })
}
/**
 * Serves both the order's page and the refund form. Without a field for the reason, it must be the
 * order's page, where the request begins.
 */
async function requestRefund(top: Locator) {
  const reason = top.getByPlaceholder('请选择退款原因')
  if (!await reason.count()) return top.getByRole('button', { name: '申请退款' })
  // Any reason will do, so the first one in the open list is taken.
  const reasons = top.page().locator('.dialog-host').getByRole('button').first()
  if (await reasons.isVisible()) return reasons
  return await reason.inputValue({ timeout: 3000 }) ? top.getByRole('button', { name: '提交' }) : reason
}

/**
 * Looks the booking up again at each call, so `open` and `paid` must find the same one: the
 * resident's first in the records.
 */
const rentedVenue = (world: World) => rentBookingsOf(world).find(({ userId }) => userId === '1')!

/**
 * The plan picks an entry by its key, and the table of changing scenarios is read with the same
 * key.
 */
export const scenarios: Record<string, Scenario> = {
  'service': {
    ...serviceOrder,
    open: world => `/pagesOrder/orderDetail?orderId=${book(world)}`,
    pay: { 'pagesOrder/orderDetail': '去支付', 'pages/car/order': payVisit },
  },
  'service-tab': {
    ...serviceOrder,
    // The comma runs the booking for its effect and returns only the address, because the resident
    // must find the order in the list.
    open: world => (book(world), '/pages/car/order'),
    pay: { 'pagesOrder/orderDetail': '去支付', 'pages/car/order': payVisit },
  },
  'service-booking': {
    ...serviceOrder,
    // No order exists at the start; the form makes it. The form can't show a payment, so a
    // resident who knows that the money was taken goes to `orders` instead of paying again.
    open: () => `/pagesSub/service/service-list/detail?id=${service.serviceId}`,
    pay: {
      'pagesSub/service/service-list/detail': '立即预约', 'pagesOrder/pay/index': chooseVisit, 'pagesOrder/orderDetail': '去支付',
      'pages/car/order': payVisit,
    },
    isPaid: { ...serviceOrder.isPaid, 'pagesOrder/pay/index': readForm },
    orders: '/pages/car/order',
  },
  'service-page': {
    ...serviceOrder,
    // This page pays without the app's dialog for the order. In its `isPaid`, the lookahead keeps
    // the note 已支付的请稍候, which only asks people who have paid to wait, from reading as paid.
    open: world => `/pagesOrder/pay/pay?orderId=${book(world)}`,
    pay: { 'pagesOrder/pay/pay': payByChannel, 'pagesOrder/orderDetail': '去支付' },
    isPaid: { ...serviceOrder.isPaid, 'pagesOrder/pay/pay': readPaid('text', /待服务|已支付(?!的)/, /支付剩余时间/) },
    onlineOnly: true,
  },
  'difference': {
    // `made` is undefined here, so the runner sees an empty list: the server closes no order in
    // this run, and no repeated order is looked for.
    open: world => `/pagesOrder/orderDetail?orderId=${agreeOnMore(world)}`,
    calls: /servicePriceAdjustments\//,
    paid: world => serviceOrdersOf(world).flatMap(({ priceAdjustments }) => priceAdjustments)
      .filter(({ adjustmentAmount, payStatus }) => adjustmentAmount === 45 && payStatus === '3').length,
    made: undefined,
    pay: { 'pagesOrder/orderDetail': '去支付', 'pagesOrder/makePricePay': payByChannel },
    isPaid: { 'pagesOrder/orderDetail': readPaid('text', /订单状态 已支付/, /订单状态 待支付/), 'pagesOrder/makePricePay': readForm },
    onlineOnly: true,
  },
  'difference-by-card': {
    ...extraPayment(45),
    // Starts at the card's page, not at the visit. That page tells of the payment only by a toast,
    // so the resident may learn of it on the visit's page instead.
    open: world => (visitByCard(world), '/pagesOrder/cardOrder/orderDetail?orderId=882'),
    pay: {
      'pagesOrder/cardOrder/orderDetail': agreeWithWorker, 'pagesOrder/makePricePay': payByChannel,
      'pagesOrder/orderDetail': agreeWithWorker,
    },
    isPaid: {
      'pagesOrder/cardOrder/orderDetail': readSuccessToast,
      'pagesOrder/orderDetail': readPaid('text', /订单状态 已支付/, never), 'pagesOrder/makePricePay': readForm,
    },
    onlineOnly: true,
  },
  'difference-by-visit': {
    ...extraPayment(45),
    open: world => `/pagesOrder/orderDetail?orderId=${visitByCard(world).id}`,
    pay: { 'pagesOrder/orderDetail': agreeWithWorker, 'pagesOrder/makePricePay': payByChannel },
    isPaid: { 'pagesOrder/orderDetail': readPaid('text', /订单状态 已支付/, never), 'pagesOrder/makePricePay': readForm },
    onlineOnly: true,
  },
  'new-date': {
    ...extraPayment(10),
    open: world => `/pagesOrder/orderDetail?orderId=${delayToSoon(world)}`,
    pay: { 'pagesOrder/orderDetail': chooseDate },
    isPaid: { 'pagesOrder/orderDetail': readPaid('text', /订单状态 已支付/, never) },
  },
  'refund-fee': {
    ...extraPayment(10),
    // Once the fee is paid, the form may refuse another request. That refusal reads as paid;
    // otherwise the usual rule for forms applies.
    open: world => `/pagesOrder/refundCom?orderId=${delayToSoon(world)}`,
    pay: { 'pagesOrder/refundCom': requestRefund, 'pagesOrder/orderDetail': requestRefund },
    isPaid: {
      'pagesOrder/orderDetail': readPaid('title', /退款/, /待服务/),
      'pagesOrder/refundCom': (screen, tried) => screen.text.includes('不能申请退款') || readForm(screen, tried),
    },
  },
  'assistant': {
    ...serviceOrder,
    open: (world) => {
      // The payment card in the conversation carries the id of the order booked here, so paying
      // through it raises the same count as paying on the order's page.
      const data = { cardType: 'payment', serviceName: service.title, orderId: book(world), orderMoney: 158 }
      const messages = [{ id: '1', role: 'assistant' as const, messageType: 'widget', content: '', data }]
      // The title must be exactly the text that `payInConversation` looks for.
      conversationsOf(world).unshift({ id: '1', title: '深度保洁', userId: '1', agentType: 'convenience', messages })
      return '/pagesSub/aiCorvi/aiCorvi'
    },
    pay: { 'pagesSub/aiCorvi/aiCorvi': payInConversation, 'pagesOrder/orderDetail': '去支付', 'pages/car/order': payVisit },
    orders: '/pages/car/order',
  },
  'service-point': {
    // The resident types 26.5, and the list of orders shows it as 26.50, which is what the pattern
    // seeks. The list can only confirm the payment, not deny it.
    open: () => '/pagesCharge/servicePoint/pay?servicePointId=1',
    calls: /charge\/order/,
    paid: world => chargeOrdersOf(world).filter(({ userId, payStatus }) => userId === '1' && payStatus === '3').length,
    made: undefined,
    pay: { 'pagesCharge/servicePoint/pay': fill('0.00', '26.5', '立即支付') },
    isPaid: { 'pagesCharge/servicePoint/pay': readForm, 'pages/car/order': readPaid('cards', /交易完成.*26\.50/, never) },
    orders: '/pages/car/order?moduleCode=6',
    isMadeByPaying: true,
  },
  'fees': {
    open: () => '/pagesSub/pfp/pay?houseId=91',
    calls: /pfp(PaymentRecord|HouseBill)\//,
    // Every record counts, whoever paid and whatever its status, because a record stands for a
    // payment here. The runner subtracts those from before the run.
    paid: world => feePaymentsOf(world).length,
    made: undefined,
    pay: { 'pagesSub/pfp/pay': async (top, { text }) => top.getByRole('button', { name: /重新获取金额/.exec(text)?.[0] ?? '立即缴费' }) },
    isPaid: {
      'pagesSub/pfp/pay': readPaid('text', /暂无可结算账单/, /缴费周期/),
      'pagesSub/pfp/history': ({ text }) => text.includes(`缴费时间：${dayjs().format('YYYY-MM-DD')}`) || undefined,
    },
    onlineOnly: true,
  },
  'older-fees': {
    open: () => '/pagesOrder/ropertyPayment/index',
    calls: /propertyPay\//,
    paid: world => feePaymentsOf(world).length,
    made: undefined,
    pay: {
      'pagesOrder/ropertyPayment/index': async top => top.getByText('3幢1单元1202室'),
      'pagesOrder/ropertyPayment/detail': async (top) => {
        // Only the first bill is needed. It is ticked in one turn, and the button follows in the
        // next.
        const bill = top.getByRole('checkbox').first()
        return await bill.getAttribute('aria-checked') === 'true' ? top.getByRole('button', { name: '立即缴费' }) : bill
      },
      'pagesOrder/ropertyPayment/pay': '立即缴费',
      'pagesOrder/ropertyPayment/makePricePay': payByChannel,
    },
    isPaid: { 'pagesOrder/ropertyPayment/makePricePay': readForm, 'pagesOrder/ropertyPayment/result': readPaid('title', /支付成功/, never) },
    onlineOnly: true,
  },
  'rent': {
    open(world) {
      // Makes an existing booking unpaid again instead of adding one, with 15 minutes left to pay.
      Object.assign(rentedVenue(world), { status: '0', payStatus: '1', payBefore: Date.now() + 15 * 60000 })
      return '/pagesProperty/venueRent/apply-list'
    },
    calls: /communityNewVenueReservation\//,
    // Gives 0 or 1, since it looks at this one booking; further payments show up only in the
    // runner's count of the money taken.
    paid: world => Number(rentedVenue(world).payStatus === '3'),
    made: listMade(rentBookingsOf, ({ orderId, status, userCouponId, newVenueId, payType, purpose, ...booking }) => ({
      state: stateOf(status, '0', ['3', '4']), number: orderId, coupon: userCouponId, hours: hoursOf(booking),
      choice: [newVenueId, payType, purpose, ...hoursOf(booking), userCouponId].join(' '),
    })),
    pay: { 'pagesProperty/venueRent/apply-list': '去支付', 'pages/car/order': async top => top.getByText('场地租借') },
    isPaid: { 'pagesProperty/venueRent/apply-list': readPaid('cards', /预约中/, /待支付/) },
  },
  'venue': {
    ...venue,
    open: () => `/pagesProperty/venueRent/reservationResult?orderId=${reservationId}`,
    pay: { 'pagesProperty/venueRent/reservationResult': '去支付', 'pages/car/order': '去支付' },
  },
  'venue-tab': {
    ...venue,
    open: () => '/pages/car/order?moduleCode=3',
    pay: { 'pagesProperty/venueRent/reservationResult': '去支付', 'pages/car/order': payVenue },
  },
  'card': {
    ...card,
    open: world => `/pagesOrder/cardOrder/orderDetail?orderId=${addCardOrder(world)}`,
    pay: { 'pagesOrder/cardOrder/orderDetail': '去支付', 'pages/car/order': payCard },
  },
  'card-tab': {
    ...card,
    // The order is added for its effect. `payCard` copes with either tab being open when the list
    // appears.
    open: world => (addCardOrder(world), '/pages/car/order?moduleCode=1'),
    pay: { 'pagesOrder/cardOrder/orderDetail': '去支付', 'pages/car/order': payCard },
  },
  'card-buying': {
    ...card,
    isLate: true,
    // Nothing is ordered yet: the purchase form makes the order, and the package's id goes into
    // the address as `couponId`.
    open: () => `/pagesOrder/card/purchaseCard?couponId=${packageId}`,
    pay: { 'pagesOrder/card/purchaseCard': '去支付', 'pagesOrder/cardOrder/orderDetail': '去支付', 'pages/car/order': payCard },
    isPaid: { ...card.isPaid, 'pagesOrder/card/purchaseCard': readForm },
    orders: '/pages/car/order?moduleCode=1',
  },
  'wash': {
    // The pages for starting and running the machine read as paid whatever they show, so merely
    // being there before a payment would be reported as a difference.
    open: () => '/pagesSub/washCar/detail?machineno=100001',
    calls: /serviceWashCar(Order|Device)\//,
    // Goes by the time of payment, while `made` goes by `payStatus`.
    paid: world => washCarOrdersOf(world).filter(({ userId, paidAt }) => userId === '1' && paidAt).length,
    made: listMade(washCarOrdersOf, ({ orderNo, payStatus, couponId, washCarType }) => ({
      state: stateOf(payStatus, '0', ['9']), number: orderNo!, coupon: couponId, staysUnpaid: true, choice: `${washCarType} ${couponId}`,
    })),
    pay: {
      'pagesSub/washCar/detail': chooseWash, 'pagesSub/washCar/orderDetail': '去支付',
      'pages/car/order': async top => top.locator('article').filter({ hasText: washNumber }),
    },
    isPaid: {
      'pagesSub/washCar/detail': (screen, tried) => screen.text.includes('洗车进行中') || readForm(screen, tried),
      'pagesSub/washCar/orderDetail': readPaid('title', /已支付|运行中|已完成/, /待付款/),
      'pagesSub/washCar/starting': () => true,
      'pagesSub/washCar/running': () => true,
      'pagesSub/washCar/finished': readPaid('title', /洗车完成/, never),
      'pages/car/order': readPaid('cards', new RegExp(`${washNumber}\\d+ (已支付|运行中|已完成)`), new RegExp(`${washNumber}\\d+ 待付款`)),
    },
    orders: '/pages/car/order?moduleCode=5',
  },
  'wash-package': {
    open: () => '/pagesSub/washCar/packageOrderBuyDetail',
    // Runs before `open`, and the runner notes the state of both orders. If the unpaid one is paid
    // later, the app has taken the order of another thing.
    addEarlierOrders(world) {
      const order = { userId: '1', payAmount: 60, createTime: '2026-09-01 10:00:00' }
      // The list patterns ask for WP and digits, so the number earlier1 keeps the paid package
      // from passing for the one bought in this run. Both cost 60, so the price can't tell them
      // apart.
      washPackagesOf(world).push(
        { ...order, id: '801', orderNo: 'earlier1', payStatus: '1', packageName: '外观 5 次卡' },
        { ...order, id: '802', orderNo: 'earlier2', payStatus: '0', packageName: '内饰 2 次卡' },
      )
    },
    calls: /serviceWashCarPackageOrder\//,
    // Includes the earlier paid package. The runner counts after adding it, so the run begins at 1
    // and a single purchase gives 2.
    paid: world => washPackagesOf(world).filter(({ userId, payStatus }) => userId === '1' && payStatus === '1').length,
    made: listMade(washPackagesOf, ({ orderNo, payStatus, couponId, packageName }) => ({
      state: stateOf(payStatus, '0', []), number: orderNo!, coupon: couponId, staysUnpaid: true, choice: `${packageName} ${couponId}`,
    })),
    pay: {
      'pagesSub/washCar/packageOrderBuyDetail': async (top) => {
        // Matches only while the package isn't selected, so once it is chosen, the count is 0 and
        // the button comes next.
        const offer = top.getByRole('radio', { name: '外观 5 次卡', checked: false })
        return await offer.count() ? offer : top.getByRole('button', { name: '立即购买' })
      },
      'pagesSub/washCar/packageOrder': findFirstOrder,
    },
    isPaid: {
      'pagesSub/washCar/packageOrderBuyDetail': readForm,
      'pagesSub/washCar/packageOrder': readPaid('text', /WP\d+ 已支付 外观 5 次卡/, /WP\d+ 待付款 外观 5 次卡/),
    },
    orders: '/pagesSub/washCar/packageOrder',
  },
  'childcare': {
    ...childcare,
    open: () => '/pagesChildcare/pages/enrollment?classId=12&packageId=121',
    pay: { ...childcare.pay, 'pagesChildcare/pages/enrollment': enrol },
    isPaid: { ...childcare.isPaid, 'pagesChildcare/pages/enrollment': readForm },
    orders: childcareRecords,
  },
  'childcare-records': {
    ...childcare,
    // Adds a copy, because the server changes the record when it is paid and the constant must
    // stay unpaid for later runs.
    open: world => (childcareEnrollmentsOf(world).unshift({ ...enrollment }), childcareRecords),
  },
  'recharge': {
    open: () => '/pagesSub/mime/wallet/recharge',
    calls: /recharge\/order/,
    // The balance is 511 yuan at first, and the resident adds 60.
    paid: world => Math.round((Number(balanceOf(world, '1')) - 511) / 60),
    made: undefined,
    pay: { 'pagesSub/mime/wallet/recharge': fill('请输入自定义充值金额', '60', '立即充值') },
    isPaid: Object.fromEntries(['recharge', 'wallet'].map(page => [`pagesSub/mime/wallet/${page}`, ({ text }: Screen) => {
      // Skips the whole match and takes the number. Without a match, the empty list leaves
      // `balance` undefined, and the page says nothing.
      const [, balance] = /总资产\(元\) ([\d.]+)/.exec(text) ?? []
      // At 511 the page reads as not paid, and at 571, after one payment of 60, as paid.
      return balance ? Number(balance) > 511 : undefined
    }])),
    onlineOnly: true,
    isMadeByPaying: true,
  },
}
