/** Runs once, so many ms after the last of a series of calls. */
export function debounce<Args extends unknown[]>(run: (...args: Args) => unknown, ms = 500) {
  let timer: ReturnType<typeof setTimeout>
  return (...args: Args) => {
    clearTimeout(timer)
    timer = setTimeout(run, ms, ...args)
  }
}
