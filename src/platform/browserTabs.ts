/** Tells a browser tab whether a certain task is running in another tab. */
const locks = navigator.locks as LockManager | undefined
/** The number of tasks that are running in this tab, by their names. */
const runningHere = new Map<string, number>()

const changeCount = (name: string, change: 1 | -1) => runningHere.set(name, (runningHere.get(name) ?? 0) + change)

/** Runs a task under a name, for which `isTaskRunning` returns true in all tabs until the task ends. */
export async function runNamedTask<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  changeCount(name, 1)
  let running: Promise<Result> | undefined
  const begin = () => (running ??= run())
  try {
    // In a browser without storage, the locks don't work either. Then the task runs without one.
    await locks?.request(name, { mode: 'shared' }, begin).catch(() => {})
    return await begin()
  } finally {
    changeCount(name, -1)
  }
}

export const isTaskRunning = async (name: string) =>
  Boolean(runningHere.get(name) || (await locks?.query().catch(() => undefined))?.held?.some(lock => lock.name === name))
