import { computed, watch, type Ref } from 'vue'
import type { FieldPerm, FormRecord, WflowFormConfig, WflowFormItem, WflowFormRule } from '@/api/wflowForm'
import { mapItems } from '@/utils/wflow/formItems'
import { simpleRules } from '@/utils/wflow/rules'
import { callScript, changesOf } from '@/utils/wflow/scripts'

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
    first ??= permsNow()
    const { ruleType = 'SIMPLE', rules, ruleJs } = config() ?? {}
    const wanted = ruleType === 'SIMPLE' ? rules?.length && followRules(rules) : ruleJs && runScript(ruleJs)
    if (!wanted) return

    const changes = changesOf(record.value, wanted)
    if (!Object.keys(changes).length) return void (passes = 0)
    if (++passes > mostPasses) {
      passes = 0
      return console.warn('at wflow/useFormRules: rules that change each other\'s fields were stopped')
    }
    Object.assign(record.value, changes)
  }

  /** Both set who may see and change what, and answer the record as they want it. Those set up wrongly change nothing. */
  function followRules(rules: WflowFormRule[]): FormRecord {
    try {
      const after = simpleRules(rules, first!)({ record: record.value, perms: permsNow() })
      for (const [id, perm] of Object.entries(after.perms)) fields.value.get(id)!.perm = perm
      return after.record
    } catch (error) {
      console.warn('at wflow/useFormRules: the rules failed', error)
      return record.value
    }
  }

  function runScript(ruleJs: string): FormRecord {
    const { args: [after, items] } = callScript(
      ['$record', '$items'], `return (function () { ${ruleJs}\r\nreturn doChange })()($record, new Map($items))`,
      [record.value, [...fields.value]],
    )
    // A table holds its columns, which stand beside it too: what has changed is told apart before anything is set.
    const changes = items.map(([id, item]) => [id, changesOf(fields.value.get(id)!, item)] as const)
    for (const [id, change] of changes) Object.assign(fields.value.get(id)!, change)
    return after
  }

  watch([fields, config], evaluate, { immediate: true })
  watch(record, evaluate, { deep: true })
}
