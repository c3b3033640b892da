const hour = 3600_000

/** Returns the time so many hours from now, in China's time zone. A negative number gives a time in the past. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')
