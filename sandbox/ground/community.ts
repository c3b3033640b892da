const hour = 3600_000

/** Returns China's time `hours` from now, or before now if `hours` is negative. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')
