/** Washes that are ordered: how they stand, and the page from which each is followed. */
import type { Quietly } from '@/api/request'
import dayjs from '@/platform/dayjs'
import { formatAddress, parseAddress, type QueryValues } from '@/platform/pages'
import { statusTable } from '@/utils/statusTable'
import { listWashCarOrders, type WashCarOrder } from './api/washCar'

export const washStatuses: Record<string, [text: string, color: string]> = {
  0: ['待付款', 'error'], 1: ['已支付', 'success'], 2: ['运行中', 'primary'], 3: ['已完成', 'success'], 4: ['失败', 'error'],
  9: ['已取消', 'text-grey'],
}
export const washStatus = statusTable(washStatuses, ['未知', 'text-grey'])

export const isEnded = ({ payStatus = '' }: WashCarOrder) => ['3', '4', '9'].includes(payStatus)
/** Any other state has still to be paid for, whatever its name. */
export const isPaidWash = ({ payStatus = '' }: WashCarOrder) => ['1', '2', '3'].includes(payStatus)
/** Paid, and the machine hasn't finished. */
export const isUnderway = ({ payStatus = '' }: WashCarOrder) => ['1', '2'].includes(payStatus)
/** A machine takes minutes from the payment on. What is older than an hour has been forgotten by everybody. */
export const isRecent = ({ payTime, createTime }: WashCarOrder, minutes = 60) =>
  dayjs().diff(payTime ?? createTime, 'minute', true) < minutes

/** On any machine, or on this one. */
interface Place {
  machineno?: string
  /**
   * Minutes of a wash there, 0 if it doesn't say, for whoever finds it free: what should be over by then is, or never began, whatever
   * the service says, and so is one without its times.
   */
  runTime?: number
}
/** In minutes. */
const longestWash = 20

/** The wash that the user has paid and that isn't over. */
export function findRunning(orders: WashCarOrder[], { machineno, runTime }: Place) {
  const minutes = runTime === undefined ? undefined : (runTime || longestWash) + 5
  const isDated = ({ payTime, createTime }: WashCarOrder) => Boolean(payTime ?? createTime) || runTime === undefined
  return orders.find(order =>
    isUnderway(order) && isDated(order) && isRecent(order, minutes) && (!machineno || order.machineno === machineno))
}

/** Among the user's washes are the latest ones: not every service lists these first. */
export const listWashes = async (options?: Quietly) => (await listWashCarOrders({ pageNum: 1, pageSize: 100 }, options)).rows
export const findRunningWash = async ({ machineno, ...options }: Quietly & Pick<Place, 'machineno'> = {}) =>
  findRunning(await listWashes(options), { machineno })
/** Those that have come since. */
export const listNewWashes = async (before: WashCarOrder[]) =>
  (await listWashes()).filter(({ orderNo }) => !before.some(known => known.orderNo === orderNo))

const washPage = (name: string, query: QueryValues) => formatAddress(parseAddress(`/pagesSub/washCar/${name}`, query))

/** What the pages of a running wash hand on. */
export interface WashRun {
  /** A kind, or the machine's own type. */
  type: string
  orderNo: string
  machineno?: string
  runTime?: number | string | null
  amount?: number | string
}

export const startingPage = ({ type, orderNo, amount, machineno, runTime }: WashRun) =>
  washPage('starting', { type, orderNo, amount, machineno, runTime })
export const runningPage = ({ type, orderNo, machineno, runTime }: WashRun) => washPage('running', { type, orderNo, machineno, runTime })
export const endPage = ({ type, orderNo }: WashRun) => washPage('finished', { type, orderNo })

/** Where a paid wash stands now. */
export function pageOfWash({ payStatus, machineType, type = '', ...order }: WashCarOrder) {
  const run = { ...order, type: machineType || type }
  return payStatus === '1' ? startingPage(run) : payStatus === '2' ? runningPage(run) : endPage(run)
}

const payTypes: Record<string, string> = { 1: '线上支付', 2: '余额支付', 3: '积分支付' }
export const payTypeName = ({ payType = '' }: WashCarOrder) => payTypes[payType.trim()] ?? payType
