/**
 * Wraps a call that runs again and again, such as one for a number beside a list. Only the answer to the latest call is used, even if an
 * earlier call is answered later.
 */
export function takeLatest<Answer>(take: (answer: Answer) => unknown) {
  let latest: Promise<Answer> | undefined
  return async (asked: Promise<Answer>) => {
    latest = asked
    const answer = await asked
    if (asked === latest) take(answer)
  }
}
