import { computed, watch } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { getUserIntegral, getUserIntegralByIntegralCategory, type PointsAccount } from '@/api/points'
import { useLoader } from '@/composables/useLoader'
import { onPageShow } from '@/platform/pages'
import { pointsCommunity } from './community'

export interface PointsCategory extends DictItem {
  amount: number
}

export interface OwnPoints {
  /** None as long as the service hasn't told. */
  total?: number
  categories: PointsCategory[]
}

const amountOf = (account?: PointsAccount) => Number(account?.totalIntegral) || 0

/** Without a community it is what they have anywhere: a neighbour may have given them some before they chose one. */
async function loadAccount(): Promise<OwnPoints> {
  const communityId = pointsCommunity.value
  const entries = await dictUtil.getDictByType('integral_category')
  const [total, ...amounts] = await Promise.all([
    getUserIntegral({ communityId }),
    ...entries.map(({ dictValue }) => getUserIntegralByIntegralCategory({ communityId, integralCategory: dictValue })),
  ])
  return { total: amountOf(total), categories: entries.map((entry, index) => ({ ...entry, amount: amountOf(amounts[index]) })) }
}

/** What the user has in the community, in all and by category. It is read again whenever the page is shown. */
export function usePointsAccount() {
  const { data, load } = useLoader(loadAccount)
  onPageShow(load)
  watch(pointsCommunity, load)
  return { account: computed((): OwnPoints => data.value ?? { categories: [] }), load }
}
