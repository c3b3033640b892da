/** Counts what the user has changed, so that pages know when their data is old. */

const resourceOf = (url: string) => url.split(/[/?]/, 3).join('/')
/** `made` counts the user's changes, `added` counts their new records, and `at` is the time of the latest change in ms. */
export const userChanges = { made: 0, added: 0, at: -Infinity, resource: '' }
export const countUserChange = (url = '') =>
  void Object.assign(userChanges, { made: userChanges.made + 1, at: performance.now(), resource: resourceOf(url) })
/** Lists then show their new rows at once, because the user looks for the new record there. */
export const countNewRecord = () => void userChanges.added++
/** For this many ms after a change, a server may send the old data. */
export const settlingTime = 1500

let isListLate = false
export const checkIfListLate = ({ url }: { url: string }) =>
  void (isListLate ||= userChanges.resource === resourceOf(url) && performance.now() - userChanges.at < settlingTime)
/**
 * Loads a list after the user has changed one of its records. The result's `mayBeLate` is true if the list may not contain the change yet.
 * Only calls that start before the first `await` in `loadList` count for this.
 */
export function loadAfterChange<Answer>(loadList: () => Answer) {
  isListLate = false
  return { answer: loadList(), mayBeLate: isListLate }
}
