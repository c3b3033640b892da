/** In these scenarios, the resident leaves the cashier, changes some entries of the form, and pays again. */
import dayjs from 'dayjs'
import type { Locator } from '@playwright/test'
import { childcareEnrollmentsOf } from '../../sandbox/features/childcare/childcare.ts'
import { changeBalance } from '../../sandbox/features/payment/wallet.ts'
import { cardsOf } from '../../sandbox/features/serviceOrders/cardOrders.ts'
import { serviceOrdersOf } from '../../sandbox/features/serviceOrders/serviceOrders.ts'
import { rentBookingsOf } from '../../sandbox/features/venues/venueRent.ts'
import { venueReservationsOf } from '../../sandbox/features/venues/venueReservations.ts'
import { washCarOrdersOf } from '../../sandbox/features/washCar/washCarOrders.ts'
import { washPackagesOf } from '../../sandbox/features/washCar/washCarPackages.ts'
import type { World } from '../../sandbox/world.ts'
import { chooseVisit, payVenue, readForm, readPaid, scenarios, type MadeOrder, type Scenario } from './scenarios.ts'

/** A text to tap, something else to tap, or a field's placeholder and what is typed into the field. */
export type Step = string | RegExp | ((top: Locator) => Locator) | [placeholder: string, text: string]

export interface Change {
  /** The page with this entry. */
  on: string
  steps: Step[]
}

/** The address of a list, and what the resident taps to get from there to a form. */
interface WayToForm {
  list: string
  taps: Step[]
}

export interface ChangingScenario extends Scenario {
  changes: Record<string, Change>
  /** How the resident begins the same thing anew. Without this, they open the first page of the run again. */
  again?: WayToForm
  /** How the resident gets a second thing besides the first one: what they change, or another way to the form. */
  second?: { changes?: string[], way?: WayToForm }
  /** The page that shows the thing, and opens its form. */
  ownPage?: string
  /** After a refusal, the form keeps the taken hours, so somebody who wants the same thing again can't just go on. */
  keepsTakenHours?: boolean
  /** All orders of this kind, because the run begins without any. */
  made: (world: World) => MadeOrder[]
}

/** The run begins without earlier orders, so that it can't take them for new ones. */
function begin(
  { open, made = () => [], ...scenario }: Omit<Scenario & Partial<ChangingScenario>, 'paid' | 'changes'>, changes: Record<string, Change>,
  ordersOf: (world: World) => unknown[],
): ChangingScenario {
  return {
    ...scenario, changes, made,
    open(world) {
      ordersOf(world).length = 0
      changeBalance(world, '1', 'recharge', '充值', 5000) // enough for every choice
      return open(world)
    },
    paid: world => made(world).filter(({ state }) => state === 'paid').length,
  }
}
const changesOn = (page: string, changes: Record<string, Omit<Change, 'on'>>) =>
  Object.fromEntries(Object.entries(changes).map(([name, change]) => [name, { on: page, ...change }]))

const serviceForm = 'pagesOrder/pay/index'

/** All runs use the same days, even if they go on after midnight. */
const firstDay = dayjs()
const dayIn = (days: number) => firstDay.add(days, 'day')
const weekdayIn = (days: number) => `周${'日一二三四五六'[dayIn(days).day()]}`
const anotherDay = { steps: [weekdayIn(4)] }
const formOn = (form: string, venueId: string, days: number) => `/${form}?venueId=${venueId}&date=${dayIn(days).format('YYYY-MM-DD')}`
const venueCoupon = { steps: ['请选择优惠券', '邻里空间立减券'] }

interface Place {
  id: string
  name: string
  /** The page that lists such venues. */
  list: string
}
/** People choose a venue in a list, which hands it on to the form. */
const fromList = ({ list, name }: Place, days: number): WayToForm =>
  ({ list: `/pagesProperty/venueRent/${list}`, taps: [...days ? [weekdayIn(days)] : [], name, '立即预约'] })

