import { toComparable } from '@/utils/sameValue'

/**
 * Adds the rows of `pages` below the rows that show. The first of these pages shows already. It was loaded again, since other users may
 * have added or deleted rows while the user was scrolling. No row shows twice.
 */
export function joinPages<Row>(shown: Row[], pages: Row[][], idOf: (row: Row) => unknown) {
  const hasId = (row: Row) => idOf(row) !== undefined
  if (!shown.every(hasId) || !pages.flat().every(hasId)) return joinWithoutIds(shown, pages)
  const ids = new Set(shown.map(idOf))
  const last = pages[0].findLastIndex(row => ids.has(idOf(row)))
  const added = [pages[0].slice(last + 1), ...pages.slice(1)].flat()
  return [...shown, ...added.filter(row => !ids.has(idOf(row)) && ids.add(idOf(row)))]
}

/**
 * Joins rows without ids. Two different rows may have the same text, so only rows at the end of the list are compared with the new ones.
 */
function joinWithoutIds<Row>(shown: Row[], pages: Row[][]) {
  // After the last page, some servers send the last page again.
  const added = pages.filter((page, index) => !index || toComparable(page) !== toComparable(pages[index - 1])).flat()
  const [before, texts] = [shown, added].map(rows => rows.map(toComparable))
  /** Compares the new rows before `end` with the last rows on the screen, from the bottom up. Returns how many are the same in a row. */
  const countSame = (end: number) => {
    let count = 0
    while (count < Math.min(end, before.length) && texts[end - 1 - count] === before.at(-1 - count)) count++
    return count
  }
  const { length } = pages[0]
  // If the rows on the screen end with the whole first page, only the rows after that page are new.
  if (before.length && countSame(length) === length) return [...shown, ...added.slice(length)]
  // Otherwise we look for the place where most rows are the same as the last rows on the screen. The rows after it are new. If there is no
  // such place, the rows are new after the last row of the first page that shows anywhere.
  const counts = texts.map((_, index) => countSame(index + 1))
  const most = Math.max(0, ...counts)
  const lastOld = most ? counts.indexOf(most) : texts.slice(0, length).findLastIndex(text => before.includes(text))
  return [...shown, ...added.slice(lastOld + 1)]
}
