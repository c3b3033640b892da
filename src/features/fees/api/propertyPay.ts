/** Requests of the older pages for property fees. The user pays on the payment provider's page. */
import { path, request, requestData, requestId, requestList, requestRecord, type RequestOptions } from '@/api/request'

type Amount = string | number

export interface PropertyPayBill {
  billId?: string
  id?: string
  houseName?: string
  month?: string
  unpaidAmount?: Amount
  /** True if the user can't choose this bill, despite the name. */
  checked?: boolean
  billingPeriodStart?: string
  billingPeriodEnd?: string
  totalAmount?: Amount
  paidAmount?: Amount
  propertyFee?: Amount
  waterFee?: Amount
  facilityFee?: Amount
}

export interface PropertyPayHouse {
  houseId: string
  houseName?: string
  communityName?: string
  totalUnpaidAmount?: Amount
  latestUnpaidBill?: PropertyPayBill
}

export interface PropertyPayRecord {
  month: string
  paymentRecords?: { amount: Amount, payerName: string, transactionNo: string, paymentTime: string }[]
}

const url = '/app/propertyPay'

export const getMyPayHouses = () => requestList<PropertyPayHouse>({ url: `${url}/myHouses` })
export const getUnpaidBills = (params: { houseId: string, year: number }) =>
  requestList<PropertyPayBill>({ url: `${url}/unpaidBills`, params })
export const getPayBill = (billId: string) => requestRecord<PropertyPayBill>({ url: `${url}/billDetail`, params: { billId } })
/** The server misspells this path. */
export const createPayRecord = (billIds: string[]) =>
  requestId({ url: `${url}/cratePayRecord`, method: 'post', data: { billIds } })
/** Returns the address of the provider's pay page. */
export const startPropertyPayment = (params: { orderId: string, channelCode: string }) => request<string>({ url: `${url}/pay`, params })
export const getPayRecord = (id: string, options?: Pick<RequestOptions, 'quiet'>) =>
  requestData<{ payStatus?: string }>({ url: path`/app/propertyPay/${id}`, ...options })
export const listPayRecords = () => requestList<PropertyPayRecord>({ url: `${url}/list` })
