import { computed, watch } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { getUserIntegral, type PointsAccount } from '@/api/points'
import { useLoader } from '@/composables/useLoader'
import { getUserIntegralByIntegralCategory } from './api/points'
import { pointsCommunity } from './community'

export interface PointsCategory extends DictItem {
  /** Missing until the service has told it. */
  amount?: number
}

export interface OwnPoints {
  /** Missing until the service has told it, and right after the user has spent some. */
  total?: number
  categories: PointsCategory[]
}

const totalOf = (account?: PointsAccount) => Number(account?.totalIntegral) || 0

async function loadAccount(isAnywhere: boolean): Promise<OwnPoints> {
  const communityId = pointsCommunity.value
  // No `await` if the dictionary is here already: `quietly` only holds until the first one.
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
 * The user's points in the community, in all and by category. Without a community, `isAnywhere` counts those of all communities: a
 * neighbour may have given some to a user who hasn't chosen one yet.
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
