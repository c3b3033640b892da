import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

/**
 * Returns the points that users lose if they sign up for an activity, and then stay away without cancelling. If the activity has no such
 * number, the community's usual number counts.
 */
export function useAbsentDeduction(getActivityScore: () => ActivityRecord['absentDeductScore']) {
  const settings = useDict('integral_config')
  return computed(() => {
    const activityScore = String(getActivityScore() ?? '')
    const usualScore = settings.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(activityScore || usualScore) || 0
  })
}
