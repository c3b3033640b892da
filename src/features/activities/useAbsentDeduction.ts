import { computed } from 'vue'
import { useDict } from '@/composables/useDict'
import type { ActivityRecord } from './api/communityActivity'

/** The points that users lose if they stay away without cancelling. If the activity has no number, the community's number counts. */
export function useAbsentDeduction(rule: () => ActivityRecord['absentDeductScore']) {
  const rules = useDict('integral_config')
  return computed(() => {
    const own = String(rule() ?? '')
    const usual = rules.value?.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue
    return Number(own || usual) || 0
  })
}
