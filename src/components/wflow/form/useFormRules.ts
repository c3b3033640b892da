import { computed, watch, type Ref } from 'vue'
import type { FieldPerm, FormRecord, WflowFormConfig, WflowFormItem, WflowFormRule } from '@/api/wflowForm'
import { mapItems } from '@/utils/wflow/formItems'
import { simpleRules, type FormState } from '@/utils/wflow/rules'

/** So often rules may answer each other's changes after one of the user's. */
const mostPasses = 20

/** Lets a form's rules act on its fields and its record, with every change of this one. */
export function useFormRules(items: Ref<WflowFormItem[]>, config: () => WflowFormConfig | undefined, record: Ref<FormRecord>) {
  const fields = computed(() => mapItems(items.value))
  const permsNow = () => Object.fromEntries([...fields.value].map(([id, { perm }]) => [id, perm]))

  /** The permissions with which the form came. */
  let first: Record<string, FieldPerm> | undefined
  let passes = 0

  function evaluate() {
    if (!fields.value.size) return
    const perms = permsNow()
    first ??= perms
    const { ruleType, rules } = config() ?? {}
    if (ruleType !== 'SIMPLE' || !rules?.length) return

    const after = apply(rules, { record: record.value, perms })
    for (const [id, perm] of Object.entries(after.perms)) fields.value.get(id)!.perm = perm
    const changed = Object.entries(after.record).filter(([id, value]) => !Object.is(value, record.value[id]))
    if (!changed.length) return void (passes = 0)
    if (++passes > mostPasses) {
      passes = 0
      return console.warn('at wflow/useFormRules: rules that change each other\'s fields were stopped')
    }
    Object.assign(record.value, Object.fromEntries(changed))
  }

  /** Rules that are set up wrongly leave the form as it is. */
  function apply(rules: WflowFormRule[], state: FormState) {
    try {
      return simpleRules(rules, first!)(state)
    } catch (error) {
      console.warn('at wflow/useFormRules: the rules failed', error)
      return state
    }
  }

  watch([fields, config], evaluate, { immediate: true })
  watch(record, evaluate, { deep: true })
}
