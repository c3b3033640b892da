/**
 * For a value that is loaded again and again without a `useLoader`, such as a number beside a list. Only the answer to the latest
 * call counts, in whatever order the answers come.
 */
export function takeLatest<Answer>(take: (answer: Answer) => unknown) {
  let latest: Promise<Answer> | undefined
  return async (asked: Promise<Answer>) => {
    latest = asked
    const answer = await asked
    if (asked === latest) take(answer)
  }
}
