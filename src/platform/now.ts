/** The service's time. Phones are wrong, and their clocks are set while the app runs; here is known by how much. */

let difference = 0

/** In ms. Until the service has answered, it is the phone's. */
export const now = () => Date.now() + difference

/**
 * An answer was written, to the second, between the call and its arrival. What fits in there stays: so a phone that is right
 * keeps its time, and a slow line changes nothing that a quicker one has told.
 */
export function hearTime(date = '', askedAt: number) {
  const written = Date.parse(date)
  if (written) difference = Math.min(Math.max(difference, written - Date.now()), written + 1000 - askedAt)
}
