import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

/** The points that staying away without a word costs: none is a rule too, and who has no rule follows the community's. */
export function useAbsentDeduction(activity: () => ActivityRecord | undefined) {
  const rules = useDict('integral_config')
  return computed(() => {
    const own = String(activity()?.absentDeductScore ?? '')
    const usual = rules.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(own || usual) || 0
  })
}
