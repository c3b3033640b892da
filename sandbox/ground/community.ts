const hour = 3600_000

/** A moment so many hours from now, as the service writes it in the community's own time zone. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')
