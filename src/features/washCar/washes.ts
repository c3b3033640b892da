/*
 * Judges by an order's status and times whether a wash has ended or is underway, and builds the
 * addresses of the pages for its stages. The status checks build on one another and need only
 * `payStatus`; the searches load a list and add a time limit and a machine to them. `pageOfWash`
 * joins both halves by turning an order into the address of the page that fits its state.
 */
import type { QuietOption } from '@/api/request'
import dayjs from '@/platform/dayjs'
import { formatAddress, parseAddress, type QueryValues } from '@/platform/pages'
import { statusTable } from '@/utils/statusTable'
import { listWashCarOrders, washPayTypes, washStates, type WashCarOrder } from './api/washCar'

export const washStatuses: Record<string, [text: string, color: string]> = {
  [washStates.unpaid]: ['待付款', 'error'],
  [washStates.paid]: ['已支付', 'success'],
  [washStates.running]: ['运行中', 'primary'],
  [washStates.finished]: ['已完成', 'success'],
  [washStates.failed]: ['失败', 'error'],
  [washStates.cancelled]: ['已取消', 'text-grey'],
}
export const washStatus = statusTable(washStatuses, ['未知', 'text-grey'])

type WashState = Pick<WashCarOrder, 'payStatus'>
/** A failed or cancelled wash may have been paid before. */
export const isFailedOrCancelled = ({ payStatus = '' }: WashState) => [washStates.failed, washStates.cancelled].includes(payStatus)
/**
 * An unpaid wash, or one with an unknown status, is neither ended nor underway, so the two checks
 * aren't opposites.
 */
export const isEnded = (order: WashState) => order.payStatus === washStates.finished || isFailedOrCancelled(order)
export const isUnderway = ({ payStatus = '' }: WashState) => [washStates.paid, washStates.running].includes(payStatus)
/**
 * Goes by the status alone; `readWash` also looks at the payment time, for washes that failed
 * after they were paid.
 */
export const isPaidWash = (order: WashState) => order.payStatus === washStates.finished || isUnderway(order)
/** A wash that is older than this many minutes has ended, whatever its status says. */
export const isRecent = ({ payTime, createTime }: WashCarOrder, minutes = 60) =>
  dayjs().diff(payTime ?? createTime, 'minute', true) < minutes

interface WashSearch {
  machineno?: string
  runTime?: number
}
/**
 * Used in minutes where the run time is 0.
 */
const longestWash = 20

export function findRunning(orders: WashCarOrder[], { machineno, runTime }: WashSearch) {
  // Five minutes are added to the run time: 5 allows 10 minutes, and 0 allows 20 + 5 = 25. Without
  // a run time the value stays undefined, so `isRecent` applies its own 60.
  const minutes = runTime === undefined ? undefined : (runTime || longestWash) + 5
  // Day.js takes an undefined time as now, which would make an order without any time look new.
  // That is ruled out only where a run time is given.
  const hasTime = ({ payTime, createTime }: WashCarOrder) => Boolean(payTime ?? createTime)
  // The first match in the list's order wins, and without a machine's number a wash on any machine
  // will do.
  return orders.find(order =>
    isUnderway(order) && (runTime === undefined || hasTime(order)) && isRecent(order, minutes)
    && (!machineno || order.machineno === machineno))
}

/** Loads 100 orders, because the latest wash may not come first. */
export const listWashes = async (options?: QuietOption) => (await listWashCarOrders({ pageNum: 1, pageSize: 100 }, options)).rows
/**
 * The machine's number is split off, so that only the request's options reach the list. With no
 * run time given, the limit is 60 minutes.
 */
export const findRunningWash = async ({ machineno, ...options }: QuietOption & Pick<WashSearch, 'machineno'> = {}) =>
  findRunning(await listWashes(options), { machineno })
/**
 * Compares by number, so an order that has only changed its status since isn't new.
 */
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

/**
 * Callers may pass a whole order, so the fields are picked here to keep the rest out of the
 * address.
 */
export const startingPage = ({ type, orderNo, amount, machineno, runTime }: WashRun) =>
  washPage('starting', { type, orderNo, amount, machineno, runTime })
export const runningPage = ({ type, orderNo, machineno, runTime }: WashRun) => washPage('running', { type, orderNo, machineno, runTime })
export const endPage = ({ type, orderNo }: WashRun) => washPage('finished', { type, orderNo })

/**
 * The machine's type goes before the order's own, also when the former is an empty string. Every
 * status but paid and running leads to the end page, an unpaid one too.
 */
export function pageOfWash({ payStatus, machineType, type = '', ...order }: WashCarOrder) {
  const run = { ...order, type: machineType || type }
  return payStatus === washStates.paid ? startingPage(run) : payStatus === washStates.running ? runningPage(run) : endPage(run)
}

const payTypes = { [washPayTypes.online]: '线上支付', [washPayTypes.balance]: '余额支付', [washPayTypes.points]: '积分支付' }
/**
 * The code is trimmed for the lookup, and one that isn't in the table is shown as it came.
 */
export const payTypeName = ({ payType = '' }: WashCarOrder) => payTypes[payType.trim()] ?? payType
