/** What bookings of all kinds of places share: how long they wait for their money, and when they let somebody in. */
import dayjs, { type Dayjs } from 'dayjs'
import { Refusal } from '../../http.ts'

/** How long an unpaid booking keeps its hours and its coupon, in ms. */
const patience = 15 * 60000
export const payableUntil = () => Date.now() + patience
export const secondsLeft = (payBefore: number) => Math.max(0, Math.floor((payBefore - Date.now()) / 1000))

const minutesOf = (clock: string) => Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3, 5))

interface Hours { startTime?: unknown, endTime?: unknown }

/** From when to when, in minutes of the day on which it begins: it may end after midnight. */
export function minutesIn({ startTime, endTime }: Hours) {
  const [from, to] = [startTime, endTime].map(clock => minutesOf(String(clock ?? '')))
  return [from, to > from ? to : to + 24 * 60]
}

export function overlaps(hours: Hours, from: number, to: number) {
  const [start, end] = minutesIn(hours)
  return start < to && end > from
}

/** Who comes may warm up or lay the table first. */
const earlyMinutes = 10

/** Lets somebody in from shortly before a booking begins until it ends. */
export function checkEntry([start, end]: Dayjs[]) {
  const opens = start.subtract(earlyMinutes, 'minute')
  if (dayjs().isBefore(opens)) throw new Refusal(`未到预约时间，${opens.format('M月D日 HH:mm')} 起可入场`)
  if (dayjs().isAfter(end)) throw new Refusal('该预约已过期')
}
