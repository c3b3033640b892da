/** Amounts are in yuan, as numbers or texts. */
import { withLoginCode } from '@/api/payWay'
import { path, request, requestData, requestList, requestPage, type QuietOption, type RequestOptions } from '@/api/request'
import { sumMoney } from '@/utils/money'

type Amount = string | number

export interface PropertyFeeHouse {
  houseId: string
  communityName?: string
  houseName?: string
  /** The amount before discounts. */
  totalUnpaidAmount?: Amount
  /** The discount for paying several months together. */
  rangeOnceDiscountAmount?: Amount
  /** The part that is covered by money paid in advance. */
  prepayDeductAmount?: Amount
  /** The first unpaid month as "YYYY-MM". Empty if everything is paid. */
  minUnpaidMonth?: string
  maxUnpaidMonth?: string
}

/** The `payStatus` of an unpaid bill. With any other value, the bill is paid. */
export const unpaidBill = 0

export interface PropertyBill {
  id: string
  houseId?: string
  /** "YYYY-MM" */
  billMonth: string
  payableAmount?: Amount
  /** See `unpaidBill`. */
  payStatus: Amount
}

type FeeLines = Record<string, unknown>[]

/** The fee lines are in one of the last three fields. */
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

export const billIdOf = ({ billId, houseBillId, detailBillId, id }: PropertyFeePaymentRecord) =>
  billId || houseBillId || detailBillId || id || ''

export interface PropertyFeePayInfo {
  originalAmount: number
  monthDiscountAmount: number
  rangeOnceDiscountAmount: number
  couponDeductAmount: number
  prepayDeductAmount: number
  totalAmount: number
}

export const amountBeforeCoupon = ({ originalAmount, monthDiscountAmount = 0, rangeOnceDiscountAmount = 0 }: Partial<PropertyFeePayInfo>) =>
  Math.max(0, sumMoney([originalAmount, -monthDiscountAmount, -rangeOnceDiscountAmount]))

export interface FeeSelection {
  houseId: string
  billIds: string[]
}

export interface PropertyFeeOrderRequest extends FeeSelection {
  payMethod: 'wechat' | 'alipay' | 'unionpay'
  /** True if there is nothing to pay, despite the name. */
  useBalance: boolean
  userCouponId?: string
  /** Only the mini-program in WeChat sends this login code. */
  code?: string
}

/** `paymentUrl` has the parameters for the pay page, as an object or as JSON text. */
interface PropertyFeeOrder {
  outTradeNo?: string
  tradeNo?: string
  paymentUrl?: unknown
}

const billUrl = '/app/pfpHouseBill'
const orderUrl = '/app/pfpPaymentRecord/order'

export const getPfpBillSummary = (params: { communityId: string }) => requestList<PropertyFeeHouse>({ url: `${billUrl}/summary`, params })
/** Asks only for unpaid bills, because all bills could be too many for one answer. */
export async function listUnpaidBills(houseId: string, options?: QuietOption) {
  const params = { houseId, payStatus: unpaidBill, pageSize: 1000 }
  const { rows } = await requestPage<PropertyBill>({ url: `${billUrl}/list`, params, ...options })
  return rows.filter(({ payStatus }) => Number(payStatus ?? unpaidBill) === unpaidBill)
}
export const getPfpBillDetail = (id: string) => requestData<PropertyBillDetail>({ url: path`/app/pfpHouseBill/${id}` })
export const getPfpPaymentRecords = (params: { houseId: string, pageNum: number, pageSize: number }, options?: QuietOption) =>
  requestPage<PropertyFeePaymentRecord>({ url: `${billUrl}/paymentRecordList`, params, ...options })

export const getPfpPayInfo = (data: FeeSelection & { couponId?: string }) =>
  requestData<Partial<PropertyFeePayInfo>>({ url: `${orderUrl}/payInfo`, method: 'post', data, isReadOnly: true })
export const getPfpCouponOptions = (data: FeeSelection) =>
  request<unknown>({ url: `${orderUrl}/payInfo/coupon`, method: 'post', data, isReadOnly: true })

export const createPfpPaymentOrder = ({ code, ...data }: PropertyFeeOrderRequest) =>
  request<PropertyFeeOrder | undefined>({ url: withLoginCode(orderUrl, code), method: 'post', data })
export const getPfpPaymentStatus = (params: { houseId: string, outTradeNo: string }, options?: Pick<RequestOptions, 'quiet'>) =>
  request<{ outTradeNo?: string } | undefined>({ url: '/app/pfpPaymentRecord/status', params, isReadOnly: true, ...options })
