const hour = 3600_000

/** The time this many hours from now, written in the community's time zone, as the service does. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')
