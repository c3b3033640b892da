/*
 * Loads the user's points in total and by category, and loads them again when the chosen community
 * changes. `loadAccount` sends all calls side by side and fills the gaps of failed ones from
 * `known`, a map that belongs to one use of the composable. While the loaded data is outdated,
 * `account` keeps the categories but leaves out the numbers.
 */
import { computed, watch } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { getUserIntegral, type PointsAccount } from '@/api/points'
import { userChanges } from '@/api/userChanges'
import { useLoader } from '@/composables/useLoader'
import { getUserIntegralByIntegralCategory } from './api/points'
import { pointsCommunity } from './community'

export interface PointsCategory extends DictItem {
  amount?: number
}

export interface OwnPoints {
  total?: number
  categories: PointsCategory[]
}

const totalOf = (account?: PointsAccount) => Number(account?.totalIntegral) || 0

/** `known` holds the amounts of earlier answers. If a call fails, its last amount stays until the user changes something. */
async function loadAccount(isAnywhere: boolean, known: Map<string, number>): Promise<OwnPoints> {
  const communityId = pointsCommunity.value
  // Read before the first `await`, like the community. A change during the calls therefore can't
  // put their older answers under the newer key.
  const { made } = userChanges
  const entries = dictUtil.getCachedDict('integral_category') ?? await dictUtil.getDictByType('integral_category')
  if (!communityId && !isAnywhere) return { total: 0, categories: entries.map(entry => ({ ...entry, amount: 0 })) }
  const answers = await Promise.allSettled([
    getUserIntegral({ communityId }),
    ...entries.map(({ dictValue }) => getUserIntegralByIntegralCategory({ communityId, integralCategory: dictValue })),
  ])
  // One successful call is enough to go on. If all fail, the caller gets the reason of the call
  // for the total.
  if (answers.every(({ status }) => status === 'rejected')) throw (answers[0] as PromiseRejectedResult).reason
  const [total, ...amounts] = answers.map((answer, index) => {
    // Answer 0 is the total: `entries[-1]` is undefined, so its key ends with a bare comma. Answer
    // 1 belongs to `entries[0]`, and so on.
    const key = [communityId, made, entries[index - 1]?.dictValue].join()
    if (answer.status === 'fulfilled') known.set(key, totalOf(answer.value))
    return known.get(key)
  })
  return { total, categories: entries.map((entry, index) => ({ ...entry, amount: amounts[index] })) }
}

/** With `isAnywhere`, users without a chosen community get their points of all communities. */
export function usePointsAccount({ isAnywhere: countsAllCommunities = false } = {}) {
  const known = new Map<string, number>()
  const { data, isOutdated, load } = useLoader(() => loadAccount(countsAllCommunities, known))
  watch(pointsCommunity, load)
  const account = computed((): OwnPoints => {
    const { total, categories } = data.value ?? { categories: [] }
    return isOutdated.value ? { categories: categories.map(category => ({ ...category, amount: undefined })) } : { total, categories }
  })
  return { account, load }
}
