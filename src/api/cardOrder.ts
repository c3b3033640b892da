import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestData, requestPage, type Quietly } from './request'
import type { NewServiceOrder, PayWay } from './serviceOrder'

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
  id: string | number
  /** "1" to be paid, "2" cancelled, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string | number
  packageId?: string
  packageName?: string
  packageImage?: string
  /** Joined by commas. */
  carouselImages?: string
  categoryName?: string
  packageCategoryName?: string
  purchaseTime?: string
  invalidEndDate?: string
  /** Whole days. */
  remainDays?: number
  /** Of a card that can't be used any more: "3" used up, "4" expired. */
  status?: string | number
  nickName?: string
  phonenumber?: string
  infoList?: CardOrderItem[] | null
  [field: string]: unknown
}

const url = '/app/biz/benefit/servicePackageOrder'

/** The user's own cards, those that can be used or the others. */
export const listMyCards = (params: PageRequest & { type: '可用卡券' | '失效卡券' }) =>
  requestPage<CardOrder>({ url: `${url}/mylist`, params })

export const getServicePackageOrder = (id: string | number, options?: Quietly) =>
  requestData<CardOrder | undefined>({ url: path`/app/biz/benefit/servicePackageOrder/${id}`, ...options })

export const payServicePackageOrder = (params: PayWay & { orderId: string | number, code?: string }) =>
  request({ url: `${url}/pay`, params, showErrorToast: false })

type CardBooking = Pick<NewServiceOrder,
  'addressLatitude' | 'addressLongitude' | 'addressId' | 'contactPerson' | 'contactPhone' | 'address' | 'appointmentTime'
  | 'appointmentDate' | 'slotConfigId' | 'specificationId' | 'remark' | 'orderMoney'> & { packageOrderId: string, packageId?: string }

/** Books a visit and takes one use off the card. */
export const addOrderByPackage = (data: CardBooking) =>
  request({ url: '/app/biz/benefit/userOrder/addByPackage', method: 'post', data })
