export const wait = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

/** Returns the same promise, but rejects after `ms`. */
export function rejectAfter<Result>(ms: number, promise: Promise<Result>) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`no answer within ${ms} ms`)), ms)
  })
  return Promise.race([promise, late]).finally(() => clearTimeout(timer))
}

/** Runs `work`, and cancels it by its signal if it takes longer than `ms`. */
export async function withTimeLimit<Result>(ms: number, work: (signal: AbortSignal) => Promise<Result>) {
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), ms)
  try {
    return await work(patience.signal)
  } finally {
    clearTimeout(timer)
  }
}

/** Returns a function that runs only once after a series of calls, `ms` after the last one. */
export function debounce<Args extends unknown[]>(run: (...args: Args) => unknown, ms = 500) {
  let timer: ReturnType<typeof setTimeout>
  return (...args: Args) => {
    clearTimeout(timer)
    timer = setTimeout(run, ms, ...args)
  }
}
