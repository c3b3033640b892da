const hour = 3600_000

/** Returns the time in China, this many hours from now. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')

/** Writes the hour 9 as "09:00". */
export const clockOf = (hour: number) => `${String(hour).padStart(2, '0')}:00`
