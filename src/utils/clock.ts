const two = (part: unknown) => String(part).padStart(2, '0')

const day = 24 * 60

export const toClock = (minutes: number): string =>
  minutes > day ? toClock(minutes - day) : `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`

export function toMinutes(clock: string) {
  const [hour = 0, minute = 0] = clock.split(':').map(part => Number(part) || 0)
  return hour * 60 + minute
}

/** The end in minutes since midnight of the first day, such as 25 * 60 for a period from 20:00 to 01:00. */
export function toEndMinutes(start: string, end: string) {
  const minutes = toMinutes(end) || day
  return minutes < toMinutes(start) ? minutes + day : minutes
}

/** Turns "9:5", "09:05:00" and {hour: 9, minute: 5} into "09:05". */
export function toClockText(value: unknown, fallback = '') {
  const { hour, minute } = Object(value)
  if (typeof hour === 'number' && typeof minute === 'number') return `${two(hour)}:${two(minute)}`
  const [, hours, minutes] = /^(\d{1,2}):(\d{1,2})/.exec(String(value ?? '')) ?? []
  return hours ? `${two(hours)}:${two(minutes)}` : fallback
}
