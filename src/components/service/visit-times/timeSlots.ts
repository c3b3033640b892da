/*
 * Supplies what a user can choose for a visit: fifteen days beginning with today, and the times of
 * one day. These are either whole working hours, worked out from the clock alone, or slots from
 * the provider's stock, loaded for a service. Both kinds share one type, so the picker can show
 * them alike.
 */
import { getServiceAvailableSlots } from '@/api/serviceOrder'
import dayjs from '@/platform/dayjs'
import { toClock } from '@/utils/clock'

export interface Day {
  name: string
  date: string
  /** The number of days from today. */
  index: number
}

export interface TimeSlot {
  label: string
  value: string
  disabled: boolean
  note?: string
  /** Only slots from the provider's stock have this field and the next two. */
  remaining?: number
  slotConfigId?: string
  appointmentDate?: string
}

const names = ['今天', '明天', '后天']
const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

export const listDays = () => Array.from({ length: 15 }, (_, index): Day => {
  const day = dayjs().add(index, 'day')
  // The first three days have relative names. From index 3 on the weekday is used, and day() is 0
  // on Sunday.
  return { name: names[index] ?? weekdays[day.day()], date: day.format('YYYY-MM-DD'), index }
})

const [opening, closing] = [8, 18]

export function listWorkingHours({ index }: Day) {
  // The current hour is never offered: at 09:00 today begins at 10 and has 8 slots, and from 17:00
  // on it has none.
  const first = index ? opening : Math.max(opening, dayjs().hour() + 1)
  return Array.from({ length: Math.max(0, closing - first) }, (_, hour): TimeSlot => {
    const start = (first + hour) * 60
    const label = `${toClock(start)}-${toClock(start + 60)}`
    return { label, value: label, disabled: false }
  })
}

export async function loadStockSlots(serviceId: string, { date }: Day, ownTimes: string[] = []) {
  const { appointmentDate, slots } = await getServiceAvailableSlots(serviceId, date)
  // A slot that starts at this very moment has begun too.
  const hasBegun = (startTime: string) =>
    appointmentDate === dayjs().format('YYYY-MM-DD') && !dayjs(`${appointmentDate} ${startTime}`).isAfter(dayjs())
  // Begun slots are dropped, while sold-out ones stay visible but disabled, unless ownTimes holds
  // their date and label.
  return slots.filter(({ startTime }) => !hasBegun(startTime)).map(({ slotLabel, soldOut, remaining, slotConfigId }): TimeSlot => ({
    label: slotLabel, value: slotLabel, disabled: soldOut && !ownTimes.includes(`${appointmentDate} ${slotLabel}`),
    remaining, slotConfigId, appointmentDate,
  }))
}
