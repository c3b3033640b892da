import type { PayWay } from '@/api/payWay'
import { envConfig } from '@/envConfig'
import { path, request, requestData, requestPage, type PageRequest, type Quietly } from '@/api/request'
import { addMissingFields } from '@/utils/shapes'
import type { NewServiceOrder } from './serviceOrder'

/** A service that a card pays for. */
export interface CardOrderItem {
  /** The charge item that is booked with it. */
  serviceChargeId: string
  /** The card. */
  orderId: string
  packageId?: string
  serviceName?: string
  spec?: string
  description?: string
  serviceImage?: string
  /** Uses of a new card, and those that are left. */
  num?: number
  availableNum?: number
  /** "可用" can be booked; any other text says why not. */
  status?: string
}

/** The purchase of a service card, and the card itself. */
export interface CardOrder {
  id: string
  /** "1" to be paid, "2" cancelled, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string
  packageId?: string
  packageName?: string
  packageImage?: string
  packageCoverImage?: string
  /** Joined by commas. */
  carouselImages?: string
  categoryName?: string
  packageCategoryName?: string
  purchaseTime?: string
  invalidEndDate?: string
  /** Whole days. */
  remainDays?: number
  /** Of a card that can't be used any more: "3" used up, "4" expired. */
  status?: string
  nickName?: string
  phonenumber?: string
  infoList?: CardOrderItem[] | null
  buyQuantity?: number
  /** Yuan: of one card, and of the order. */
  price?: number
  orderMoney?: number
  realMoney?: number
  refundMoney?: number
  /** Seconds left to pay. */
  payTimeOutCountDown?: number
  payWay?: string
  channelCode?: string
  orderMethod?: string
  /** "N" once the card isn't sold any more. */
  enabled?: string
  /** The state of the visit, as in a service order. Only a card for a single visit has one. */
  appointmentStatus?: string
  appointmentTime?: string
  address?: string
  /** km */
  distance?: number
  ratingStars?: number
  commentContent?: string
  commentTime?: string
}

const url = '/app/biz/benefit/servicePackageOrder'

/** Lists the user's cards: either those that can be used, or the others. */
export const listMyCards = (params: PageRequest & { type: '可用卡券' | '失效卡券' }) =>
  requestPage<CardOrder>({ url: `${url}/mylist`, params })

/** Not every service has this list. An empty status asks for all. */
export const listCardOrders = (params: PageRequest & { payStatus: string }, options?: Quietly) =>
  requestPage<CardOrder>({ url: envConfig.CARD_ORDERS_PATH, params, ...options })

/** Orders cards and returns the order's id. The service decides the price, and how many a user may buy. */
export const addPackageOrder = (data: { packageId: string, buyQuantity: number, orderMoney: string, realMoney: string }) =>
  requestData<string>({ url: `${url}/addPackageOrder`, method: 'post', data: { ...data, sourceType: '1' } })

export const getServicePackageOrder = async (id: string, options?: Quietly) =>
  addMissingFields({ id }, await requestData<CardOrder>({ url: path`/app/biz/benefit/servicePackageOrder/${id}`, ...options }))

export const payServicePackageOrder = (params: PayWay & { orderId: string, code?: string }) =>
  request({ url: `${url}/pay`, params, showErrorToast: false })

/** `cancelReason` is a value of the dictionary "service_package_cancel_reason"; "5" goes with a reason in words. */
export const cancelServicePackageOrder = (data: { id: string, cancelReason: string, otherReason: string }) =>
  request({ url: `${url}/cancelOrder`, method: 'post', data })

/** Gives up an order whose time to pay has run out. */
export const cancelServicePackageOrderByZero = (orderId: string) =>
  request({ url: `${url}/cancelOrderByZero`, params: { orderId } })

/** Gives an unused card back. The reason is a text, and the service expects the same type with each. */
export const applyCardRefund = (data: { orderId: string, otherReason: string, refundAmount?: number }) =>
  request({ url: `${url}/applyRefund`, method: 'post', data: { ...data, refundReasonType: 'service_package_cancel_reason' } })

type CardBooking = Pick<NewServiceOrder,
  'addressLatitude' | 'addressLongitude' | 'addressId' | 'contactPerson' | 'contactPhone' | 'address' | 'appointmentTime'
  | 'appointmentDate' | 'slotConfigId' | 'specificationId' | 'remark' | 'orderMoney'> & { packageOrderId: string, packageId?: string }

/** Books a visit and takes one use off the card. */
export const addOrderByPackage = (data: CardBooking) =>
  request({ url: '/app/biz/benefit/userOrder/addByPackage', method: 'post', data })
