/** What goes on in one tab of the browser, as the others can tell. An app on a phone has only one. */
const locks = navigator.locks as LockManager | undefined
const here = new Map<string, number>()

const count = (name: string, change: 1 | -1) => here.set(name, (here.get(name) ?? 0) + change)

/** Says so for as long as it runs: a tab that is closed, or loads anew, goes silent by itself. */
export async function runNamed<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  count(name, 1)
  let running: Promise<Result> | undefined
  const begin = () => (running ??= run())
  try {
    // A browser that keeps nothing refuses these too.
    await locks?.request(name, { mode: 'shared' }, begin).catch(() => {})
    return await begin()
  } finally {
    count(name, -1)
  }
}

export const isRunning = async (name: string) =>
  Boolean(here.get(name) || (await locks?.query().catch(() => undefined))?.held?.some(lock => lock.name === name))
