import { request, requestList, requestPage, type PageRequest } from '@/api/request'

export type BalanceChangeType = 'pay' | 'recharge' | 'refund' | 'gift'

export interface BalanceRecord {
  id: string
  changeType: BalanceChangeType
  changeReason: string
  createTime: string
  /** This amount is negative if the user has spent money. */
  balanceChange: number | string
  balanceAfter: number | string
}

export interface RechargePackage {
  id: string
  rechargeAmount: number | string
  giftAmount?: number | string
  /** One of `stockTypes`. */
  stockType?: string
  stock?: number | string
}

/** An empty `changeType` lists all types. */
export const pageBalanceRecord = (page: PageRequest & { changeType: BalanceChangeType | '' }) =>
  requestPage<BalanceRecord>({ url: '/app/user/balance/record/page', params: page })

export const listRechargeConfig = () => requestList<RechargePackage>({ url: '/app/recharge/config/list' })

export interface RechargeOrder {
  rechargeAmount: number
  payChannelCode: string
  /** The id of the chosen recharge package. */
  configId: string | null
  /** WeChat's login code, in the mini-program. */
  code?: string
}

export const createRechargeOrder = (order: RechargeOrder) =>
  request({ url: '/app/recharge/order/create', method: 'post', data: order })
export const queryRechargeOrder = (orderCode: string) =>
  request({ url: '/app/recharge/order/query', params: { orderCode }, quiet: true })
export const cancelPendingRecharge = (orderCode: string) =>
  request({ url: '/app/recharge/order/cancelPending', params: { orderCode }, quiet: true })
