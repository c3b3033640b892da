import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

/** The points that staying away without a word costs: an activity's own rule, or that of the community. */
export function useAbsentDeduction(rule: () => ActivityRecord['absentDeductScore']) {
  const rules = useDict('integral_config')
  return computed(() => {
    const own = String(rule() ?? '')
    const usual = rules.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(own || usual) || 0
  })
}
