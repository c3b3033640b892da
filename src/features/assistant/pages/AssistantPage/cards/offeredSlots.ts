/*
 * Turns a time card into the slots of one day, each with a label, a note and whether it can be
 * chosen. The card's own slots take precedence, and business hours are cut into slots only if it
 * has none and allows that. Both kinds then pass the same checks against the current time.
 */
import type { Day, TimeSlot } from '@/components/service/visit-times/timeSlots'
import dayjs from '@/platform/dayjs'
import { toClock, toMinutes } from '@/utils/clock'
import type { OfferedSlot, TimeCard } from './cardData'

function hourlySlots(date: string, opening: string, closing: string): OfferedSlot[] {
  const end = toMinutes(closing)
  const lastHour = Math.floor(end / 60)
  const slots: OfferedSlot[] = []
  for (let start = toMinutes(opening); start < end;) {
    const next = Math.floor(start / 60) + 1
    // The minutes after the last full hour join the slot before it: 08:30 to 17:45 starts with
    // 08:30-09:00 and ends with 16:00-17:45.
    const until = next >= lastHour ? end : next * 60
    slots.push({ date, timeRange: `${toClock(start)}-${toClock(until)}` })
    start = until
  }
  return slots
}

export function offeredSlots({ slots, options, appointmentAdvanceHours = 0 }: TimeCard, { date }: Day): (TimeSlot & OfferedSlot)[] {
  const { fallbackSlots, businessStart = '', businessEnd = '' } = options ?? {}
  const hourly = () => fallbackSlots ? hourlySlots(date, businessStart, businessEnd) : []
  // If the card has slots for other days only, this day stays empty.
  const offered = slots?.length ? slots.filter(slot => slot.date === date && slot.timeRange) : hourly()
  const earliest = dayjs().add(appointmentAdvanceHours, 'hour')
  return offered.map((slot) => {
    const start = dayjs(`${date} ${slot.timeRange.split('-')[0]}`)
    // A slot from `hourlySlots` can't be booked after its hour has begun: at 08:10 it is too late for 08:30-09:00.
    const deadline = slots?.length ? start : start.startOf('hour')
    const isTooLate = !deadline.isAfter(dayjs())
    const disabled = Boolean(slot.soldOut) || isTooLate || !start.isAfter(earliest)
    const left = slot.remaining ?? undefined
    return {
      ...slot, remaining: left, label: slot.timeRange, value: slot.timeRange, disabled, appointmentDate: date,
      note: disabled ? '已约满' : left === undefined ? '' : `剩余${left}`,
    }
  })
}
