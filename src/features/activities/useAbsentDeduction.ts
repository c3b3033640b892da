/*
 * Works out how many points a user loses for not coming, and follows changes to the activity or
 * the settings.
 */
import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

export function useAbsentDeduction(getActivityScore: () => ActivityRecord['absentDeductScore']) {
  const settings = useDict('integral_config')
  return computed(() => {
    // As text, a score of 0 becomes "0", which is truthy and beats the usual score; null and empty
    // text fall through to it.
    const activityScore = String(getActivityScore() ?? '')
    const usualScore = settings.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(activityScore || usualScore) || 0
  })
}
