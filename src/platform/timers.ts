export const wait = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

/** The same promise with a limit: it rejects after so many ms, and a later answer doesn't count. */
export function within<Result>(ms: number, promise: Promise<Result>) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`no answer within ${ms} ms`)), ms)
  })
  return Promise.race([promise, late]).finally(() => clearTimeout(timer))
}

/** Work that can be given up, and is after so many ms. */
export async function withTimeLimit<Result>(ms: number, work: (signal: AbortSignal) => Promise<Result>) {
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), ms)
  try {
    return await work(patience.signal)
  } finally {
    clearTimeout(timer)
  }
}

/** Runs once, so many ms after the last of a series of calls. */
export function debounce<Args extends unknown[]>(run: (...args: Args) => unknown, ms = 500) {
  let timer: ReturnType<typeof setTimeout>
  return (...args: Args) => {
    clearTimeout(timer)
    timer = setTimeout(run, ms, ...args)
  }
}
