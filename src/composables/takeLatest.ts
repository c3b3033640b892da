/**
 * Returns a function that waits for a request and gives its answer to `take`. If a newer request has begun meanwhile, the older answer is
 * ignored.
 */
export function takeLatest<Answer>(take: (answer: Answer) => unknown) {
  let latest: Promise<Answer> | undefined
  return async (pendingAnswer: Promise<Answer>) => {
    latest = pendingAnswer
    const answer = await pendingAnswer
    if (pendingAnswer === latest) take(answer)
  }
}
