import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

/**
 * Returns the points that users lose if they stay away from an activity without cancelling. If the activity has no number, the community's
 * number is used.
 */
export function useAbsentDeduction(getActivityScore: () => ActivityRecord['absentDeductScore']) {
  const settings = useDict('integral_config')
  return computed(() => {
    const activityScore = String(getActivityScore() ?? '')
    const usualScore = settings.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(activityScore || usualScore) || 0
  })
}
