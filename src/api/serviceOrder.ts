import { path, request, requestData } from '@/utils/request'

/** A booked door-to-door service. */
export interface ServiceOrder {
  id: string | number
  /** "1" to be paid, "2" failed, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string | number
  /** "0" cancelled, "1" to be paid; all others follow the payment. */
  appointmentStatus?: string | number
  [field: string]: unknown
}

/** From the balance by `payChannel` 2, online by a channel code. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** WeChat's login code, of the mini-program, goes into the address. */
export const withCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

export const getUserOrder = (id: string | number) => requestData<ServiceOrder | undefined>({ url: path`/app/biz/benefit/userOrder/${id}` })

/** Whoever takes money tells the user of a refusal, here and in the requests to pay for other orders. */
export const payUserOrder = (params: PayWay & { orderId: string | number }, code?: string) =>
  request({ url: withCode('/app/biz/benefit/userOrder/pay', code), params, showErrorToast: false })

/** A payment that follows an order: a price difference, or the fee of a new date or of a refund. */
export interface PriceAdjustment {
  id: string | number
  /** As for orders; only "3" is paid. */
  payStatus?: string | number
  [field: string]: unknown
}

export const getServicePriceAdjustment = (id: string | number) =>
  requestData<PriceAdjustment | undefined>({ url: path`/app/biz/benefit/servicePriceAdjustments/${id}` })

export const payServicePriceAdjustment = (params: PayWay & { priceAdjustmentsId: string | number, code?: string }) =>
  request({ url: '/app/biz/benefit/servicePriceAdjustments/pay', params, showErrorToast: false })
