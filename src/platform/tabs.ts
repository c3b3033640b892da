/** Lets browser tabs know what runs in the others. An app on a phone has only one tab. */
const locks = navigator.locks as LockManager | undefined
const here = new Map<string, number>()

const count = (name: string, change: 1 | -1) => here.set(name, (here.get(name) ?? 0) + change)

/** Runs something under a name that other tabs can see. If the tab closes or reloads, the name is free again. */
export async function runNamed<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  count(name, 1)
  let running: Promise<Result> | undefined
  const begin = () => (running ??= run())
  try {
    // Browsers without storage have no locks either.
    await locks?.request(name, { mode: 'shared' }, begin).catch(() => {})
    return await begin()
  } finally {
    count(name, -1)
  }
}

export const isRunning = async (name: string) =>
  Boolean(here.get(name) || (await locks?.query().catch(() => undefined))?.held?.some(lock => lock.name === name))
