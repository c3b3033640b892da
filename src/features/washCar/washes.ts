/** Reads the state of washes, and finds the page that follows each. */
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
/** Every other state means that the wash isn't paid. */
export const isPaidWash = ({ payStatus = '' }: WashCarOrder) => ['1', '2', '3'].includes(payStatus)
/** Returns whether a wash is paid and not yet over. */
export const isUnderway = ({ payStatus = '' }: WashCarOrder) => ['1', '2'].includes(payStatus)
/** A wash takes minutes. One that is older than an hour isn't running any more. */
export const isRecent = ({ payTime, createTime }: WashCarOrder, minutes = 60) =>
  dayjs().diff(payTime ?? createTime, 'minute', true) < minutes

/** The machine. Without it, this is about any machine. */
interface Place {
  machineno?: string
  /**
   * Given for a machine that is free: the minutes of a wash there, or 0 if it doesn't say. Then a wash that should be over by now
   * doesn't count as running, whatever the service says, nor does one without its times.
   */
  runTime?: number
}
/** In minutes. */
const longestWash = 20

/** Finds the wash that the user has paid and that isn't over. */
export function findRunning(orders: WashCarOrder[], { machineno, runTime }: Place) {
  const minutes = runTime === undefined ? undefined : (runTime || longestWash) + 5
  const isDated = ({ payTime, createTime }: WashCarOrder) => Boolean(payTime ?? createTime) || runTime === undefined
  return orders.find(order =>
    isUnderway(order) && isDated(order) && isRecent(order, minutes) && (!machineno || order.machineno === machineno))
}

/** Lists enough washes that the latest are among them, since not every service lists these first. */
export const listWashes = async (options?: Quietly) => (await listWashCarOrders({ pageNum: 1, pageSize: 100 }, options)).rows
export const findRunningWash = async ({ machineno, ...options }: Quietly & Pick<Place, 'machineno'> = {}) =>
  findRunning(await listWashes(options), { machineno })
/** Lists the washes that aren't among the earlier ones. */
export const listNewWashes = async (before: WashCarOrder[]) =>
  (await listWashes()).filter(({ orderNo }) => !before.some(known => known.orderNo === orderNo))

const washPage = (name: string, query: QueryValues) => formatAddress(parseAddress(`/pagesSub/washCar/${name}`, query))

/** What the pages of a running wash pass on to each other. */
export interface WashRun {
  /** The kind of machine, or the machine's own type. */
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

/** The page that shows a paid wash now. */
export function pageOfWash({ payStatus, machineType, type = '', ...order }: WashCarOrder) {
  const run = { ...order, type: machineType || type }
  return payStatus === '1' ? startingPage(run) : payStatus === '2' ? runningPage(run) : endPage(run)
}

const payTypes: Record<string, string> = { 1: '线上支付', 2: '余额支付', 3: '积分支付' }
export const payTypeName = ({ payType = '' }: WashCarOrder) => payTypes[payType.trim()] ?? payType
