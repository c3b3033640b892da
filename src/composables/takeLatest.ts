/**
 * For what is asked for again and again without a `useLoader`, such as a number beside a list: of several questions the latest
 * one's answer counts, whatever their order.
 */
export function takeLatest<Answer>(take: (answer: Answer) => unknown) {
  let latest: Promise<Answer> | undefined
  return async (asked: Promise<Answer>) => {
    latest = asked
    const answer = await asked
    if (asked === latest) take(answer)
  }
}
