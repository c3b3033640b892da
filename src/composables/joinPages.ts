import { toComparable } from '@/utils/sameValue'

/** `pages[0]` may contain rows that are already on the screen. */
export function joinPages<Row>(shown: Row[], pages: Row[][], idOf: (row: Row) => unknown) {
  const hasId = (row: Row) => idOf(row) !== undefined
  if (!shown.every(hasId) || !pages.flat().every(hasId)) return joinWithoutIds(shown, pages)
  const ids = new Set(shown.map(idOf))
  const last = pages[0].findLastIndex(row => ids.has(idOf(row)))
  const added = [pages[0].slice(last + 1), ...pages.slice(1)].flat()
  return [...shown, ...added.filter(row => !ids.has(idOf(row)) && ids.add(idOf(row)))]
}

/** Comparing single rows isn't enough, because two different rows may have equal texts. */
function joinWithoutIds<Row>(shown: Row[], pages: Row[][]) {
  // Some servers send the last page again when the app asks for the page after it.
  const added = pages.filter((page, index) => !index || toComparable(page) !== toComparable(pages[index - 1])).flat()
  const [before, texts] = [shown, added].map(rows => rows.map(toComparable))
  const countSame = (end: number) => {
    let count = 0
    while (count < Math.min(end, before.length) && texts[end - 1 - count] === before.at(-1 - count)) count++
    return count
  }
  const { length } = pages[0]
  if (before.length && countSame(length) === length) return [...shown, ...added.slice(length)]
  // If the list has changed, finds the place that fits the last rows on the screen best. The rows after this place are new.
  const counts = texts.map((_, index) => countSame(index + 1))
  const most = Math.max(0, ...counts)
  // If no place fits, the last row on the screen may have been deleted, so the app looks for any row that is on the screen.
  const lastOld = most ? counts.indexOf(most) : texts.slice(0, length).findLastIndex(text => before.includes(text))
  return [...shown, ...added.slice(lastOld + 1)]
}
