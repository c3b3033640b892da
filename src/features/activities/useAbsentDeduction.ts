import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

/** The points that a user loses who neither comes nor cancels: the activity's own, or the community's. */
export function useAbsentDeduction(rule: () => ActivityRecord['absentDeductScore']) {
  const rules = useDict('integral_config')
  return computed(() => {
    const own = String(rule() ?? '')
    const usual = rules.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(own || usual) || 0
  })
}