const venueResult = 'pagesProperty/venueRent/reservationResult'
function bookVenue(kind: string, venue: Place, choose: Scenario['pay'][string], changes: Record<string, Omit<Change, 'on'>>) {
  const form = `pagesProperty/venueRent/${kind}Venue/${kind}VenueApply`
  // A gym's pass always begins today.
  const isDated = kind !== 'fitness'
  return begin({
    open: () => formOn(form, venue.id, 3),
    again: fromList(venue, isDated ? 3 : 0),
    second: isDated ? { way: fromList(venue, 4) } : undefined,
    calls: scenarios.venue.calls,
    made: scenarios.venue.made,
    pay: { [form]: choose, [venueResult]: '去支付', 'pages/car/order': payVenue },
    isPaid: { ...scenarios.venue.isPaid, [form]: readForm, 'pages/car/order': readPaid('text', /待使用|使用中/, /待支付|已取消/) },
    orders: '/pages/car/order?moduleCode=3',
  }, changesOn(form, changes), venueReservationsOf)
}

/** After a payment, the list of unpaid bookings is empty. */
async function findUnpaid(top: Locator) {
  const pay = top.getByRole('button', { name: '去支付' })
  return await pay.count() ? pay : top.getByRole('tab', { name: '全部' })
}

const rentForm = 'pagesProperty/venueRent/venueRentApply'
const rent = (venue: Place, choose: Scenario['pay'][string], changes: Record<string, Omit<Change, 'on'>>) => begin({
  open: () => formOn(rentForm, venue.id, 3),
  again: fromList(venue, 3),
  second: { way: fromList(venue, 4) },
  keepsTakenHours: true,
  calls: scenarios.rent.calls,
  made: scenarios.rent.made,
  pay: { [rentForm]: choose, 'pagesProperty/venueRent/apply-list': findUnpaid, 'pages/car/order': async top => top.getByText('场地租借') },
  isPaid: { ...scenarios.rent.isPaid, [rentForm]: readForm, 'pages/car/order': readPaid('text', /预约中/, /场地租借.*待支付/) },
  orders: '/pagesProperty/venueRent/apply-list',
}, changesOn(rentForm, changes), rentBookingsOf)

const cardForm = 'pagesOrder/card/purchaseCard'
const washForm = 'pagesSub/washCar/detail'
const packageForm = 'pagesSub/washCar/packageOrderBuyDetail'
const childcareForm = 'pagesChildcare/pages/enrollment'

