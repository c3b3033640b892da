/** The same promise with a limit: it rejects after so many ms, and a later answer doesn't count. */
export function within<Result>(ms: number, promise: Promise<Result>) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`no answer within ${ms} ms`)), ms)
  })
  return Promise.race([promise, late]).finally(() => clearTimeout(timer))
}
