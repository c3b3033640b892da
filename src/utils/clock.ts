/** Converts times of the day between texts such as "09:30" and minutes since midnight. */

const two = (part: unknown) => String(part).padStart(2, '0')

const day = 24 * 60

/** Turns minutes into a text. After 24 hours it starts again: 25 hours give "01:00". Exactly 24 hours give "24:00". */
export const toClock = (minutes: number): string =>
  minutes > day ? toClock(minutes - day) : `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`

/** Turns a text such as "09:30" into minutes. Missing parts, and parts that aren't numbers, count as 0. */
export function toMinutes(clock: string) {
  const [hour = 0, minute = 0] = clock.split(':').map(part => Number(part) || 0)
  return hour * 60 + minute
}

/**
 * Returns the end of a period, in minutes since midnight of the day on which the period starts. If it ends after midnight, this is more
 * than 24 hours: a period from 20:00 to 01:00 gives 25 * 60.
 */
export function toEndMinutes(start: string, end: string) {
  const minutes = toMinutes(end) || day
  return minutes < toMinutes(start) ? minutes + day : minutes
}

/**
 * Brings the servers' times into one form: "9:5", "09:05:00" and {hour: 9, minute: 5} become "09:05". If the value isn't a time, it
 * returns `fallback`.
 */
export function toClockText(value: unknown, fallback = '') {
  const { hour, minute } = Object(value)
  if (typeof hour === 'number' && typeof minute === 'number') return `${two(hour)}:${two(minute)}`
  const [, hours, minutes] = /^(\d{1,2}):(\d{1,2})/.exec(String(value ?? '')) ?? []
  return hours ? `${two(hours)}:${two(minutes)}` : fallback
}
