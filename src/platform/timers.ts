export const wait = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

/** For what a page can do without at first, such as the user's position, because the phone may ask the user before it answers. */
export const waitBriefly = (promise: Promise<unknown>) => Promise.race([promise, wait(1500)])

export function rejectAfter<Result>(ms: number, promise: Promise<Result>) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`no answer within ${ms} ms`)), ms)
  })
  return Promise.race([promise, late]).finally(() => clearTimeout(timer))
}

export async function withTimeLimit<Result>(ms: number, work: (signal: AbortSignal) => Promise<Result>) {
  const controller = new AbortController()
  const timer = setTimeout(() => controller.abort(), ms)
  try {
    return await work(controller.signal)
  } finally {
    clearTimeout(timer)
  }
}

export function debounce<Args extends unknown[]>(run: (...args: Args) => unknown, ms = 500) {
  let timer: ReturnType<typeof setTimeout>
  return (...args: Args) => {
    clearTimeout(timer)
    timer = setTimeout(run, ms, ...args)
  }
}
