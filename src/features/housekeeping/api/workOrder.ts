/** The calls of the workers who clean, repair and care. */
import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import type { ServiceOrder, PriceAdjustment } from '@/api/serviceOrder'

/** A service order as sent to one worker. */
export interface WorkOrder extends Pick<
  ServiceOrder,
  | 'id' | 'title' | 'address' | 'addressLatitude' | 'addressLongitude' | 'appointmentTime' | 'contactPerson' | 'contactPhone' | 'remark'
  | 'appointmentStatus' | 'ratingStars' | 'commentContent' | 'commentTime' | 'commentTags'
> {
  workOrderId?: string
  /** The number of the offer to this worker. For another worker the same order has another one. */
  dispatchId: string
  /** Seconds left to take it. */
  countdown?: number
  /** The service's picture. */
  url?: string
  /** The booked option of the service. */
  chargesKey?: string
  /** The worker's own note. */
  workOrderRemark?: string
  customerServiceLink?: string
  enterpriseId?: string
  /** "1" waits for an answer, "2" taken, "3" refused, "4" given to somebody else. */
  receiveStatus?: string
  rejectReason?: string
  /** The earliest record comes first. */
  checkLogList?: CheckLog[] | null
  priceAdjustmentsList?: PriceAdjustment[] | null
  /** "Y" when the worker may read the review. */
  commentShow?: string
}

/** A worker's record of a visit: at the door, during the work, or at its end. */
export interface CheckLog {
  id?: string
  orderId: string
  workOrderId?: string
  /** "1" clocked in, "2" a clip from the work, "3" signed out. */
  checkInStatus: string
  checkAddress?: string
  addressLongitude?: number | string
  addressLatitude?: number | string
  /** "YYYY-MM-DD HH:mm:ss", by the phone's clock. */
  recordTime: string
  /** Ids of its pictures, joined by commas. */
  urlImg: string
  /** The addresses of its pictures or clips. */
  urlImgList?: string | string[] | null
  /** The reason for clocking in at another place or time. */
  abnormalCause?: string
  /** 1 for an exception. */
  status: number | string
  /** "0" none, "1" the place, "2" the time. */
  exceptionType: string
}

export interface WorkerProfile {
  userName?: string
  phone?: string
  /** Ids of the worker's services, joined by commas. */
  serviceCategoryIds?: string
  monthServiceCount?: number
  /** Out of five, on average. */
  monthServiceStar?: number
  cumulativeServiceCount?: number
  cumulativeServiceStar?: number
  /** Yuan. */
  cumulativeServiceOrderAmount?: number
}

const employee = '/app/benefit/serviceProviderEmployee'

/** `appointmentStatus` is the list's own: "0" to be taken, "1" to be served, "2" in service, "3" served, "4" refused. */
export const queryEmployOrderData = (params: PageRequest & { appointmentStatus: string, userId?: string }, quiet = false) =>
  requestPage<WorkOrder>({ url: `${employee}/queryEmployOrderData`, params, quiet })

export const queryEmployDetail = (userId: string) =>
  requestRecord<WorkerProfile>({ url: path`/app/benefit/serviceProviderEmployee/queryEmployDetail/${userId}` })

export const getWorkOrder = (dispatchId: string) =>
  requestRecord<WorkOrder>({ url: path`/app/benefit/serviceProviderEmployee/${dispatchId}` })

/** Takes an order (1), or refuses it (2) with a reason. */
export const receiveWorkOrder = (
  data: Pick<WorkOrder, 'workOrderId' | 'dispatchId' | 'rejectReason'> & { orderId: string, orderStatus: 1 | 2 },
) => request({ url: `${employee}/receiveOrder`, method: 'put', data })

export const updateWorkOrderAppointmentTime = (data: { workOrderId: string, appointmentTime: string, changeReason: string }) =>
  request({ url: `${employee}/appointmentTime`, method: 'put', data })

export const saveWorkOrderRemark = (data: { workOrderId: string, workOrderRemark: string }) =>
  request({ url: `${employee}/workOrderRemark`, method: 'put', data })

export const addServiceOrderCheckLog = (data: CheckLog) =>
  request({ url: '/app/benefit/serviceOrderCheckLog', method: 'post', data })

/** Lists all kinds of services that workers offer. */
export const listServiceCategories = () =>
  requestList<{ id: string, menuName: string }>({ url: '/app/service/list', params: { columnId: '1900000000000000002' } })
