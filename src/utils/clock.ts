/** Times of the day as texts, "HH:mm", and as minutes since midnight. */

const two = (part: unknown) => String(part).padStart(2, '0')

export const toClock = (minutes: number) => `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`

/** What a text lacks, or says in letters, counts as 0. */
export function toMinutes(clock: string) {
  const [hour = 0, minute = 0] = clock.split(':').map(part => Number(part) || 0)
  return hour * 60 + minute
}

/** Reads "9:5", "09:05:00" and {hour: 9, minute: 5}, as the servers write times, as "09:05"; anything else is the fallback. */
export function toClockText(value: unknown, fallback = '') {
  const { hour, minute } = Object(value)
  if (typeof hour === 'number' && typeof minute === 'number') return `${two(hour)}:${two(minute)}`
  const [, hours, minutes] = /^(\d{1,2}):(\d{1,2})/.exec(String(value ?? '')) ?? []
  return hours ? `${two(hours)}:${two(minutes)}` : fallback
}
