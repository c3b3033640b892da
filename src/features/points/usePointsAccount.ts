import { computed, watch } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { getUserIntegral, type PointsAccount } from '@/api/points'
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

async function loadAccount(isAnywhere: boolean): Promise<OwnPoints> {
  const communityId = pointsCommunity.value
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

/** With `isAnywhere`, users without a chosen community get their points of all communities. */
export function usePointsAccount({ isAnywhere: countsAllCommunities = false } = {}) {
  const { data, isOutdated, load } = useLoader(() => loadAccount(countsAllCommunities))
  load()
  watch(pointsCommunity, load)
  const account = computed((): OwnPoints => {
    const { total, categories } = data.value ?? { categories: [] }
    return isOutdated.value ? { categories: categories.map(category => ({ ...category, amount: undefined })) } : { total, categories }
  })
  return { account, load }
}
