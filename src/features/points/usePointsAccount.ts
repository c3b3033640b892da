import { computed, watch } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { getUserIntegral, type PointsAccount } from '@/api/points'
import { useLoader } from '@/composables/useLoader'
import { getUserIntegralByIntegralCategory } from './api/points'
import { pointsCommunity } from './community'

export interface PointsCategory extends DictItem {
  /** The user's points in this category. Undefined while they are unknown. */
  amount?: number
}

export interface OwnPoints {
  /** All points of the user. Undefined while they are loading, also when they load again after an exchange or a gift. */
  total?: number
  categories: PointsCategory[]
}

const totalOf = (account?: PointsAccount) => Number(account?.totalIntegral) || 0

async function loadAccount(isAnywhere: boolean): Promise<OwnPoints> {
  const communityId = pointsCommunity.value
  // The dictionary comes from the cache without `await` if possible. When the app reloads the points in the background, it hides errors
  // only of calls that begin before the first `await`.
  const entries = dictUtil.getCachedDict('integral_category') ?? await dictUtil.getDictByType('integral_category')
  if (!communityId && !isAnywhere) return { total: 0, categories: entries.map(entry => ({ ...entry, amount: 0 })) }
  const answers = await Promise.allSettled([
    getUserIntegral({ communityId }),
    ...entries.map(({ dictValue }) => getUserIntegralByIntegralCategory({ communityId, integralCategory: dictValue })),
  ])
  const [total, ...amounts] = answers.map(answer => answer.status === 'fulfilled' ? totalOf(answer.value) : undefined)
  if (total === undefined && amounts.every(amount => amount === undefined)) throw (answers[0] as PromiseRejectedResult).reason
  return { total, categories: entries.map((entry, index) => ({ ...entry, amount: amounts[index] })) }
}

/**
 * Loads the user's points in the community: the total and the points of each category. Without a community, `isAnywhere` counts the points
 * from all communities: a new user may have got points from a neighbour.
 */
export function usePointsAccount({ isAnywhere = false } = {}) {
  const { data, isBehind, load } = useLoader(() => loadAccount(isAnywhere))
  load()
  watch(pointsCommunity, load)
  const account = computed((): OwnPoints => {
    const { total, categories } = data.value ?? { categories: [] }
    return isBehind.value ? { categories: categories.map(category => ({ ...category, amount: undefined })) } : { total, categories }
  })
  return { account, load }
}
