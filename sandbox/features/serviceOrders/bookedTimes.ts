/*
 * Works out payment deadlines, overlapping hours and permitted entry, without keeping state.
 * Deadlines are in epoch milliseconds, hours in minutes since midnight.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { Refusal } from '../../http.ts'

const timeToPay = 15 * 60000
export const payableUntil = () => Date.now() + timeToPay
export const secondsLeft = (payBefore: number) => Math.max(0, Math.floor((payBefore - Date.now()) / 1000))

const minutesOf = (clock: string) => Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3, 5))

interface Hours { startTime?: unknown, endTime?: unknown }

/** Returns the start and the end in minutes since midnight. The end may be on the next day. */
export function minutesIn({ startTime, endTime }: Hours) {
  const [from, to] = [startTime, endTime].map(clock => minutesOf(String(clock ?? '')))
  // 22:00 to 02:00 gives 1320 and 1560. Two missing times both read as 0 and give the whole day.
  return [from, to > from ? to : to + 24 * 60]
}

export function overlaps(hours: Hours, from: number, to: number) {
  const [start, end] = minutesIn(hours)
  // Ranges that only touch don't overlap: one ending at 600 leaves 600 free.
  return start < to && end > from
}

const earlyMinutes = 10

export function checkEntry([start, end]: Dayjs[]) {
  const opens = start.subtract(earlyMinutes, 'minute')
  if (dayjs().isBefore(opens)) throw new Refusal(`未到预约时间，${opens.format('M月D日 HH:mm')} 起可入场`)
  if (dayjs().isAfter(end)) throw new Refusal('该预约已过期')
}
