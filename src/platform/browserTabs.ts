/**
 * Shows tabs each other's running tasks through shared locks, which don't make tasks wait for one
 * another. The counts cover this tab even without locks.
 */
const locks = navigator.locks as LockManager | undefined
const runningHere = new Map<string, number>()

const changeCount = (name: string, change: 1 | -1) => runningHere.set(name, (runningHere.get(name) ?? 0) + change)

export async function runNamedTask<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  changeCount(name, 1)
  let running: Promise<Result> | undefined
  // Starts `run` one time only: the second call starts it if the lock failed, or else returns the
  // same promise with its error.
  const begin = () => (running ??= run())
  try {
    await locks?.request(name, { mode: 'shared' }, begin).catch(() => {})
    return await begin()
  } finally {
    changeCount(name, -1)
  }
}

export const isTaskRunning = async (name: string) =>
  Boolean(runningHere.get(name) || (await locks?.query().catch(() => undefined))?.held?.some(lock => lock.name === name))
