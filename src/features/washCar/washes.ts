import type { QuietOption } from '@/api/request'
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
export const isPaidWash = ({ payStatus = '' }: WashCarOrder) => ['1', '2', '3'].includes(payStatus)
export const isUnderway = ({ payStatus = '' }: WashCarOrder) => ['1', '2'].includes(payStatus)
/** A wash that is older than this many minutes has ended, whatever its status says. */
export const isRecent = ({ payTime, createTime }: WashCarOrder, minutes = 60) =>
  dayjs().diff(payTime ?? createTime, 'minute', true) < minutes

interface WashSearch {
  machineno?: string
  runTime?: number
}
const longestWash = 20

export function findRunning(orders: WashCarOrder[], { machineno, runTime }: WashSearch) {
  const minutes = runTime === undefined ? undefined : (runTime || longestWash) + 5
  const hasTime = ({ payTime, createTime }: WashCarOrder) => Boolean(payTime ?? createTime)
  return orders.find(order =>
    isUnderway(order) && (runTime === undefined || hasTime(order)) && isRecent(order, minutes)
    && (!machineno || order.machineno === machineno))
}

/** Loads 100 orders, because the latest wash may not come first. */
export const listWashes = async (options?: QuietOption) => (await listWashCarOrders({ pageNum: 1, pageSize: 100 }, options)).rows
export const findRunningWash = async ({ machineno, ...options }: QuietOption & Pick<WashSearch, 'machineno'> = {}) =>
  findRunning(await listWashes(options), { machineno })
export const listNewWashes = async (before: WashCarOrder[]) =>
  (await listWashes()).filter(({ orderNo }) => !before.some(known => known.orderNo === orderNo))

const washPage = (name: string, query: QueryValues) => formatAddress(parseAddress(`/pagesSub/washCar/${name}`, query))

export interface WashRun {
  /** "indoor", "outdoor", or the machine's own type. */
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

export function pageOfWash({ payStatus, machineType, type = '', ...order }: WashCarOrder) {
  const run = { ...order, type: machineType || type }
  return payStatus === '1' ? startingPage(run) : payStatus === '2' ? runningPage(run) : endPage(run)
}

const payTypes: Record<string, string> = { 1: '线上支付', 2: '余额支付', 3: '积分支付' }
export const payTypeName = ({ payType = '' }: WashCarOrder) => payTypes[payType.trim()] ?? payType
