/*
 * Turns the choices on the booking form into the data of a new order. readBooking parses the
 * page's parameter and, when an order is repeated, combines it with the option as it is now;
 * findAddress and listCoupons then supply the rest of the form, and toOrder merges everything for
 * the server. Prices are reduced to whole cents for each calculation and divided by 100 only at
 * the end, so that fractions don't drift.
 */
import { formatServiceAddress, isDefaultAddress, listUserAddressManage, type UserAddress } from '@/api/address'
import type { AvailableCoupon } from '@/api/coupon'
import { isRecordGone } from '@/api/failures'
import type { ServicePurchaseInfo } from '@/api/service'
import { visitStates, type ServiceOrder } from '@/api/serviceOrder'
import { payStates } from '@/api/states'
import { calculateDiscount } from '@/components/payment/couponValue'
import type { AppointmentTimeChoice } from '@/components/service/visit-times/VisitTimes.vue'
import {
  getAvailableCoupons, getUserOrder, getUserOrderSpecificationById, type NewServiceOrder,
} from '@/features/serviceOrders/api/serviceOrder'
import type { ReorderInfo } from '@/features/serviceOrders/serviceOrders'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { toCents } from '@/utils/money'
import { readJson } from '@/utils/readJson'
import { isSameValue } from '@/utils/sameValue'
import { firstGiven } from '@/utils/shapes'

export interface Booking extends Partial<Omit<ServicePurchaseInfo, 'selected'>> {
  serviceAreaScopeText?: string
  earlier?: ServiceOrder
}

/** A `type` means that the user repeats an earlier order, whose id is `ids`. */
export async function readBooking(info?: string): Promise<Booking | undefined> {
  const given = readJson<Booking & Partial<ReorderInfo>>(info) ?? {}
  if (!given.type) return given
  const earlier = await getUserOrder(given.ids ?? '')
  // An unknown order gives an empty booking, whereas undefined means that the option is gone.
  if (!earlier) return {}
  const id = firstGiven(earlier.specificationId, given.specificationId, given.id)
  const currentOption = await findOption(id ?? '')
  // The option's name comes from the earlier order but the price from the current option, so the
  // user pays today's price.
  return currentOption && {
    earlier, id, chargesKey: earlier.specificationName, chargesValue: String(currentOption.chargesValue ?? ''),
    title: firstGiven(currentOption.title, earlier.serviceMenuName), imgUrl: earlier.coverImageUrl,
    serviceId: firstGiven(earlier.serviceId, given.serviceId, currentOption.serviceId),
  }
}

/** If the option no longer exists, the app waits, so that the user can read the error message. */
const findOption = (id: string) => getUserOrderSpecificationById(id).catch(async (error) => {
  // Any other failure is passed on, so the caller can tell a failed request from a removed option.
  if (!isRecordGone(error)) throw error
  await wait(1500)
  return undefined
})

const text = (value: unknown) => String(value ?? '').trim()

/**
 * The first rule that matches any address decides, and the weaker ones after it are ignored. If it
 * matches several, the one whose full text equals the order's address wins, otherwise the first in
 * the list.
 */
export function findEarlierAddress(addresses: UserAddress[], order: ServiceOrder) {
  const [place, phone, latitude, longitude] =
    [order.address, order.contactPhone, order.addressLatitude, order.addressLongitude].map(text)
  const isSameDoor = (entry: UserAddress) => formatServiceAddress(entry) === place
  // Without the check of place, an order that has no address would match an entry with an empty
  // one.
  const isSamePlace = (entry: UserAddress) => place && (isSameDoor(entry) || text(entry.address) === place)
  // With the same phone, it is enough that the order's address contains the entry's, so an entry
  // is still found after its door number has changed.
  const rules = [
    (entry: UserAddress) => phone && phone === text(entry.contactPhone)
      && place && (isSamePlace(entry) || place.includes(text(entry.address))),
    (entry: UserAddress) => latitude && longitude
      && isSameValue(latitude, entry.addressLatitude) && isSameValue(longitude, entry.addressLongitude),
    isSamePlace,
  ]
  const found = rules.map(rule => addresses.filter(rule)).find(({ length }) => length) ?? []
  return found.find(isSameDoor) ?? found[0]
}

export async function findAddress(earlier?: ServiceOrder) {
  const addresses = await listUserAddressManage()
  return earlier ? findEarlierAddress(addresses, earlier) : addresses.find(isDefaultAddress)
}

export const listCoupons = ({ serviceId = '', id: specificationId = '', chargesValue }: Booking) =>
  getAvailableCoupons({ serviceId, specificationId, orderAmount: toCents(chargesValue) / 100 })

/**
 * The server doesn't offer a coupon that an unpaid order holds. So if the user has gone back and chosen another option than they have
 * `ordered`, the app computes the discount.
 */
export const adaptCoupon = (coupon: AvailableCoupon, { id, chargesValue }: Booking, ordered?: Pick<NewServiceOrder, 'specificationId'>) =>
  ordered?.specificationId === id ? coupon : calculateDiscount(coupon, toCents(chargesValue) / 100)

/**
 * Only an explicit false rules a coupon out; one without the field counts as usable.
 */
export const isUsable = ({ usable }: AvailableCoupon) => usable !== false

/**
 * For '0.3' and a discount of 0.1 this computes (30 - 10) / 100 = 0.2. A discount of 20 on a price
 * of 5 would be negative, so the result is raised to one cent.
 */
export function amountOf({ chargesValue }: Booking, coupon?: AvailableCoupon) {
  return Math.max(1, toCents(chargesValue) - toCents(coupon?.discountAmount)) / 100
}

export interface Wishes {
  booking: Booking
  menuId: string
  menuName: string
  address: UserAddress
  visit: AppointmentTimeChoice
  coupon?: AvailableCoupon
  remark: string
}

/**
 * The full price goes into prepayment and orderMoney, and only realMoney has the discount taken
 * off.
 */
export function toOrder({ booking, menuId, menuName, address, visit, coupon, remark }: Wishes): NewServiceOrder {
  const { addressLatitude, addressLongitude, id: addressId, contactPerson, contactPhone } = address
  const price = toCents(booking.chargesValue) / 100
  return {
    addressLatitude,
    addressLongitude,
    addressId,
    userId: store.userInfo.userId,
    menuId,
    serviceMenuName: menuName,
    serviceId: booking.serviceId,
    specificationId: booking.id,
    serviceName: booking.title,
    contactPerson,
    contactPhone,
    address: formatServiceAddress(address),
    appointmentTime: visit.appointmentTime,
    appointmentDate: visit.appointmentDate ?? visit.date,
    slotConfigId: visit.slotConfigId ?? '',
    prepayment: price,
    appointmentStatus: visitStates.unpaid,
    remark,
    payStatus: payStates.unpaid,
    coverImageUrl: booking.imgUrl,
    orderMoney: price,
    realMoney: amountOf(booking, coupon),
    userCouponId: coupon?.id ?? '',
  }
}
