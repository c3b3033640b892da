import { request, requestList, requestPage, type PageRequest } from '@/api/request'

export type BalanceChangeType = 'pay' | 'recharge' | 'refund' | 'gift'

export interface BalanceRecord {
  id: string
  changeType: BalanceChangeType
  changeReason: string
  createTime: string
  /** Negative when money went out. */
  balanceChange: number | string
  balanceAfter: number | string
}

export interface RechargePackage {
  id: string
  rechargeAmount: number | string
  giftAmount?: number | string
  /** "1": only as many as `stock` says. "0": any number. */
  stockType?: string
  stock?: number | string
}

/** An empty type asks for all. */
export const pageBalanceRecord = (page: PageRequest & { changeType: BalanceChangeType | '' }) =>
  requestPage<BalanceRecord>({ url: '/app/user/balance/record/page', params: page })

export const listRechargeConfig = () => requestList<RechargePackage>({ url: '/app/recharge/config/list' })

export interface RechargeOrder {
  rechargeAmount: number
  payChannelCode: string
  /** The package that gives the gift. */
  configId: string | null
  /** WeChat's login code, in the mini-program. */
  code?: string
}

/** The cashier tells the user of a refusal. */
export const createRechargeOrder = (order: RechargeOrder) =>
  request({ url: '/app/recharge/order/create', method: 'post', data: order, showErrorToast: false })
export const queryRechargeOrder = (orderCode: string) =>
  request({ url: '/app/recharge/order/query', params: { orderCode }, quiet: true })
export const cancelPendingRecharge = (orderCode: string) =>
  request({ url: '/app/recharge/order/cancelPending', params: { orderCode }, quiet: true })