export const changingScenarios: Record<string, ChangingScenario> = {
  'changed-visit': begin({
    ...scenarios['service-booking'],
    open: () => '/pagesSub/service/service-list/detail?id=1001',
    ownPage: 'pagesSub/service/service-list/detail',
    second: { changes: ['another address'] },
    pay: {
      'pagesSub/service/service-list/detail': '立即预约', [serviceForm]: chooseVisit, 'pagesOrder/orderDetail': '去支付',
      'pages/car/order': '去支付',
    },
    isPaid: { ...scenarios['service-booking'].isPaid, 'pages/car/order': readPaid('cards', /待服务|服务中/, /待支付|已取消/) },
  }, {
    'another option': { on: 'pagesSub/service/service-list/detail', steps: [top => top.getByRole('radio', { name: '3小时' })] },
    ...changesOn(serviceForm, {
      'another hour': { steps: [/13:00.14:00$/, '15:00-16:00', '确定'] },
      'another address': { steps: [/江畔云庭 西兴街道/, '云帆大厦'] },
      'a coupon': { steps: ['不使用优惠券', '全场服务九折券'] },
      'a remark': { steps: [['您可以补充描述需求', '请带拖把']] },
    }),
  }, serviceOrdersOf),
  'changed-card': begin({
    ...scenarios['card-buying'],
    open: () => '/pagesOrder/card/detail?couponId=6',
    ownPage: 'pagesOrder/card/detail',
    pay: { 'pagesOrder/card/detail': '立即购买', ...scenarios['card-buying'].pay },
  }, {
    'another number': { on: cardForm, steps: [top => top.locator('.van-stepper__plus')] },
  }, cardsOf),
  'changed-hall': bookVenue('activity', { id: '1', name: '邻里会客厅', list: 'activityVenue/activityVenueList?type=gathering' }, '立即预约', {
    'another day': anotherDay, 'one hour more': { steps: [top => top.getByRole('button', { name: '加一小时' })] }, 'a coupon': venueCoupon,
  }),
  'changed-kitchen': bookVenue('catering', { id: '2', name: '亲子烘焙间', list: 'cateringVenue/cateringVenueList?type=kitchen' }, '立即预约', {
    'another day': anotherDay, 'another time': { steps: ['下午场'] }, 'a coupon': venueCoupon,
  }),
  'changed-gym': bookVenue('fitness', { id: '1', name: '云庭健身房', list: 'fitnessVenue/fitnessVenueList?type=gym' }, async (top) => {
    const isFirst = await top.getByRole('radio', { name: '单次卡', checked: true }).count()
    return isFirst ? top.getByRole('radio', { name: '月卡' }) : top.getByRole('button', { name: '立即预约' })
  }, { 'a coupon': { steps: ['月卡', ...venueCoupon.steps] }, 'another pass': { steps: ['季卡'] } }),
  'changed-court': rent({ id: '2', name: '羽毛球馆 2号场', list: 'venueRent?type=court' }, async (top) => {
    const sheet = top.getByRole('dialog').getByRole('button', { name: '立即预约' })
    if (await sheet.isVisible()) return sheet
    const time = top.getByText('请选择预约时间')
    return await time.isVisible() ? time : top.getByRole('button', { name: '立即预约' })
  }, {
    'another day': anotherDay, 'a purpose': { steps: [['请输入用途', '打球']] },
    // The coupons can be used only when the time is chosen.
    'a coupon': { steps: [top => top.filter({ hasNotText: '请选择预约时间' }).getByText('请选择优惠券'), '邻里空间立减券'] },
  }),
  'changed-pool': rent({ id: '9', name: '云庭恒温泳池', list: 'venueRent?type=vouchers_pool' }, '立即预约', { 'another pass': { steps: [/^月卡/] }, 'a coupon': venueCoupon }),
  'changed-wash': begin(scenarios.wash, changesOn(washForm, {
    'another kind': { steps: [/^洗车方式/, top => top.getByRole('radio').nth(1)] }, 'a coupon': { steps: ['选择优惠券', '洗车立减券'] },
  }), washCarOrdersOf),
  'changed-wash-package': begin({
    ...scenarios['wash-package'],
    isPaid: { [packageForm]: readForm, 'pagesSub/washCar/packageOrder': readPaid('text', /已支付/, /待付款/) },
    pay: {
      ...scenarios['wash-package'].pay,
      async [packageForm](top) {
        const hasChosen = await top.getByRole('radio', { checked: true }).count()
        return hasChosen ? top.getByRole('button', { name: '立即购买' }) : top.getByRole('radio', { name: '外观 5 次卡' })
      },
    },
  }, changesOn(packageForm, {
    'a coupon': { steps: ['外观 5 次卡', '请选择优惠券', '洗车立减券'] }, 'another package': { steps: ['内外 10 次卡'] },
  }), washPackagesOf),
  'changed-enrolment': begin({
    ...scenarios.childcare,
    isPaid: { ...scenarios.childcare.isPaid, 'pagesChildcare/pages/my-records': readPaid('cards', /支付状态 已支付/, /支付状态 待支付/) },
  }, changesOn(childcareForm, {
    'another package': { steps: ['临时托十次卡'] }, 'another class': { steps: ['芽芽班', '半日托月卡'] },
    'a remark': { steps: [['如有特殊需求请在此说明', '对花生过敏']] },
  }), childcareEnrollmentsOf),
}
