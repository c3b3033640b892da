import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import type { ServiceOrder, PriceAdjustment } from '@/api/serviceOrder'

/** What has become of the offer to this worker. */
export const offerStates = { open: '1', accepted: '2', refused: '3', givenToAnother: '4' }

export interface WorkOrder extends Pick<
  ServiceOrder,
  | 'id' | 'title' | 'address' | 'addressLatitude' | 'addressLongitude' | 'appointmentTime' | 'contactPerson' | 'contactPhone' | 'remark'
  | 'appointmentStatus' | 'ratingStars' | 'commentContent' | 'commentTime' | 'commentTags'
> {
  workOrderId?: string
  /** The id of the offer to this worker. Each worker who is offered the order gets a different id. */
  dispatchId: string
  /** The number of seconds left to accept or refuse the order. */
  countdown?: number
  /** The address of the service's picture. */
  url?: string
  /** The option of the service that the customer booked. */
  chargesKey?: string
  workOrderRemark?: string
  customerServiceLink?: string
  enterpriseId?: string
  /** One of `offerStates`. */
  receiveStatus?: string
  rejectReason?: string
  /** The earliest record comes first. */
  checkLogList?: CheckLog[] | null
  priceAdjustmentsList?: PriceAdjustment[] | null
  /** "Y" if the worker may read the review. */
  commentShow?: string
}

export const checkKinds = { clockIn: '1', video: '2', signOut: '3' }
export const checkExceptions = { none: '0', place: '1', time: '2' }

export interface CheckLog {
  id?: string
  orderId: string
  workOrderId?: string
  /** One of `checkKinds`. */
  checkInStatus: string
  checkAddress?: string
  addressLongitude?: number | string
  addressLatitude?: number | string
  /** The format is "YYYY-MM-DD HH:mm:ss". */
  recordTime: string
  /** The file ids of the pictures, separated by commas. */
  urlImg: string
  urlImgList?: string | string[] | null
  abnormalCause?: string
  /** 1 if the place or the time was wrong, else 0. */
  status: number | string
  /** One of `checkExceptions`. */
  exceptionType: string
}

export interface WorkerProfile {
  userName?: string
  phone?: string
  /** The ids of the worker's kinds of services, separated by commas. */
  serviceCategoryIds?: string
  monthServiceCount?: number
  /** The average number of stars. */
  monthServiceStar?: number
  cumulativeServiceCount?: number
  cumulativeServiceStar?: number
  /** The amount is in yuan. */
  cumulativeServiceOrderAmount?: number
}

const employee = '/app/benefit/serviceProviderEmployee'

/** The lists of a worker's orders. Only this query uses these numbers: an order itself has one of `visitStates`. */
export const workOrderLists = { offered: 0, accepted: 1, inService: 2, done: 3, refused: 4 }

/** `appointmentStatus` is one of `workOrderLists`. */
export const queryEmployOrderData = (params: PageRequest & { appointmentStatus: string, userId?: string }, quiet = false) =>
  requestPage<WorkOrder>({ url: `${employee}/queryEmployOrderData`, params, quiet })

export const queryEmployDetail = (userId: string) =>
  requestRecord<WorkerProfile>({ url: path`/app/benefit/serviceProviderEmployee/queryEmployDetail/${userId}` })

export const getWorkOrder = (dispatchId: string) =>
  requestRecord<WorkOrder>({ url: path`/app/benefit/serviceProviderEmployee/${dispatchId}` })

export const offerAnswers = { accept: 1, refuse: 2 }

/** `orderStatus` is one of `offerAnswers`. */
export const receiveWorkOrder = (
  data: Pick<WorkOrder, 'workOrderId' | 'dispatchId' | 'rejectReason'> & { orderId: string, orderStatus: number },
) => request({ url: `${employee}/receiveOrder`, method: 'put', data })

export const updateWorkOrderAppointmentTime = (data: { workOrderId: string, appointmentTime: string, changeReason: string }) =>
  request({ url: `${employee}/appointmentTime`, method: 'put', data })

export const saveWorkOrderRemark = (data: { workOrderId: string, workOrderRemark: string }) =>
  request({ url: `${employee}/workOrderRemark`, method: 'put', data })

export const addServiceOrderCheckLog = (data: CheckLog) =>
  request({ url: '/app/benefit/serviceOrderCheckLog', method: 'post', data })

/** The column of the service catalogue that has the workers' kinds of services. */
const workerColumn = '1900000000000000002'
export const listServiceCategories = () =>
  requestList<{ id: string, menuName: string }>({ url: '/app/service/list', params: { columnId: workerColumn } })
