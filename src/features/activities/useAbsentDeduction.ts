import { computed, ref } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import type { ActivityRecord } from './api/communityActivity'

/** The points that staying away without a word costs: none is a rule too, and who has no rule follows the community's. */
export function useAbsentDeduction(activity: () => ActivityRecord | undefined) {
  const usual = ref('')
  void dictUtil.getDictByType('integral_config').then((entries) => {
    usual.value = entries.find(({ dictLabel }) => dictLabel === 'absent_deduction_score')?.dictValue ?? ''
  })
  return computed(() => {
    const own = String(activity()?.absentDeductScore ?? '')
    return Number(own || usual.value) || 0
  })
}
