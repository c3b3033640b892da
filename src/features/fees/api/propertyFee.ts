/** The property-fee account of a house. Amounts are yuan, as numbers or numeric texts. */
import { withLoginCode } from '@/api/payWay'
import { path, request, requestData, requestList, requestPage, type Quietly, type RequestOptions } from '@/api/request'
import { sumMoney } from '@/utils/money'

type Amount = string | number

export interface PropertyFeeHouse {
  houseId: string
  communityName?: string
  /** Building and room. */
  houseName?: string
  /** Before discounts. */
  totalUnpaidAmount?: Amount
  rangeOnceDiscountAmount?: Amount
  prepayDeductAmount?: Amount
  /** "YYYY-MM"; empty when nothing is due. */
  minUnpaidMonth?: string
  maxUnpaidMonth?: string
}

export interface PropertyBill {
  id: string
  houseId?: string
  /** "YYYY-MM" */
  billMonth: string
  payableAmount?: Amount
  /** 0 is unpaid, everything else paid. */
  payStatus: Amount
}

type FeeLines = Record<string, unknown>[]

/** A bill with the names of its house, its period and its fee lines. Some servers group the lines by category. */
export interface PropertyBillDetail extends PropertyBill {
  communityName?: string
  houseName?: string
  billingPeriodText?: string
  billPeriodStart?: string
  billPeriodEnd?: string
  details?: FeeLines
  detailList?: FeeLines
  billDetails?: FeeLines
}

export interface PropertyFeePaymentRecord {
  id?: string
  billId?: string
  houseBillId?: string
  detailBillId?: string
  billMonth?: string
  paymentMethod?: string
  payerName?: string
  billingPeriod?: string
  tradeNo?: string
  paymentTime?: string
  totalAmount?: Amount
  payableAmount?: Amount
}

/** The id of the paid bill. Some services only give it as the id of the record. */
export const billOf = ({ billId, houseBillId, detailBillId, id }: PropertyFeePaymentRecord) =>
  billId || houseBillId || detailBillId || id || ''

/** The price of a set of bills, with or without a coupon. */
export interface PropertyFeePayInfo {
  originalAmount: number
  monthDiscountAmount: number
  rangeOnceDiscountAmount: number
  couponDeductAmount: number
  prepayDeductAmount: number
  totalAmount: number
}

/** The amount that a coupon can lower. */
export const amountBeforeCoupon = ({ originalAmount, monthDiscountAmount = 0, rangeOnceDiscountAmount = 0 }: Partial<PropertyFeePayInfo>) =>
  Math.max(0, sumMoney([originalAmount, -monthDiscountAmount, -rangeOnceDiscountAmount]))

/** The bills of a house that are paid together. */
export interface FeeSelection {
  houseId: string
  billIds: string[]
}

export interface PropertyFeeOrderRequest extends FeeSelection {
  payMethod: 'wechat' | 'alipay' | 'unionpay'
  /** Only true for bills that cost nothing. */
  useBalance: boolean
  userCouponId?: string
  /** WeChat's login code, in its mini-program. */
  code?: string
}

/** `paymentUrl` holds the cashier's parameters, as a record or as the JSON text of one. */
interface PropertyFeeOrder {
  outTradeNo?: string
  tradeNo?: string
  paymentUrl?: unknown
}

const bill = '/app/pfpHouseBill'
const order = '/app/pfpPaymentRecord/order'

export const getPfpBillSummary = (params: { communityId: string }) => requestList<PropertyFeeHouse>({ url: `${bill}/summary`, params })
/** The unpaid bills of a house. We only ask for these: with those of all years the list may be too long for one answer. */
export async function listUnpaidBills(houseId: string, options?: Quietly) {
  const { rows } = await requestPage<PropertyBill>({ url: `${bill}/list`, params: { houseId, payStatus: 0, pageSize: 1000 }, ...options })
  return rows.filter(({ payStatus }) => Number(payStatus ?? 0) === 0)
}
/** Returns nothing if the bill doesn't exist any more. */
export const getPfpBillDetail = (id: string) => requestData<PropertyBillDetail>({ url: path`/app/pfpHouseBill/${id}` })
export const getPfpPaymentRecords = (params: { houseId: string, pageNum: number, pageSize: number }, options?: Quietly) =>
  requestPage<PropertyFeePaymentRecord>({ url: `${bill}/paymentRecordList`, params, ...options })

export const getPfpPayInfo = (data: FeeSelection & { couponId?: string }) =>
  requestData<Partial<PropertyFeePayInfo>>({ url: `${order}/payInfo`, method: 'post', data, isQuestion: true })
/** Each version of the server puts the list in another place: see `listCoupons`. */
export const getPfpCouponOptions = (data: FeeSelection) =>
  request<unknown>({ url: `${order}/payInfo/coupon`, method: 'post', data, isQuestion: true })

export const createPfpPaymentOrder = ({ code, ...data }: PropertyFeeOrderRequest) =>
  request<PropertyFeeOrder | undefined>({ url: withLoginCode(order, code), method: 'post', data })
export const getPfpPaymentStatus = (params: { houseId: string, outTradeNo: string }, options?: Pick<RequestOptions, 'quiet'>) =>
  request<{ outTradeNo?: string } | undefined>({ url: '/app/pfpPaymentRecord/status', params, isQuestion: true, ...options })
