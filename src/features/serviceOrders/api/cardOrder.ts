import type { PayWay } from '@/api/payWay'
import { envConfig } from '@/envConfig'
import { path, request, requestData, requestPage, type PageRequest, type QuietOption } from '@/api/request'
import { addMissingFields } from '@/utils/shapes'
import type { NewServiceOrder } from './serviceOrder'

export interface CardOrderItem {
  /** The id of the service's option that the user books. */
  serviceChargeId: string
  /** The id of the prepaid card. */
  orderId: string
  packageId?: string
  serviceName?: string
  spec?: string
  description?: string
  serviceImage?: string
  /** How often the service can be booked with a new prepaid card. */
  num?: number
  availableNum?: number
  /** With "可用" the service can be booked. Any other text is the reason why it can't. */
  status?: string
}

/** The values of `payStatus`. They differ from `payStates` because an order of cards can be cancelled. */
export const cardPayStates = { unpaid: '1', cancelled: '2', paid: '3', refunded: '4', refunding: '5', refundFailed: '6' }

/** The values of `status`. */
export const cardEndings = { usedUp: '3', expired: '4' }

/** The values of `sourceType`. */
const cardSources = { app: '1' }

/** Values of the dictionary "service_package_cancel_reason". */
export const cardCancelReasons = { other: '5' }

/** An order of prepaid cards. After the payment this record is also the prepaid card itself. */
export interface CardOrder {
  id: string
  /** One of `cardPayStates`. */
  payStatus?: string
  packageId?: string
  packageName?: string
  packageImage?: string
  packageCoverImage?: string
  /** The addresses of the pictures, separated by commas. */
  carouselImages?: string
  categoryName?: string
  packageCategoryName?: string
  purchaseTime?: string
  invalidEndDate?: string
  remainDays?: number
  /** One of `cardEndings`. Only prepaid cards that can't be used any more have this field. */
  status?: string
  nickName?: string
  phonenumber?: string
  infoList?: CardOrderItem[] | null
  buyQuantity?: number
  /** The price of one card, in yuan. */
  price?: number
  /** For the whole order, in yuan. */
  orderMoney?: number
  realMoney?: number
  refundMoney?: number
  /** In seconds. */
  payTimeOutCountDown?: number
  payWay?: string
  channelCode?: string
  orderMethod?: string
  /** "N" means that the prepaid card is no longer sold. */
  enabled?: string
  /** The state of the visit, as in a service order. Only prepaid cards for a single visit have this field. */
  appointmentStatus?: string
  appointmentTime?: string
  address?: string
  /** In km. */
  distance?: number
  ratingStars?: number
  commentContent?: string
  commentTime?: string
}

const url = '/app/biz/benefit/servicePackageOrder'

export const listMyCards = (params: PageRequest & { type: '可用卡券' | '失效卡券' }) =>
  requestPage<CardOrder>({ url: `${url}/mylist`, params })

/** An empty `payStatus` means all states. Some servers don't have this call. */
export const listCardOrders = (params: PageRequest & { payStatus: string }, options?: QuietOption) =>
  requestPage<CardOrder>({ url: envConfig.CARD_ORDERS_PATH, params, ...options })

/** Returns the order's id. The server sets the price. */
export const addPackageOrder = (data: { packageId: string, buyQuantity: number, orderMoney: string, realMoney: string }) =>
  requestData<string>({ url: `${url}/addPackageOrder`, method: 'post', data: { ...data, sourceType: cardSources.app } })

export const getServicePackageOrder = async (id: string, options?: QuietOption) =>
  addMissingFields({ id }, await requestData<CardOrder>({ url: path`/app/biz/benefit/servicePackageOrder/${id}`, ...options }))

export const payServicePackageOrder = (params: PayWay & { orderId: string, code?: string }) =>
  request({ url: `${url}/pay`, params })

/** `otherReason` is the user's own text for `cardCancelReasons.other`. */
export const cancelServicePackageOrder = (data: { id: string, cancelReason: string, otherReason: string }) =>
  request({ url: `${url}/cancelOrder`, method: 'post', data })

/** Cancels an order whose time to pay has run out. */
export const cancelServicePackageOrderByZero = (orderId: string) =>
  request({ url: `${url}/cancelOrderByZero`, params: { orderId } })

/** The reason is always a text in `otherReason`. */
export const applyCardRefund = (data: { orderId: string, otherReason: string, refundAmount?: number }) =>
  request({ url: `${url}/applyRefund`, method: 'post', data: { ...data, refundReasonType: 'service_package_cancel_reason' } })

type CardBooking = Pick<NewServiceOrder,
  'addressLatitude' | 'addressLongitude' | 'addressId' | 'contactPerson' | 'contactPhone' | 'address' | 'appointmentTime'
  | 'appointmentDate' | 'slotConfigId' | 'specificationId' | 'remark' | 'orderMoney'> & { packageOrderId: string, packageId?: string }

export const addOrderByPackage = (data: CardBooking) =>
  request({ url: '/app/biz/benefit/userOrder/addByPackage', method: 'post', data })
