/** The same seed and name always give the same choices. */
export function randomOf(seed: number | string, name = '') {
  // Every draw moves this state on, so an added draw changes all later ones from the same
  // generator.
  let state = [...`${seed}/${name}`].reduce((hash, letter) => Math.imul(hash ^ letter.charCodeAt(0), 16777619), 2166136261) >>> 0
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296
  }
  next()
  // Draws are at least 0 and below 1, so `pick` stays inside the list; an empty list gives
  // undefined.
  return {
    chance: (share: number) => next() < share,
    pick: <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)],
    between: (low: number, high: number) => low + next() * (high - low),
  }
}
