import { isUnanswered } from '@/api/request'

/**
 * For orders that can be made anew, but not given up: which of them the service won't have paid any more. Once it may refuse for the
 * moment, or because the money has just arrived; only when it does so again, another one is made.
 */
export function refusedOrders() {
  const refusals = new Map<string, number>()
  return {
    has: (id: string) => Number(refusals.get(id)) > 1,
    /** Passes on how paying it goes. */
    async note<Answer>(id: string, paying: Promise<Answer>) {
      try {
        const answer = await paying
        refusals.delete(id)
        return answer
      } catch (error) {
        if (!isUnanswered(error)) refusals.set(id, (refusals.get(id) ?? 0) + 1)
        throw error
      }
    },
  }
}
