/** An answer is ignored if a newer request has begun. */
export function takeLatest<Answer>(take: (answer: Answer) => unknown) {
  let latest: Promise<Answer> | undefined
  return async (pendingAnswer: Promise<Answer>) => {
    latest = pendingAnswer
    const answer = await pendingAnswer
    if (pendingAnswer === latest) take(answer)
  }
}
