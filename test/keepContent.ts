const typeOf = (value: unknown) => Object.prototype.toString.call(value).slice(8, -1)

/** Returns the value's content, and a function that restores it. */
function keepOwnContent(value: unknown): { content: unknown[], restore: () => void } | undefined {
  if (Array.isArray(value)) {
    const content = [...value]
    return { content, restore: () => void value.splice(0, value.length, ...content) }
  }
  if (typeOf(value) === 'Map') {
    const map = value as Map<unknown, unknown>
    const entries = [...map]
    return { content: entries.flat(), restore: () => (map.clear(), entries.forEach(([key, item]) => map.set(key, item))) }
  }
  if (typeOf(value) === 'Set') {
    const set = value as Set<unknown>
    const content = [...set]
    return { content, restore: () => (set.clear(), content.forEach(item => set.add(item))) }
  }
  // Nobody changes the objects of other classes, such as dates.
  if (typeOf(value) !== 'Object' || !['Object', undefined].includes(value!.constructor?.name)) return undefined
  const record = value as Record<string, unknown>
  const copy = { ...record }
  return {
    content: Object.values(copy),
    restore() {
      for (const name of Object.keys(record)) if (!(name in copy)) delete record[name]
      Object.assign(record, copy)
    },
  }
}

/** The returned function gives `root`, and everything in it, the content that it has now. The objects themselves stay the same. */
export function keepContent(root: unknown) {
  const found = new Set([root])
  const restorers: (() => void)[] = []
  for (const value of found) {
    const kept = keepOwnContent(value)
    if (!kept) continue
    restorers.push(kept.restore)
    for (const item of kept.content) if (typeof item === 'object') found.add(item)
  }
  return () => restorers.forEach(restore => restore())
}
